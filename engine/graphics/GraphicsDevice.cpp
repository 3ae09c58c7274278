#include "engine/graphics/GraphicsDevice.h"

#include "engine/core/Log.h"
#include "engine/graphics/GlyphAtlas.h"
#include "engine/graphics/Shaders.h"
#include "engine/graphics/Texture.h"

#include <GLES3/gl3.h>
#include <SDL.h>

#include <cstddef>
#include <stdexcept>

namespace {

constexpr int LeastPageSize = 1024;

void CheckSdl(bool fine, const char* what) {
    if (!fine) throw std::runtime_error(std::string(what) + ": " + SDL_GetError());
}

GLuint Compile(GLenum kind, std::initializer_list<const char*> parts) {
    GLuint shader = glCreateShader(kind);
    std::vector<const char*> sources(parts);
    glShaderSource(shader, GLsizei(sources.size()), sources.data(), nullptr);
    glCompileShader(shader);
    GLint fine = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &fine);
    if (!fine) {
        char message[1000] = {};
        glGetShaderInfoLog(shader, sizeof message, nullptr, message);
        throw std::runtime_error(std::string("Shader: ") + message);
    }
    return shader;
}

GLuint NewTexture(int levels, int width, int height, int pages) {
    GLuint texture = 0;
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D_ARRAY, texture);
    glTexStorage3D(GL_TEXTURE_2D_ARRAY, levels, GL_RGBA8, width, height, pages);
    return texture;
}

void Upload(const Pixels& pixels, int level, int page, GlyphAtlas::Area area) {
    glPixelStorei(GL_UNPACK_ROW_LENGTH, pixels.width);
    glTexSubImage3D(GL_TEXTURE_2D_ARRAY, level, area.left, area.top, page, area.right - area.left,
                    area.bottom - area.top, 1, GL_RGBA, GL_UNSIGNED_BYTE, pixels.At(area.left, area.top));
    glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
}

GLuint NewStencil(int width, int height) {
    GLuint stencil = 0;
    glGenRenderbuffers(1, &stencil);
    glBindRenderbuffer(GL_RENDERBUFFER, stencil);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, width, height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, stencil);
    return stencil;
}

}

struct GraphicsDevice::Screen {
    int width = 0, height = 0;
    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr; // none: nothing is drawn
    bool intoMemory = false;

    DrawList list;
    View view;
    bool open = false, cleared = false;
    int drawCalls = 0, drawCallsSoFar = 0;

    GLuint programs[ProgramCount] = {}, vertexArray = 0, vertexBuffer = 0, indexBuffer = 0, samplers[2] = {};
    GLint viewPlaces[ProgramCount] = {};
    GLuint framebuffer = 0, color = 0, stencil = 0;
    GLuint pages = 0;
    int pageWidth = 0, pageHeight = 0, pageCount = 0;
    std::unique_ptr<GlyphAtlas> atlas;
    std::vector<uint32_t> sorted;

    ~Screen() {
        if (context) SDL_GL_DeleteContext(context);
        if (!intoMemory) return;
        SDL_DestroyWindow(window);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }

    void MakeContext() {
        context = SDL_GL_CreateContext(window);
        CheckSdl(context, "No OpenGL ES 3");
        for (auto& texture : Sprites::Textures())
            if (texture->page >= 0) texture->StartPreparing();
        Prepare();
    }

