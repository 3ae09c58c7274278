#pragma once

#if __has_include(<OpenGLES/ES3/gl.h>)
#include <OpenGLES/ES3/gl.h> // where iPhones have it
#else
#include <GLES3/gl3.h>
#endif

// Stays bound.
inline GLuint NewTexture(int levels, GLenum format, int width, int height) {
    GLuint texture = 0;
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    glTexStorage2D(GL_TEXTURE_2D, levels, format, width, height);
    return texture;
}
