#pragma once

#include <wx/image.h>

#include "graphics/fonts/custom_code_page.h"
#include "graphics/fonts/display_font_table.h"
#include "graphics/fonts/font_manager.h"

/// What the font dialog shows of a font, without a window.
class FontPreview {
  public:
    struct Options {
        /// Both only count for bitmap fonts.
        bool emulatesDisplay = true;
        bool showsFontTable = false;
        quor::ColourRgba background{255, 255, 255};
        quor::ColourRgba text;
    };

    /// Both may be null: the setup whose texts give the code page, and what has the embedded fonts, which
    /// outlives the preview.
    explicit FontPreview(const Setup* setup, const ISetupResourceAccess* embedded = nullptr);

    /// Builds the table of a bitmap font, unless the font is equivalent to the last one.
    void setFont(const GaugeFont& font);
    /// That of the last bitmap font, and its sizes in bytes.
    const DisplayFontTable& table() const { return glyphs; }
    uint32_t uncompressedSize() const { return glyphs.uncompressedSize(); }
    uint32_t compressedSize() const { return compressedBytes; }

    /// The sample text with the frame of a cell, or the table with its grid. Never empty, nor larger than
    /// 4096 pixels a side: a table is made smaller, a text cut off.
    wxImage picture(const Options& options);
    /// The font with the offsets and crops that just hold all its glyphs.
    GaugeFont optimized(GaugeFont font);

    const quor::String& sampleText() const { return sample; }

  private:
    wxImage tablePicture(quor::ColourRgba marker) const;
    wxImage textPicture(const Options& options, quor::ColourRgba marker);

    const quor::String sample;
    const CustomCodePage codePage;
    FontManager fonts;
    GaugeFont rendered;
    DisplayFontTable glyphs;
    uint32_t compressedBytes = 0;
};
