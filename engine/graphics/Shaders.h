#pragma once

// The device's programs: the plain one is quick, the second one can also change colours, the third one cuts masks.
enum { PlainProgram, EffectsProgram, MaskProgram, ProgramCount };

constexpr const char* ProgramSwitches[ProgramCount] = {"", "#define EFFECTS\n", "#define MASK\n"};

constexpr const char* VertexShader = R"(#version 300 es
layout(location = 0) in vec4 place; // on the view, on the texture
layout(location = 1) in vec2 letterEdge;
layout(location = 2) in vec4 color;
layout(location = 3) in vec4 letterChannel;
layout(location = 4) in vec4 kind; // page, letter 1 + additive 2, hue, saturation
layout(location = 5) in vec4 flash;
uniform vec4 view;

out highp vec3 at;
out highp vec3 edge; // sharpness, offset, whether it is a letter
out vec4 tint;
out vec4 channel;
flat out vec4 flashing;
flat out vec2 turn; // hue, saturation

void main() {
    gl_Position = vec4(place.xy * view.xy + view.zw, 0.0, 1.0);
    at = vec3(place.zw, kind.x);
    edge = vec3(letterEdge, mod(kind.y, 2.0));
    tint = vec4(color.rgb * color.a, kind.y < 2.0 ? color.a : 0.0);
    channel = letterChannel;
    flashing = vec4(flash.rgb * color.a, flash.a);
    turn = vec2(kind.z / 255.0 * 6.2831853, kind.w / 127.5);
}
)";

constexpr const char* FragmentHead = R"(#version 300 es
precision mediump float;
precision mediump sampler2DArray;
)";

constexpr const char* FragmentShader = R"(
uniform sampler2DArray pages;
in highp vec3 at;
in highp vec3 edge;
in vec4 tint;
in vec4 channel;
flat in vec4 flashing;
flat in vec2 turn;
out vec4 color;

void main() {
    vec4 texel = texture(pages, at);
    float covered = clamp(dot(texel, channel) * edge.x + edge.y, 0.0, 1.0);
    texel = mix(texel, vec4(covered), edge.z);
    color = texel * tint;
#ifdef EFFECTS
    const vec3 axis = vec3(0.57735);
    float cosine = cos(turn.x);
    color.rgb = color.rgb * cosine + cross(axis, color.rgb) * sin(turn.x) +
                axis * dot(axis, color.rgb) * (1.0 - cosine);
    color.rgb = max(mix(vec3(dot(color.rgb, vec3(0.299, 0.587, 0.114))), color.rgb, turn.y), 0.0);
    color.rgb = mix(color.rgb, flashing.rgb * texel.a, flashing.a);
#endif
#ifdef MASK
    if (color.a < 0.5) discard;
#endif
}
)";