    // Everything the driver keeps for us, made anew also when the system took the context away.
    void Prepare() {
        for (int i = 0; i < ProgramCount; i++) {
            programs[i] = glCreateProgram();
            glAttachShader(programs[i], Compile(GL_VERTEX_SHADER, {VertexShader}));
            glAttachShader(programs[i],
                           Compile(GL_FRAGMENT_SHADER, {FragmentHead, ProgramSwitches[i], FragmentShader}));
            glLinkProgram(programs[i]);
            viewPlaces[i] = glGetUniformLocation(programs[i], "view");
        }
        glGenVertexArrays(1, &vertexArray);
        glBindVertexArray(vertexArray);
        glGenBuffers(1, &vertexBuffer);
        glGenBuffers(1, &indexBuffer);
        glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer);
        using Vertex = DrawList::Vertex;
        auto attribute = [](GLuint place, int count, GLenum type, bool share, size_t offset) {
            glEnableVertexAttribArray(place);
            glVertexAttribPointer(place, count, type, share, sizeof(Vertex), reinterpret_cast<void*>(offset));
        };
        attribute(0, 4, GL_FLOAT, false, offsetof(Vertex, x));
        attribute(1, 2, GL_FLOAT, false, offsetof(Vertex, sharpness));
        attribute(2, 4, GL_UNSIGNED_BYTE, true, offsetof(Vertex, color));
        attribute(3, 4, GL_UNSIGNED_BYTE, true, offsetof(Vertex, channel));
        attribute(4, 4, GL_UNSIGNED_BYTE, false, offsetof(Vertex, page));
        attribute(5, 4, GL_UNSIGNED_BYTE, true, offsetof(Vertex, flash));
        glGenSamplers(2, samplers);
        for (bool hard : {false, true}) {
            glSamplerParameteri(samplers[hard], GL_TEXTURE_MIN_FILTER, hard ? GL_NEAREST : GL_LINEAR_MIPMAP_NEAREST);
            glSamplerParameteri(samplers[hard], GL_TEXTURE_MAG_FILTER, hard ? GL_NEAREST : GL_LINEAR);
            glSamplerParameteri(samplers[hard], GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
            glSamplerParameteri(samplers[hard], GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
        }
        framebuffer = pages = 0;
        for (auto& texture : Sprites::Textures()) texture->texture = texture->framebuffer = texture->stencil = 0;
        if (intoMemory) MakeFramebuffer();
    }

    void MakeFramebuffer() {
        if (framebuffer) {
            glDeleteFramebuffers(1, &framebuffer);
            glDeleteRenderbuffers(1, &color);
            glDeleteRenderbuffers(1, &stencil);
        }
        glGenFramebuffers(1, &framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        glGenRenderbuffers(1, &color);
        glBindRenderbuffer(GL_RENDERBUFFER, color);
        glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, width, height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, color);
        stencil = NewStencil(width, height);
    }

    // One texture holds all pages and behind them the letters, so that most things are drawn in one go.
    void PreparePages() {
        int count = 0, widest = LeastPageSize, highest = LeastPageSize;
        for (auto& texture : Sprites::Textures()) {
            if (texture->page < 0) break;
            count++;
            widest = std::max(widest, texture->width);
            highest = std::max(highest, texture->height);
        }
        if (!pages || count != pageCount) {
            glDeleteTextures(1, &pages);
            pageCount = count;
            pageWidth = widest;
            pageHeight = highest;
            pages = NewTexture(1 + TextureHalvings, pageWidth, pageHeight, pageCount + 1);
            for (auto& texture : Sprites::Textures())
                if (texture->page >= 0) texture->texture = 0;
            atlas = nullptr;
        }
        if (!atlas || atlas->Full()) atlas = std::make_unique<GlyphAtlas>(pageCount, pageWidth, pageHeight);
    }

    void UploadTexture(Texture& texture) {
        if (texture.target) {
            texture.texture = NewTexture(1, texture.width, texture.height, 1);
            glGenFramebuffers(1, &texture.framebuffer);
            glBindFramebuffer(GL_FRAMEBUFFER, texture.framebuffer);
            glFramebufferTextureLayer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, texture.texture, 0, 0);
            texture.stencil = NewStencil(texture.width, texture.height);
            glClearColor(0, 0, 0, 0);
            glClear(GL_COLOR_BUFFER_BIT);
            return;
        }
        std::vector<Pixels> levels = texture.TakePrepared();
        if (texture.page < 0) {
            texture.texture = NewTexture(1, texture.width, texture.height, 1);
        } else {
            texture.texture = pages;
            glBindTexture(GL_TEXTURE_2D_ARRAY, pages);
        }
        for (size_t i = 0; i < levels.size(); i++)
            Upload(levels[i], int(i), std::max(texture.page, 0), {0, 0, levels[i].width, levels[i].height});
    }

    void UploadLetters() {
        GlyphAtlas::Area changed = atlas->TakeChanged();
        if (!changed.right) return;
        glBindTexture(GL_TEXTURE_2D_ARRAY, pages);
        Upload(atlas->Page(), 0, pageCount, changed);
        int width = changed.right - changed.left, height = changed.bottom - changed.top;
        Pixels part(width, height);
        for (int y = 0; y < height; y++)
            std::copy_n(atlas->Page().At(changed.left, changed.top + y), size_t(width) * 4, part.At(0, y));
        for (int level = 1; level <= TextureHalvings; level++) {
            part = Halve(part);
            glTexSubImage3D(GL_TEXTURE_2D_ARRAY, level, changed.left >> level, changed.top >> level, pageCount,
                            part.width, part.height, 1, GL_RGBA, GL_UNSIGNED_BYTE, part.bytes.data());
        }
    }

    void UploadWhatIsNeeded() {
        Texture* waiting = nullptr;
        for (auto& texture : Sprites::Textures()) {
            if (texture->texture) continue;
            if (texture->used)
                UploadTexture(*texture);
            else if (!waiting && texture->Prepared())
                waiting = texture.get();
        }
        // One more page each frame, before it is missed.
        if (waiting) UploadTexture(*waiting);
        UploadLetters();
    }

