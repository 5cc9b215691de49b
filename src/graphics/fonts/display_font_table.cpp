/*
 * Renders a font's characters into a sheet of equal cells with one bit per pixel, for drawing
 * texts and for export as a compressed table. The constructor measures the glyphs before it draws
 * them, because the size of the cells and the sheet depends on the widest one. A cell's index is
 * the character's byte minus `firstByte`, so lookups need the code page with which the sheet was
 * made.
 */
#include "graphics/fonts/display_font_table.h"

#include <algorithm>
#include <vector>

#include "framework/serial/streams/memory_streams.h"
#include "graphics/fonts/custom_code_page.h"
#include "graphics/fonts/font_manager.h"
#include "widgets/graphics/agg_surface.h"

namespace {

constexpr uint8_t usualGrayThreshold = 170;

int roundUpTo(int step, int number) {
    // Works for numbers from 0 on: with a step of 32, 33 becomes 64 and 32 stays.
    return (number + step - 1) / step * step;
}

} // namespace

DisplayFontTable::DisplayFontTable(const GaugeFont& font, const CustomCodePage& codePage,
                                   FontManager& fonts) {
    const std::shared_ptr<FontMetrics> metrics = fonts.getBitmapMetrics(font);
    const auto characterAt = [&](int index) { return codePageChar(codePage, uint8_t(firstByte + index)); };
    int widest = 0;
    for (int index = 0; index < std::ssize(widths); ++index) {
        const Glyph* const glyph = metrics->glyph(characterAt(index));
        if (!glyph) continue;
        const int advance = int(glyph->advance.x);
        // The three parts add up to the advance. A box at 1 with a width of 7 and an advance of 9
        // leaves a trail of 1. The trail is negative if the glyph reaches beyond its advance.
        widths[index] = {glyph->box.x, glyph->box.width, advance - glyph->box.x - glyph->box.width};
        widest = std::max(widest, advance);
    }
    // A crop width replaces the measured one. A widest advance of 18 gives cells 32 pixels wide,
    // if `largestCellSide` allows it.
    cell.x = std::min(roundUpTo(16, font.cropX > 0 ? font.cropX : widest), largestCellSide);
    cell.y = std::min(metrics->lineHeight(), largestCellSide);
    // Rows are padded to whole 32-bit words: a sheet 528 pixels wide takes 544 bits, or 68 bytes,
    // per row.
    rowBytes = roundUpTo(32, sheetSize().x) / 8;
    sheet.assign(rowBytes * sheetSize().y, '\0');
    for (int index = 0; index < std::ssize(widths); ++index)
        if (characterAt(index) != 0) drawGlyph(index, characterAt(index), *metrics);
}

wxRect DisplayFontTable::cellAt(int index) const {
    return {wxPoint(index % columns * cell.x, index / columns * cell.y), cell};
}

void DisplayFontTable::drawGlyph(int index, char32_t character, const FontMetrics& metrics) {
    const Glyph* const glyph = metrics.glyph(character);
    if (!glyph) return;
    const GaugeFont& font = metrics.font();
    const FaceMeasures& measures = metrics.measures();
    const uint8_t threshold = font.grayThreshold ? font.grayThreshold : usualGrayThreshold;
    const wxRect room = cellAt(index);
    // The line starts `box.x` to the left, and the glyph's own position adds it again. So the
    // picture begins at the cell's left edge, moved only by `offsetX`, and `drawBitmapText` puts
    // the lead back in.
    const wxPoint lineStart = room.GetPosition() + wxPoint(font.offsetX - glyph->box.x, font.offsetY);
    const wxPoint corner = lineStart + glyph->box.GetPosition() + wxPoint(0, measures.baseline);
    light({corner, glyph->box.GetSize()}, glyph->coverage.data(), threshold, room);
    if (!font.has(GaugeFont::Underline)) return;
    const wxSize bar(int(glyph->advance.x), measures.underlineHeight);
    // The underline is a picture of full coverage, so it takes the same path as a glyph and is
    // clipped to the same cell.
    const std::vector<uint8_t> white(size_t(bar.x) * bar.y, 255);
    light({lineStart + wxPoint(0, measures.underlineTop), bar}, white.data(), threshold, room);
}

void DisplayFontTable::light(const wxRect& picture, const uint8_t* greys, uint8_t threshold,
                             const wxRect& room) {
    // The product of two wxRects is their intersection. It keeps a large glyph out of the
    // neighbouring cells.
    const wxRect shown = picture * room;
    const int end = shown.x + shown.width;
    for (int y = shown.y; y < shown.y + shown.height; ++y) {
        // Skips the rows and columns of the picture that are clipped at the top and left.
        const uint8_t* grey = greys + size_t(y - picture.y) * picture.width + (shown.x - picture.x);
        char* const row = &sheet[size_t(y) * rowBytes];
        for (int x = shown.x; x < end;) {
            const int byte = x / 8;
            const int nextByte = 8 * (byte + 1);
            unsigned bits = 0;
            for (const int stop = std::min(end, nextByte); x < stop; ++x)
                bits = bits << 1 | (*grey++ > threshold);
            // The leftmost pixel is the highest bit. Three lit pixels from x = 3 to 5 give the
            // bits 111 and a shift of 8 - 6 = 2, so 0x1C. The OR keeps what is already there, such
            // as the glyph under its underline.
            row[byte] |= char(bits << (nextByte - x));
        }
    }
}

