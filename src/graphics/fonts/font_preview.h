#pragma once

#include <wx/image.h>

#include "graphics/fonts/custom_code_page.h"
#include "graphics/fonts/display_font_table.h"
#include "graphics/fonts/font_manager.h"

/// Draws the preview of the font dialog. It needs no window.
class FontPreview {
  public:
    struct Options {
        /// These two only apply to bitmap fonts.
        bool emulatesDisplay = true;
        bool showsFontTable = false;
        quor::ColourRgba background{255, 255, 255};
        quor::ColourRgba text;
    };

    /// The code page is made for the texts of `setup`. The embedded fonts come from `embedded`, which must
    /// outlive the preview. Both may be null.
    explicit FontPreview(const Setup* setup, const ISetupResourceAccess* embedded = nullptr);

    /// Sets the font, and builds the font table of a bitmap font.
    void setFont(const GaugeFont& font);
    /// The font table of the last bitmap font, and its sizes in bytes.
    const DisplayFontTable& table() const { return glyphs; }
    uint32_t uncompressedSize() const { return glyphs.uncompressedSize(); }
    uint32_t compressedSize() const { return compressedBytes; }

    /// Draws the sample text with the frame of a cell, or the font table with its grid. A large font table is
    /// reduced, and a long text is cut off.
    wxImage picture(const Options& options);
    /// Returns the font with the offsets and crops of the smallest cell that holds all glyphs.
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
