/*
 * Renders pictures of a font into memory: a sample text with the outline of one cell, or the whole
 * glyph table with its grid. Setting a font builds the table of a bitmap font and keeps it, and
 * later pictures draw from that state, so the font has to be set first. Until a valid one is set,
 * the result is a plain 10 by 10 square.
 */
#include "graphics/fonts/font_preview.h"

#include <algorithm>

#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "widgets/graphics/agg_surface.h"

using quor::ColourRgba;

namespace {

constexpr int largestPicture = 4096;

wxImage filledPicture(wxSize size, ColourRgba colour) {
    wxImage picture(size, false);
    picture.SetRGB(wxRect(size), colour.red, colour.green, colour.blue);
    return picture;
}

/// Returns a red that is mostly blended into the background.
ColourRgba markerColourOn(ColourRgba background) {
    // Moves 70% of the way from the marker's channel to the background's: on white, green becomes
    // 0 + 0.7 * 255, cut to 178, while red stays 255.
    const auto faded = [](int red, int behind) { return uint8_t(red + 0.7 * (behind - red)); };
    return {faded(255, background.red), faded(0, background.green), faded(0, background.blue)};
}

quor::String withVisibleControls(const quor::String& text) {
    std::wstring visible(text.view());
    std::ranges::replace_if(
        visible, [](wchar_t character) { return character < L' ' && character != L'\n'; }, L'\uFFFD');
    return visible;
}

} // namespace

// The code page reads the sample when there is no setup, so `sample` has to stay declared before
// `codePage`.
FontPreview::FontPreview(const Setup* setup, const ISetupResourceAccess* embedded)
    : sample(quor::translate("The Quick Brown Fox\nJumps Over The Lazy Dog.")),
      codePage(setup ? buildSetupCodePage(setup->getRoot()->storeItem())
                     : buildTextCodePage(sample.toUtf8())),
      fonts(embedded, FontManager::Mode::Device) {}

void FontPreview::setFont(const GaugeFont& font) {
    if (font.isEquivalent(rendered)) return;
    rendered = font;
    if (font.embedded) return;
    glyphs = DisplayFontTable(font, codePage, fonts);
    compressedBytes = uint32_t(glyphs.compressedTable().size());
}

wxImage FontPreview::picture(const Options& options) {
    if (!rendered.isValid()) return filledPicture({10, 10}, options.background);
    const ColourRgba marker = markerColourOn(options.background);
    return options.showsFontTable && !rendered.embedded ? tablePicture(marker) : textPicture(options, marker);
}

wxImage FontPreview::tablePicture(ColourRgba marker) const {
    const wxSize sheet = glyphs.sheetSize();
    // Samples every `step`-th pixel of a sheet that is too large: a side of 4096 gives 1 + 4096 /
    // 4097 = 1, and 4097 gives 2. The extra pixel in the picture's sides is for the closing grid
    // line.
    const int step = 1 + std::max(sheet.x, sheet.y) / (largestPicture + 1);
    wxImage picture(sheet.x / step + 1, sheet.y / step + 1);
    const wxSize cell = glyphs.cellSize();
    // A reduced picture may skip the exact multiple of a side, so a line counts as hit within one
    // step: with side 15 and step 2, x = 16 draws the line of 15.
    const auto isOnGrid = [&](int place, int side) { return side == 0 || place % side < step; };
    unsigned char* pixel = picture.GetData();
    for (int y = 0; y <= sheet.y; y += step) {
        for (int x = 0; x <= sheet.x; x += step) {
            const ColourRgba behind = isOnGrid(x, cell.x) || isOnGrid(y, cell.y) ? marker : ColourRgba();
            const uint8_t grey = glyphs.isLit(x, y) ? 128 : 0;
            for (const uint8_t channel : {behind.red, behind.green, behind.blue}) *pixel++ = channel | grey;
        }
    }
    return picture;
}

wxImage FontPreview::textPicture(const Options& options, ColourRgba marker) {
    const std::shared_ptr<FontMetrics> metrics = fonts.getMetrics(rendered);
    const wxSize extent = metrics->textExtent(sample);
    wxImage picture =
        filledPicture({std::clamp(extent.x, 1, largestPicture), std::clamp(extent.y, 1, largestPicture)},
                      options.background);
    qwx::AggSurface surface;
    surface.attach(picture);
    if (options.emulatesDisplay && !rendered.embedded)
        glyphs.drawBitmapText(surface, {0, 0}, sample, codePage, options.text);
    else
        metrics->drawText(surface, rendered.cropY ? withVisibleControls(sample) : sample,
                          {rendered.offsetX, rendered.offsetY}, options.text);

    // A crop of 0 falls back to the size of the table's cells. A vector font has no such cell, so
    // it gets a frame only if both crops are set.
    const wxSize cell = rendered.embedded ? wxSize(0, 0) : glyphs.cellSize();
    const wxSize frame(rendered.cropX ? rendered.cropX : cell.x, rendered.cropY ? rendered.cropY : cell.y);
    if (frame.x > 0 && frame.y > 0) surface.outlineRect(0, 0, frame.x - 1, frame.y - 1, marker);
    return picture;
}

GaugeFont FontPreview::optimized(GaugeFont font) {
    // Measures with neutral values, as old offsets and crops would change the cells. If the lit
    // part starts at x = 2 and is 7 wide, the offset becomes -2 and the crop 7.
    font.offsetX = font.offsetY = font.cropX = font.cropY = 0;
    const wxRect lit = DisplayFontTable(font, codePage, fonts).litPartOfCells();
    font.offsetX = int16_t(-lit.x);
    font.offsetY = int16_t(-lit.y);
    font.cropX = int16_t(lit.width);
    font.cropY = int16_t(lit.height);
    return font;
}