bool DisplayFontTable::isLit(int x, int y) const {
    return x >= 0 && x < columns * cell.x && y >= 0 && y < rows * cell.y &&
           sheet[size_t(y) * rowBytes + x / 8] & 0x80 >> x % 8;
}

wxRect DisplayFontTable::litPartOfCells() const {
    // Cells are whole bytes wide, so they can be laid over one another byte by byte.
    const size_t cellBytes = cell.x / 8;
    std::vector<uint8_t> overlaid(cellBytes * cell.y);
    // Only bytes with lit pixels are visited. With 64 bytes per row and cells of 2 bytes by 20
    // rows, byte 1349 is in row 21 at column 5. That is row 1 and byte 1 of its cell, so index 3.
    for (size_t at = sheet.find_first_not_of('\0'); at != sheet.npos;
         at = sheet.find_first_not_of('\0', at + 1))
        overlaid[at / rowBytes % cell.y * cellBytes + at % rowBytes % cellBytes] |= sheet[at];
    wxRect lit;
    for (int y = 0; y < cell.y; ++y)
        for (int x = 0; x < cell.x; ++x)
            if (overlaid[y * cellBytes + x / 8] & 0x80 >> x % 8) lit.Union({x, y, 1, 1});
    return lit;
}

DisplayFontTable::GlyphCell DisplayFontTable::glyphCell(char32_t character,
                                                        const CustomCodePage& codePage) const {
    const int index = codePageByte(codePage, character) - firstByte;
    // Bytes below `firstByte` have no cell. Their empty result draws nothing and leaves the pen
    // where it is.
    return index < 0 ? GlyphCell() : GlyphCell{cellAt(index), widths[index]};
}

void DisplayFontTable::drawBitmapText(qwx::AggSurface& target, wxPoint position, const quor::String& text,
                                      const CustomCodePage& codePage, quor::ColourRgba colour) const {
    wxPoint pen = position;
    for (const wchar_t character : text.view()) {
        if (character == L'\n') pen = {position.x, pen.y + cell.y};
        const auto [source, glyph] = glyphCell(character, codePage);
        // A space only moves the pen; its cell isn't drawn.
        for (int y = 0; y < source.height && character != L' '; ++y)
            for (int x = 0; x < glyph.width; ++x)
                if (isLit(source.x + x, source.y + y))
                    target.renderer().copy_pixel(pen.x + glyph.lead + x, pen.y + y, qwx::toAgg(colour));
        pen.x += glyph.lead + glyph.width + glyph.trail;
    }
}

uint32_t DisplayFontTable::uncompressedSize() const {
    // Must agree with what `compressedTable` collects before compression: the sheet's two sides
    // and three widths per glyph, each 4 bytes long, and then the sheet.
    return uint32_t((2 + 3 * widths.size()) * sizeof(uint32_t) + sheet.size());
}

std::string DisplayFontTable::compressedTable() const {
    quor::StdStringStream head;
    head.writeValue<uint32_t>(sheetSize().x);
    head.writeValue<uint32_t>(sheetSize().y);
    for (const Widths& glyph : widths)
        for (const int32_t width : {glyph.lead, glyph.width, glyph.trail}) head.writeValue(width);
    // The widths and the sheet are compressed as one sequence. Neither of the two lengths put in
    // front counts these 8 bytes themselves.
    const std::string runs = compressRuns(head.take() + sheet);
    quor::StdStringStream lengths;
    lengths.writeValue(uncompressedSize());
    lengths.writeValue(uint32_t(runs.size()));
    return lengths.take() + runs;
}

std::string compressRuns(std::string_view bytes) {
    // A run's length is stored less one in a single byte, so 256 is the most that fits. A run of
    // 300 is split into 256 and 44.
    constexpr size_t longestRun = 256;
    std::string runs;
    while (!bytes.empty()) {
        const char byte = bytes.front();
        const std::string_view reach = bytes.substr(0, longestRun);
        // If the whole reach is one run, the search returns npos, and the minimum turns it into
        // the reach's size.
        const size_t length = std::min(reach.find_first_not_of(byte), reach.size());
        runs += byte;
        // A doubled byte announces a length: AAAA becomes A, A, 3, while a single A stays as it
        // is. Even a run of two needs the length, so AA becomes A, A, 1.
        if (length > 1) runs += {byte, char(length - 1)};
        bytes.remove_prefix(length);
    }
    return runs;
}
