/*
 * Turns a text into glyph outlines and appends them to the renderer's storage, so that letters are
 * filled, stroked and transformed like other paths. The font is chosen again for each text, with
 * fallback families if the wanted one isn't installed.
 */
#include "widgets/graphics/svg_text.h"

#include <optional>
#include <vector>

#include "framework/base/text_encoding.h"
#include "platform/installed_fonts.h"

namespace agg::svg {

namespace {

constexpr double outline_height = 1024;

std::optional<platform::FontFile> find_font(const text_font& font) {
    for (const std::string& family : {font.family, std::string("Noto Sans"), std::string("DejaVu Sans"),
                                      std::string("Verdana"), std::string("Arial")})
        if (const auto found = platform::findFont(family, font.weight, font.italic)) return found;
    return std::nullopt;
}

} // namespace

bool text_outliner::choose(const text_font& font) {
    const auto file = find_font(font);
    if (!file || !engine.load_font(file->path.c_str(), file->face, glyph_ren_outline)) return false;
    engine.hinting(false);
    // Font outlines have y pointing up, SVG pictures down.
    engine.flip_y(true);
    return engine.height(outline_height);
}

void text_outliner::add(path_renderer& target, std::string_view utf8, const text_font& font, double& x,
                        double y) {
    if (!choose(font)) return;
    // Glyphs are loaded at one large height and scaled down: size 16 gives 16 / 1024 = 0.015625.
    const double scale = font.size / outline_height;
    std::vector<int8u> data;
    unsigned previous = 0;
    for (const wchar_t character : quor::decodeUtf8(utf8)) {
        // Glyph 0 stands for characters that the font lacks; they take no space.
        if (!engine.prepare_glyph(character) || engine.glyph_index() == 0) continue;
        const unsigned glyph = engine.glyph_index();
        double kerning_x = 0;
        double kerning_y = 0;
        if (previous) engine.add_kerning(previous, glyph, &kerning_x, &kerning_y);
        x += kerning_x * scale;
        data.resize(engine.data_size());
        engine.write_glyph_to(data.data());
        font_engine_freetype_int32::path_adaptor_type outline;
        // The outline reads from the buffer, so it must be added before the next glyph overwrites
        // it.
        outline.init(data.data(), engine.data_size(), x, y, scale);
        target.add_shape(outline);
        x += engine.advance_x() * scale;
        previous = glyph;
    }
}

} // namespace agg::svg
