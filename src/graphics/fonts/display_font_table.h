#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include <wx/gdicmn.h>

#include "framework/base/colour.h"
#include "framework/base/string.h"

class FontManager;
class FontMetrics;
struct CustomCodePage;
struct GaugeFont;
namespace qwx {
class AggSurface;
}

/// The glyphs of one font as a display gets them: a sheet of one bit for each pixel, with a cell for each of
/// the bytes from 32 to 255.
class DisplayFontTable {
  public:
    static constexpr int columns = 16;
    static constexpr int rows = 14;
    /// The largest width and height of a cell.
    static constexpr int largestCellSide = 2048;

    /// The room before a glyph, its own width, and the room after it. Together they are its advance.
    struct Widths {
        int32_t lead = 0;
        int32_t width = 0;
        int32_t trail = 0;
    };
    struct GlyphCell {
        wxRect cell; ///< on the sheet
        Widths widths;
    };

    /// Makes a table without pixels.
    DisplayFontTable() = default;
    /// Draws the glyphs. The manager should be in device mode.
    DisplayFontTable(const GaugeFont& font, const CustomCodePage& codePage, FontManager& fonts);

    wxSize cellSize() const { return cell; }
    wxSize sheetSize() const { return {columns * cell.x, rows * cell.y}; }
    /// True if this pixel of the sheet is lit.
    bool isLit(int x, int y) const;
    /// Returns the smallest rectangle within a cell that contains the lit pixels of all cells.
    wxRect litPartOfCells() const;
    /// Returns the cell of a character; all zero for a control character.
    GlyphCell glyphCell(char32_t character, const CustomCodePage& codePage) const;

    /// Draws a text as the display does.
    void drawBitmapText(qwx::AggSurface& target, wxPoint position, const quor::String& text,
                        const CustomCodePage& codePage, quor::ColourRgba colour) const;

    /// Returns the number of bytes that the table takes in the display's memory.
    uint32_t uncompressedSize() const;
    /// Returns the table as it is stored and sent.
    std::string compressedTable() const;

  private:
    static constexpr int firstByte = 32;

    wxRect cellAt(int index) const;
    void drawGlyph(int index, char32_t character, const FontMetrics& font);
    /// Lights the sheet's pixels where a picture is brighter than the threshold, but only within `room`.
    void light(const wxRect& picture, const uint8_t* greys, uint8_t threshold, const wxRect& room);

    wxSize cell{0, 0};
    std::array<Widths, columns * rows> widths;
    size_t rowBytes = 0;
    std::string sheet;
};

/// Compresses bytes in the display's format. A run of 2 to 256 equal bytes is written as three bytes: the
/// byte twice, then the length of the run minus 1.
std::string compressRuns(std::string_view bytes);
