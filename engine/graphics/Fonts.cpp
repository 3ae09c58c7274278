#include "engine/graphics/Fonts.h"

#include "engine/core/ContentFolder.h"
#include "engine/core/Log.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include <hb-ft.h>
#include <hb.h>

#include <fstream>
#include <sstream>

namespace {

// Letters are drawn this much larger than their field, to measure distances to a smooth edge.
constexpr int Fineness = 3;

// Lowers `nearest` (squared distances) around an edge piece from a to b.
void Approach(std::vector<float>& nearest, int width, int height, Vec2 a, Vec2 b) {
    Vec2 along = b - a;
    float perLength = 1 / std::max(along.SquaredLength(), 1e-6f);
    int left = std::max(0, int(std::min(a.x, b.x)) - GlyphReach), right = std::min(width, int(a.x) + GlyphReach + 2);
    int top = std::max(0, int(std::min(a.y, b.y)) - GlyphReach), bottom = std::min(height, int(a.y) + GlyphReach + 2);
    for (int y = top; y < bottom; y++) {
        float* row = nearest.data() + size_t(y) * width;
        float dy = float(y) + 0.5f - a.y;
        for (int x = left; x < right; x++) {
            float dx = float(x) + 0.5f - a.x;
            float share = (dx * along.x + dy * along.y) * perLength;
            share = share < 0 ? 0 : share > 1 ? 1 : share;
            float ex = dx - share * along.x, ey = dy - share * along.y, distance = ex * ex + ey * ey;
            row[x] = distance < row[x] ? distance : row[x];
        }
    }
}

GlyphField MeasureDistances(const FT_GlyphSlot slot) {
    const FT_Bitmap& bitmap = slot->bitmap;
    int fineWidth = int(bitmap.width), fineHeight = int(bitmap.rows);
    GlyphField field;
    if (!fineWidth || !fineHeight) return field;
    auto coverage = [&](int x, int y) {
        bool inside = x >= 0 && y >= 0 && x < fineWidth && y < fineHeight;
        return inside ? float(bitmap.buffer[y * bitmap.pitch + x]) : 0.0f;
    };
    // The field's corner in fine pixels lies on a multiple of the fineness from the letter's origin.
    auto floorShare = [](int value) { return int(std::floor(float(value) / Fineness)); };
    field.left = floorShare(slot->bitmap_left) - GlyphReach;
    field.top = -floorShare(-slot->bitmap_top) + GlyphReach;
    int fineLeft = slot->bitmap_left - field.left * Fineness, fineTop = field.top * Fineness - slot->bitmap_top;
    field.width = (fineLeft + fineWidth + Fineness - 1) / Fineness + GlyphReach;
    field.height = (fineTop + fineHeight + Fineness - 1) / Fineness + GlyphReach;

    std::vector<float> nearest(size_t(field.width) * field.height, float(GlyphReach * GlyphReach));
    constexpr float Edge = 127.5f;
    for (int y = -1; y < fineHeight; y++)
        for (int x = -1; x < fineWidth; x++) {
            // Where the edge crosses the sides of the square between four pixel centres.
            const float corners[4] = {coverage(x, y), coverage(x + 1, y), coverage(x + 1, y + 1), coverage(x, y + 1)};
            constexpr Vec2 Places[4] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
            Vec2 crossings[4];
            int count = 0;
            for (int i = 0; i < 4; i++) {
                float from = corners[i], to = corners[(i + 1) % 4];
                if ((from > Edge) == (to > Edge)) continue;
                Vec2 place = Places[i] + (Places[(i + 1) % 4] - Places[i]) * ((Edge - from) / (to - from));
                crossings[count++] =
                    (place + Vec2(float(x + fineLeft) + 0.5f, float(y + fineTop) + 0.5f)) / float(Fineness);
            }
            for (int i = 0; i + 1 < count; i += 2)
                Approach(nearest, field.width, field.height, crossings[i], crossings[i + 1]);
        }

    field.values.resize(nearest.size());
    for (int y = 0; y < field.height; y++)
        for (int x = 0; x < field.width; x++) {
            size_t at = size_t(y) * field.width + x;
            bool inside = coverage(x * Fineness + 1 - fineLeft, y * Fineness + 1 - fineTop) > Edge;
            float distance = std::sqrt(nearest[at]) / GlyphReach;
            field.values[at] = uint8_t(127.5f + 127.5f * (inside ? distance : -distance));
        }
    return field;
}

}

