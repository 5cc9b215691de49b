/*
 * Times three kinds of font work: building a compressed font table, rendering characters directly
 * with FreeType, and asking a FontManager for metrics. The argument is the font's size in the
 * first two, and the number of different sizes in the third.
 */
#include <benchmark/benchmark.h>
#include <ft2build.h>
#include FT_FREETYPE_H

#include "graphics/fonts/custom_code_page.h"
#include "graphics/fonts/display_font_table.h"
#include "graphics/fonts/font_file.h"
#include "graphics/fonts/font_manager.h"
#include "platform/installed_fonts.h"

// Compares building a display's font table with FreeType's own work for its glyphs. Also measures the search
// for a font's metrics.

namespace {

void buildFontTable(benchmark::State& state) {
    const CustomCodePage codePage = buildTextCodePage("");
    GaugeFont font("Liberation Sans", uint16_t(state.range(0)));
    font.useLegacyFontMapping = false;
    for (auto _ : state) {
        // A new manager for each iteration, so that nothing it has kept can shorten the next one.
        FontManager fonts(nullptr, FontManager::Mode::Device);
        benchmark::DoNotOptimize(DisplayFontTable(font, codePage, fonts).compressedTable());
    }
}
BENCHMARK(buildFontTable)->Arg(18)->Arg(100)->Arg(999)->Unit(benchmark::kMillisecond);

void renderGlyphsByFreeType(benchmark::State& state) {
    const std::string path = platform::findFont("Liberation Sans", 400, false).value().path;
    for (auto _ : state) {
        const quor::FreeTypeFace face(FontFile::open(path)->bytes(), 0);
        // A width of 0 tells FreeType to use the height for both.
        FT_Set_Pixel_Sizes(face.get(), 0, FT_UInt(state.range(0)));
        // These are 224 characters, rendered with one bit per pixel. For a character that the font
        // lacks, FreeType loads glyph 0.
        for (FT_ULong character = 32; character < 256; ++character)
            FT_Load_Char(face.get(), character, FT_LOAD_RENDER | FT_LOAD_TARGET_MONO);
    }
}
BENCHMARK(renderGlyphsByFreeType)->Arg(18)->Arg(100)->Arg(999)->Unit(benchmark::kMillisecond);

void findFontMetrics(benchmark::State& state) {
    FontManager manager;
    std::vector<GaugeFont> fonts;
    // Asks for the metrics of each size once, so that the timed calls only repeat earlier
    // requests.
    for (uint16_t size = 1; size <= state.range(0); ++size)
        manager.getMetrics(fonts.emplace_back("Arial", size));
    size_t next = 0;
    // Goes through the sizes in turn, so with 1000 fonts the same one returns only after 999
    // others.
    for (auto _ : state) benchmark::DoNotOptimize(manager.getMetrics(fonts[next++ % fonts.size()]));
}
BENCHMARK(findFontMetrics)->Arg(10)->Arg(1000);

} // namespace
