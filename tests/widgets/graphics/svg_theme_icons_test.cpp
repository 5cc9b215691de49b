/*
 * Renders icons twice, with librsvg through gdk-pixbuf and with SvgDocument, and compares the two
 * pixel by pixel on white. One test takes the symbolic icons of the desktop, the other those in
 * the program's resources. Both pass over a reference that isn't exactly `size` pixels wide and
 * high, and are skipped if there is nothing to compare with.
 */
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>

#include <gdk-pixbuf/gdk-pixbuf.h>
#include <gtest/gtest.h>

#include "framework/base/resources.h"
#include "widgets/graphics/agg_surface.h"
#include "widgets/graphics/svg_document.h"

namespace {

constexpr int size = 48;

/// Draws the picture with librsvg, as the desktop does.
GdkPixbuf* drawWithLibrsvg(const std::string& text) {
    GdkPixbufLoader* loader = gdk_pixbuf_loader_new_with_type("svg", nullptr);
    if (!loader) return nullptr;
    // Must come before the data, as the loader settles the size while it reads the picture.
    gdk_pixbuf_loader_set_size(loader, size, size);
    gdk_pixbuf_loader_write(loader, reinterpret_cast<const guchar*>(text.data()), text.size(), nullptr);
    gdk_pixbuf_loader_close(loader, nullptr);
    GdkPixbuf* picture = gdk_pixbuf_loader_get_pixbuf(loader);
    // The loader owns the picture, so without a reference of its own it would die with the loader.
    // The caller has to release it.
    if (picture) g_object_ref(picture);
    g_object_unref(loader);
    return picture;
}

wxImage drawOnWhite(const std::string& text) {
    qwx::SvgDocument document;
    document.parse(text);
    wxImage image(size, size);
    qwx::AggSurface surface;
    EXPECT_TRUE(surface.attach(image));
    surface.clear({255, 255, 255, 255});
    document.render(surface, {0, 0, size, size});
    return image;
}

/// Returns the mean difference of all pixels. Only red is compared, as the icons are grey.
double difference(const wxImage& image, const GdkPixbuf* reference) {
    const guchar* const pixels = gdk_pixbuf_read_pixels(reference);
    double sum = 0;
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) {
            // Rows may be padded, so they are found by the row stride and not by 4 * size.
            const guchar* pixel = pixels + y * gdk_pixbuf_get_rowstride(reference) + 4 * x;
            // Puts the reference on white: black with an alpha of 128 becomes 255 - 255 * 128 /
            // 255 = 127.
            const int onWhite = 255 - (255 - pixel[0]) * pixel[3] / 255;
            sum += std::abs(image.GetRed(x, y) - onWhite);
        }
    }
    return sum / (size * size);
}

} // namespace

TEST(SvgThemeIcons, LookAsLibrsvgDrawsThem) {
    // With an error code, a missing directory gives an empty range instead of an exception, and
    // the test is skipped at the end.
    std::error_code missing;
    int compared = 0;
    for (const auto& entry :
         std::filesystem::recursive_directory_iterator("/usr/share/icons/Adwaita", missing)) {
        if (!entry.path().native().ends_with("-symbolic.svg")) continue;
        std::ifstream file(entry.path());
        const std::string text{std::istreambuf_iterator<char>(file), std::istreambuf_iterator<char>()};
        GdkPixbuf* reference = drawWithLibrsvg(text);
        if (!reference || gdk_pixbuf_get_width(reference) != size ||
            gdk_pixbuf_get_height(reference) != size || gdk_pixbuf_get_n_channels(reference) != 4)
            continue;
        // The limit is a mean of 2 out of 255 levels, which leaves room for different smoothing of
        // edges.
        EXPECT_LT(difference(drawOnWhite(text), reference), 2) << entry.path();
        g_object_unref(reference);
        ++compared;
    }
    if (compared == 0) GTEST_SKIP() << "The desktop has no such icons";
}

TEST(SvgThemeIcons, ThoseOfTheProgramLookAsLibrsvgDrawsThem) {
    for (const std::string_view name : quor::resourceNames("icons/")) {
        if (!name.ends_with(".svg")) continue;
        const std::string text(*quor::loadResource(name));
        GdkPixbuf* reference = drawWithLibrsvg(text);
        if (!reference) GTEST_SKIP() << "The desktop can't draw SVG";
        if (gdk_pixbuf_get_width(reference) == size && gdk_pixbuf_get_height(reference) == size) {
            EXPECT_LT(difference(drawOnWhite(text), reference), 4) << name;
        }
        g_object_unref(reference);
    }
}