struct Fonts::Face {
    std::filesystem::path file;
    FT_Face face = nullptr;
    hb_font_t* font = nullptr;
    float capitalHeight = 0.7f;
    bool tried = false;
};

struct Fonts::Library {
    FT_Library freetype = nullptr;
    std::vector<Face> faces;
    std::vector<int> order[2]; // for each typeface its own fonts, then the fallbacks
    hb_buffer_t* buffer = hb_buffer_create();
};

Fonts& Fonts::Get() {
    static Fonts fonts;
    return fonts;
}

Fonts::Fonts() : library(std::make_unique<Library>()) {
    FT_Init_FreeType(&library->freetype);
    auto folder = ContentFolder() / "fonts";
    std::ifstream index(folder / "index.txt");
    if (!index) Log::Error("No fonts in " + folder.string());
    std::vector<int> fallbacks;
    std::string line;
    while (std::getline(index, line)) {
        std::istringstream fields(line);
        std::string use, file;
        if (!(fields >> use >> file) || use[0] == '#') continue;
        int face = int(library->faces.size());
        library->faces.emplace_back().file = folder / file;
        (use == "title" ? library->order[0] : use == "text" ? library->order[1] : fallbacks).push_back(face);
    }
    for (auto& order : library->order) order.insert(order.end(), fallbacks.begin(), fallbacks.end());
}

Fonts::~Fonts() {
    for (Face& face : library->faces) {
        hb_font_destroy(face.font);
        FT_Done_Face(face.face);
    }
    hb_buffer_destroy(library->buffer);
    FT_Done_FreeType(library->freetype);
}

Fonts::Face& Fonts::Open(int number) {
    static Face none;
    if (number < 0) return none;
    Face& face = library->faces[size_t(number)];
    if (face.tried) return face;
    face.tried = true;
    if (FT_New_Face(library->freetype, face.file.c_str(), 0, &face.face)) {
        Log::Error("No font can be read from " + face.file.string());
        face.face = nullptr;
        return face;
    }
    FT_Set_Pixel_Sizes(face.face, 0, GlyphSize * Fineness);
    hb_face_t* shaping = hb_ft_face_create_referenced(face.face);
    face.font = hb_font_create(shaping);
    hb_face_destroy(shaping);
    if (!FT_Load_Char(face.face, 'H', FT_LOAD_NO_SCALE) && face.face->glyph->glyph_index)
        face.capitalHeight = float(face.face->glyph->metrics.horiBearingY) / face.face->units_per_EM;
    return face;
}

int Fonts::FaceFor(Typeface typeface, char32_t letter) {
    const std::vector<int>& order = library->order[int(typeface)];
    for (int face : order)
        if (Open(face).face && FT_Get_Char_Index(Open(face).face, letter)) return face;
    return order.empty() ? -1 : order[0];
}

std::vector<ShapedGlyph> Fonts::Shape(int number, std::u32string_view text) {
    Face& face = Open(number);
    std::vector<ShapedGlyph> shaped;
    if (!face.font) return shaped;
    hb_buffer_t* buffer = library->buffer;
    hb_buffer_clear_contents(buffer);
    hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(text.data()), int(text.size()), 0, int(text.size()));
    hb_buffer_guess_segment_properties(buffer);
    hb_buffer_set_direction(buffer, HB_DIRECTION_LTR);
    // Letters appear and move one by one: they must not melt into ligatures.
    const hb_feature_t apart = {HB_TAG('l', 'i', 'g', 'a'), 0, HB_FEATURE_GLOBAL_START, HB_FEATURE_GLOBAL_END};
    hb_shape(face.font, buffer, &apart, 1);
    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, &count);
    float share = 1.0f / face.face->units_per_EM; // the shaper's scale is left at font units
    for (unsigned i = 0; i < count; i++)
        shaped.push_back({infos[i].codepoint, infos[i].cluster,
                          Vec2(float(positions[i].x_offset), float(positions[i].y_offset)) * share,
                          float(positions[i].x_advance) * share});
    return shaped;
}

float Fonts::CapitalHeight(int face) { return Open(face).capitalHeight; }

GlyphField Fonts::Draw(int number, unsigned glyph) {
    FT_Face face = Open(number).face;
    if (!face || FT_Load_Glyph(face, glyph, FT_LOAD_NO_HINTING | FT_LOAD_RENDER)) return {};
    return MeasureDistances(face->glyph);
}
