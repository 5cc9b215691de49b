// Compares reading and drawing icons with the toolkit's loader, librsvg. Uses the program's own icons and
// those of the desktop.

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include <vector>

#include <benchmark/benchmark.h>
#include <gdk-pixbuf/gdk-pixbuf.h>
#include <wx/image.h>

#include "widgets/graphics/agg_surface.h"
#include "widgets/graphics/svg_document.h"

namespace {

constexpr int pixels = 32;
constexpr size_t iconCount = 200;

// Reads the icons on the first call and returns them from memory afterwards. The first folder is
// relative, so the program's icons are found only when the working directory contains it.
const std::vector<std::string>& icons() {
    static const std::vector<std::string> texts = [] {
        std::vector<std::string> read;
        for (const char* folder : {"resources/icons", "/usr/share/icons/Adwaita"}) {
            // With an error code, a folder that can't be opened gives an empty range instead of an
            // exception.
            std::error_code missing;
            for (const auto& entry : std::filesystem::recursive_directory_iterator(folder, missing)) {
                // The program's icons come first and the desktop's fill up the rest: after 150 of
                // the former, at most 50 of the latter are added.
                if (entry.path().extension() != ".svg" || read.size() == iconCount) continue;
                std::ifstream file(entry.path());
                read.emplace_back(std::istreambuf_iterator<char>(file), std::istreambuf_iterator<char>());
            }
        }
        return read;
    }();
    return texts;
}

void drawIcons(benchmark::State& state) {
    wxImage image(pixels, pixels);
    for (auto _ : state) {
        for (const std::string& text : icons()) {
            qwx::SvgDocument document;
            document.parse(text);
            qwx::AggSurface surface;
            surface.attach(image);
            document.render(surface, {0, 0, pixels, pixels});
        }
    }
    // Counts icons rather than passes, so the reported rate doesn't depend on how many icons were
    // found.
    state.SetItemsProcessed(state.iterations() * icons().size());
}
BENCHMARK(drawIcons)->Unit(benchmark::kMillisecond);

void drawIconsWithLibrsvg(benchmark::State& state) {
    for (auto _ : state) {
        for (const std::string& text : icons()) {
            GdkPixbufLoader* loader = gdk_pixbuf_loader_new_with_type("svg", nullptr);
            // Google Benchmark allows leaving the loop early once the run is marked as skipped.
            if (!loader) return state.SkipWithError("The toolkit has no loader for SVG");
            // The size must be set before the first data, as the loader ignores it once it has
            // settled the image's size.
            gdk_pixbuf_loader_set_size(loader, pixels, pixels);
            gdk_pixbuf_loader_write(loader, reinterpret_cast<const guchar*>(text.data()), text.size(),
                                    nullptr);
            // Marks the end of the data; gdk-pixbuf expects this before the last reference is
            // released.
            gdk_pixbuf_loader_close(loader, nullptr);
            g_object_unref(loader);
        }
    }
    state.SetItemsProcessed(state.iterations() * icons().size());
}
BENCHMARK(drawIconsWithLibrsvg)->Unit(benchmark::kMillisecond);

} // namespace