    void BeginView(const View& next) {
        FinishView();
        view = next;
        Vec2 target{float(width), float(height)};
        if (view.target) target = {float(view.target->width), float(view.target->height)};
        float pixelsPerUnit = target.y / std::max(view.area.Size().y, 1e-6f);
        list.Begin(view, atlas.get(), {float(pageWidth), float(pageHeight)}, pixelsPerUnit);
        open = true;
    }

    void FinishView() {
        if (!open || !context) return;
        open = false;
        UploadWhatIsNeeded();
        int targetWidth = width, targetHeight = height;
        if (view.target) {
            Texture& target = *view.target->texture;
            if (!target.texture) UploadTexture(target);
            glBindFramebuffer(GL_FRAMEBUFFER, target.framebuffer);
            targetWidth = target.width;
            targetHeight = target.height;
        } else {
            glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        }
        glViewport(0, 0, targetWidth, targetHeight);
        glDisable(GL_SCISSOR_TEST);
        // A screen left uncleared would show an old frame.
        if (view.background || (!view.target && !cleared)) {
            Color background = view.background.value_or(Color(0, 0, 0, 1));
            glClearColor(background.r * background.a, background.g * background.a, background.b * background.a,
                         background.a);
            glClear(GL_COLOR_BUFFER_BIT);
        }
        cleared |= !view.target;
        if (list.items.empty()) return;

        Vec2 seen = view.area.Size();
        Vec2 scale(2 / std::max(seen.x, 1e-6f), 2 / std::max(seen.y, 1e-6f));
        Affine toScreen = Affine::Scale(scale) * Affine::Move(-view.area.Center());
        // Textures begin with their upper row, the screen with its lower one.
        if (view.target) toScreen = Affine::Scale({1, -1}) * toScreen;
        for (int i = 0; i < ProgramCount; i++) {
            glUseProgram(programs[i]);
            glUniform4f(viewPlaces[i], toScreen.a, toScreen.d, toScreen.tx, toScreen.ty);
        }
        Sort();
        glBindVertexArray(vertexArray);
        glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(list.vertices.size() * sizeof(DrawList::Vertex)), list.vertices.data(),
                     GL_STREAM_DRAW);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(sorted.size() * sizeof(uint32_t)), sorted.data(),
                     GL_STREAM_DRAW);
        glEnable(GL_BLEND);
        glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        DrawMasks();
        DrawItems(toScreen, targetWidth, targetHeight);
        glDisable(GL_STENCIL_TEST);
        glDisable(GL_SCISSOR_TEST);
    }

    // Puts items and, in the same order, their indices; masks come first.
    void Sort() {
        auto behind = [](const DrawList::Item& a, const DrawList::Item& b) { return a.key < b.key; };
        if (!std::ranges::is_sorted(list.items, behind)) std::ranges::stable_sort(list.items, behind);
        sorted.clear();
        sorted.reserve(list.indices.size());
        for (auto* items : {&list.masks, &list.items})
            for (DrawList::Item& item : *items) {
                auto begin = uint32_t(sorted.size());
                sorted.insert(sorted.end(), list.indices.begin() + item.begin, list.indices.begin() + item.end);
                item.begin = begin;
                item.end = uint32_t(sorted.size());
            }
    }

    void Issue(int program, const Texture* texture, bool hardPixels, uint32_t begin, uint32_t end) {
        glUseProgram(programs[program]);
        glBindTexture(GL_TEXTURE_2D_ARRAY, texture ? texture->texture : pages);
        glBindSampler(0, samplers[hardPixels]);
        glDrawElements(GL_TRIANGLES, GLsizei(end - begin), GL_UNSIGNED_INT,
                       reinterpret_cast<void*>(begin * sizeof(uint32_t)));
        drawCallsSoFar++;
    }

    void DrawMasks() {
        bool needed = std::ranges::any_of(list.items, [](auto& item) { return item.insideMask; });
        if (!needed) return;
        glClearStencil(0);
        glClear(GL_STENCIL_BUFFER_BIT);
        glEnable(GL_STENCIL_TEST);
        glStencilFunc(GL_ALWAYS, 1, 255);
        glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
        glColorMask(false, false, false, false);
        for (const DrawList::Item& mask : list.masks)
            Issue(MaskProgram, mask.texture, mask.hardPixels, mask.begin, mask.end);
        glColorMask(true, true, true, true);
        glStencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
        glStencilFunc(GL_EQUAL, 1, 255);
    }

    void DrawItems(const Affine& toScreen, int targetWidth, int targetHeight) {
        for (size_t at = 0; at < list.items.size();) {
            DrawList::Item batch = list.items[at];
            for (at++; at < list.items.size(); at++) {
                const DrawList::Item& item = list.items[at];
                bool sameTexture = item.texture == batch.texture && item.hardPixels == batch.hardPixels;
                if (item.insideMask != batch.insideMask || item.clip != batch.clip) break;
                if (!sameTexture && !item.plain && !batch.plain) break;
                if (batch.plain && !item.plain) {
                    batch.texture = item.texture;
                    batch.hardPixels = item.hardPixels;
                    batch.plain = false;
                }
                batch.effects |= item.effects;
                batch.end = item.end;
            }
            batch.insideMask ? glEnable(GL_STENCIL_TEST) : glDisable(GL_STENCIL_TEST);
            if (batch.clip >= 0) {
                const Bounds& clip = list.clips[size_t(batch.clip)];
                Bounds seen{toScreen * clip.min, toScreen * clip.min};
                seen.Include(toScreen * clip.max);
                auto pixel = [](float place, int size) { return RoundToInt((place + 1) / 2 * float(size)); };
                int left = pixel(seen.min.x, targetWidth), bottom = pixel(seen.min.y, targetHeight);
                glEnable(GL_SCISSOR_TEST);
                glScissor(left, bottom, std::max(0, pixel(seen.max.x, targetWidth) - left),
                          std::max(0, pixel(seen.max.y, targetHeight) - bottom));
            } else {
                glDisable(GL_SCISSOR_TEST);
            }
            Issue(batch.effects ? EffectsProgram : PlainProgram, batch.texture, batch.hardPixels, batch.begin,
                  batch.end);
        }
    }
};

void GraphicsDevice::PrepareWindow() {
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
}

GraphicsDevice::GraphicsDevice(SDL_Window* window) : screen(std::make_unique<Screen>()) {
    screen->window = window;
    SDL_GL_GetDrawableSize(window, &screen->width, &screen->height);
    screen->MakeContext();
}

GraphicsDevice::GraphicsDevice(Headless kind, int width, int height) : screen(std::make_unique<Screen>()) {
    screen->width = width;
    screen->height = height;
    if (kind == Headless::WithoutDrawing) return;
    if (!SDL_WasInit(SDL_INIT_VIDEO)) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    CheckSdl(SDL_InitSubSystem(SDL_INIT_VIDEO) == 0, "No video");
    screen->intoMemory = true;
    PrepareWindow();
    screen->window = SDL_CreateWindow("", 0, 0, 16, 16, SDL_WINDOW_OPENGL | SDL_WINDOW_HIDDEN);
    CheckSdl(screen->window, "No window");
    screen->MakeContext();
}

GraphicsDevice::~GraphicsDevice() {
    // Another device may follow and must not take this one's names for its own.
    for (auto& texture : Sprites::Textures()) texture->texture = 0;
}

int GraphicsDevice::Width() const { return screen->width; }
int GraphicsDevice::Height() const { return screen->height; }
int GraphicsDevice::DrawCalls() const { return screen->drawCalls; }

void GraphicsDevice::Resize(int width, int height) {
    if (width == screen->width && height == screen->height) return;
    screen->width = std::max(width, 1);
    screen->height = std::max(height, 1);
    if (screen->intoMemory) screen->MakeFramebuffer();
}

void GraphicsDevice::BeginFrame() {
    if (!screen->context) return;
    if (!glIsProgram(screen->programs[0])) screen->Prepare();
    if (!screen->intoMemory) SDL_GL_GetDrawableSize(screen->window, &screen->width, &screen->height);
    screen->PreparePages();
    screen->drawCallsSoFar = 0;
    screen->cleared = false;
}

DrawList& GraphicsDevice::BeginView(const View& view) {
    screen->BeginView(view);
    return screen->list;
}

void GraphicsDevice::EndFrame() {
    screen->FinishView();
    screen->drawCalls = screen->drawCallsSoFar;
}

void GraphicsDevice::Show() {
    if (screen->context && !screen->intoMemory) SDL_GL_SwapWindow(screen->window);
}

Pixels GraphicsDevice::ReadFrame() {
    Pixels upsideDown(screen->width, screen->height), frame(screen->width, screen->height);
    if (!screen->context) return frame;
    glBindFramebuffer(GL_FRAMEBUFFER, screen->framebuffer);
    glReadPixels(0, 0, frame.width, frame.height, GL_RGBA, GL_UNSIGNED_BYTE, upsideDown.bytes.data());
    for (int y = 0; y < frame.height; y++) {
        std::copy_n(upsideDown.At(0, frame.height - 1 - y), size_t(frame.width) * 4, frame.At(0, y));
        for (int x = 0; x < frame.width; x++) frame.At(x, y)[3] = 255;
    }
    return frame;
}
