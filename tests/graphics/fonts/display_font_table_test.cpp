/*
 * Tests the bitmap font tables that an export stores for a display, from the glyph sheet and its
 * compression to the numbers that gauges hold. DisplayOfTable plays the display: it unpacks a
 * stored table and draws with it, so its pixels can be compared with those of FontPreview and
 * TextCanvas. ExportedStore supplies a setup whose builder must run before tables, addresses or
 * the final code page are read. Further tests cover cell sizes, thresholds, cropping, embedded
 * fonts and building on several threads.
 */
#include "graphics/fonts/display_font_table.h"

#include <cstring>
#include <future>

#include <gtest/gtest.h>

#include "graphics/fonts/display_font_table_builder.h"
#include "graphics/fonts/font_preview.h"
#include "graphics/fonts/font_setup.h"
#include "setup/store/session.h"

namespace {

/// Reads a stored table and draws texts with it, knowing only the format.
class DisplayOfTable {
  public:
    // The first word is the unpacked size and the second the number of packed bytes after these
    // eight. Two equal bytes announce a run and are followed by a count one below the run's
    // length: "aa\1" stands for two letters, "xx\xFF" for 256. A missing count makes at() throw.
    explicit DisplayOfTable(const std::string& stored) {
        EXPECT_EQ(stored.size() - 8, size_t(wordOf(stored, 1)));
        for (size_t at = 8; at < stored.size();) {
            const bool isRun = at + 1 < stored.size() && stored[at] == stored[at + 1];
            table.append(isRun ? uint8_t(stored.at(at + 2)) + 1 : 1, stored[at]);
            at += isRun ? 3 : 1;
        }
        EXPECT_EQ(table.size(), size_t(wordOf(stored, 0)));
    }

    // Draws white text from the top left corner. The sheet has 16 columns and 14 rows of cells for
    // the bytes 32 to 255, so other bytes than a newline must be at least 32. 'A' is 65 - 32 = 33,
    // which is column 1 of row 2.
    void draw(wxImage& picture, const std::string& bytes) const {
        const int width = wordOf(table, 0), cellWidth = width / 16, cellHeight = wordOf(table, 1) / 14;
        int penX = 0, penY = 0;
        for (const uint8_t byte : bytes) {
            if (byte == '\n') {
                penX = 0;
                penY += cellHeight;
                continue;
            }
            // Three words for each byte follow the two sizes: the shift before the glyph, the
            // number of columns to draw and the space after it. Their sum moves the pen.
            const int index = byte - 32, a = wordOf(table, 2 + 3 * index), b = wordOf(table, 3 + 3 * index);
            for (int y = 0; y < cellHeight; ++y) {
                for (int x = 0; x < b; ++x) {
                    const int column = index % 16 * cellWidth + x, row = index / 16 * cellHeight + y;
                    // The pixels start at byte 2696, after 2 + 3 * 224 words of 4 bytes. A row is
                    // padded to whole 32-bit words, so 257 pixels take 36 bytes, and the leftmost
                    // pixel is the highest bit. The shift binds tighter than the &.
                    const bool isLit =
                        table.at(2696 + row * ((width + 31) / 32 * 4) + column / 8) & 0x80 >> column % 8;
                    // SetRGB needs a position inside the image, so whatever sticks out is clipped
                    // here.
                    if (isLit && wxRect(picture.GetSize()).Contains(penX + a + x, penY + y))
                        picture.SetRGB(penX + a + x, penY + y, 255, 255, 255);
                }
            }
            penX += a + b + wordOf(table, 4 + 3 * index);
        }
    }

  private:
    // Takes the index in words, not bytes. Copying avoids reading an int32_t through a char
    // pointer that may not be aligned for it.
    static int32_t wordOf(const std::string& bytes, size_t index) {
        int32_t word = 0;
        std::memcpy(&word, bytes.data() + 4 * index, 4);
        return word;
    }

    std::string table;
};

// A setup with one page and a builder for it. The members are initialised in the order they are
// declared, and each later one needs the store or the contents, so that order must stay.
struct ExportedStore {
    std::string tableAt(uint32_t index) const {
        const Velmora5::StoredBytes bytes = contents.getItem(TID_FONT_TABLE, index).getBytes(VID_DATA);
        return {bytes.begin(), bytes.end()};
    }

    Velmora5::Session store;
    SetupItemAdaptor contents = Velmora5::appendItem(store.root(), EQUIP_JW24);
    SetupItemAdaptor page = addPage(contents, 1);
    DisplayFontTableBuilder builder{store};
};

// Adds what is needed to compute a table directly, without an export, as the expected value for an
// exported one. tableOf() refers to the members codePage and fonts.
class DisplayFontTables : public testing::Test, protected ExportedStore {
  protected:
    DisplayFontTable tableOf(const GaugeFont& font) { return {font, codePage, fonts}; }

    const CustomCodePage codePage = buildTextCodePage("");
    FontManager fonts{nullptr, FontManager::Mode::Device};
    const FontPreview::Options whiteOnBlack{.background = {}, .text = TextCanvas::white};
};

// A run is cut after 256 bytes because its count has one byte. Of 257 the last x stands alone; of
// 300 there remain 44, written as a pair and 43, which is '+'. Even a plain pair needs its count,
// or the next byte would be taken for one.
TEST_F(DisplayFontTables, Runs) {
    const auto xs = [](size_t count) { return std::string(count, 'x'); };
    const std::pair<std::string, std::string> cases[] = {{"", ""},
                                                         {"a", "a"},
                                                         {"ab", "ab"},
                                                         {"aab", "aa\1b"},
                                                         {xs(256), "xx\xFF"},
                                                         {xs(257), "xx\xFFx"},
                                                         {xs(300), "xx\xFFxx+"}};
    for (const auto& [bytes, runs] : cases) EXPECT_EQ(runs, compressRuns(bytes));
}

TEST_F(DisplayFontTables, CellsAreWholeWordsWideAndBounded) {
    GaugeFont font("Arial", 18);
    EXPECT_EQ(wxSize(16, 18), tableOf(font).cellSize());
    // Widths are rounded up to a multiple of 16: a crop of 10 gives 16, and 17 gives 32. The
    // largest crop stops at 2048, and a negative one still leaves a cell of 16.
    for (const auto [crop, width] : {std::pair(10, 16), {16, 16}, {17, 32}, {-5, 16}, {32767, 2048}}) {
        font.cropX = int16_t(crop);
        font.cropY = 9;
        EXPECT_EQ(wxSize(width, 9), tableOf(font).cellSize());
    }
    // A font without a name has no cells, which leaves just the 2696 bytes of sizes and glyph
    // measures. Heights stop at 1000.
    EXPECT_EQ(2696u, tableOf({}).uncompressedSize());
    EXPECT_EQ(wxRect(), tableOf({}).litPartOfCells());
    EXPECT_EQ(1000, tableOf({"Arial", 65535}).cellSize().y);
}

// A pixel is lit if its coverage exceeds the threshold, and a threshold of 0 stands for 170. In
// the cell a glyph starts at the left edge, without its side bearing, but keeps its height
// relative to the baseline.
TEST_F(DisplayFontTables, PixelsAreLitAboveTheThreshold) {
    GaugeFont font("Brisel", 30);
    const Glyph glyph = *fonts.getMetrics(font)->glyph('S');
    const int top = fonts.getMetrics(font)->measures().baseline + glyph.box.y;
    // Takes a coverage that is neither 0 nor 255. As the threshold equals the value of a real
    // pixel, the test tells "above" from "at least".
    const uint8_t someGrey = *std::ranges::find_if(glyph.coverage, [](uint8_t grey) { return grey % 255; });
    for (const uint8_t threshold : {uint8_t(0), someGrey}) {
        font.grayThreshold = threshold;
        const DisplayFontTable table = tableOf(font);
        const wxRect cell = table.glyphCell('S', codePage).cell;
        for (int at = 0; at < std::ssize(glyph.coverage); ++at)
            ASSERT_EQ(glyph.coverage[at] > (threshold ? threshold : 170),
                      table.isLit(cell.x + at % glyph.box.width, cell.y + top + at / glyph.box.width));
    }
}

TEST_F(DisplayFontTables, TheExportedTableSetsTextAsPreviewAndCanvasDo) {
    GaugeFont cropped("DejaVu Serif", 31);
    cropped.style = GaugeFont::Italic;
    cropped.offsetY = -4;
    cropped.cropY = 25;
    for (const GaugeFont& font : {GaugeFont("Arial", 18), cropped}) {
        // A fresh store for each font, so that its table is number 0.
        ExportedStore exported;
        addWithFont(exported.page, TID_GAUGE, "Text", font);
        exported.builder.buildDisplayFontTables();
        FontPreview preview(nullptr);
        preview.setFont(font);
        const wxImage shown = preview.picture(whiteOnBlack);
        TextCanvas display(shown.GetWidth(), shown.GetHeight());
        DisplayOfTable(exported.tableAt(0)).draw(display.image, preview.sampleText().toUtf8());
        // Two empty pictures would be equal too, so the text must have left some ink.
        EXPECT_GT(display.inked().width, 150);
        const wxSize cell = preview.table().cellSize();
        // The preview also outlines the first cell, which the table knows nothing of. The frame is
        // added here to make the pictures comparable byte by byte.
        display.surface.outlineRect(0, 0, cell.x - 1, cell.y - 1, {76, 0, 0});
        EXPECT_EQ(0, std::memcmp(shown.GetData(), display.image.GetData(), display.pixels().size()));
        EXPECT_EQ(exported.tableAt(0).size(), preview.compressedSize());
    }

    const char* const text = "Öl 98 °C Жук\njig";
    addWithFont(page, TID_GAUGE, text, {"Arial", 24});
    // The build has to come first: the text is encoded below with the code page that the builder
    // ends up with, where the Cyrillic letters have their bytes.
    builder.buildDisplayFontTables();
    TextCanvas display, canvas;
    DisplayOfTable(tableAt(0)).draw(display.image, encodeText(builder.codePage(), text));
    fonts.getMetrics({"Arial", 24})->drawText(canvas.surface, text, {0, 0}, canvas.white);
    EXPECT_TRUE(display.pixels() == canvas.pixels());
}

// Equal bitmaps share a table: the ClearType setting makes no difference, so "first" and "same"
// both get 0. Nested entries are numbered like gauges. A gauge without a font and those on page 0
// or the font page get no address, shown as -1.
TEST_F(DisplayFontTables, GaugesGetTheNumbersOfTheirTables) {
    GaugeFont clear("Arial", 20), vector("Race", 20);
    clear.useClearType = true;
    vector.embedded = true;
    const SetupItemAdaptor first = addWithFont(page, TID_GAUGE, "first", {"Arial", 20});
    const SetupItemAdaptor holders[] = {first,
                                        addWithFont(first, TID_GROUP, "entry", {"Arial", 10}),
                                        addWithFont(page, TID_GAUGE, "same", clear),
                                        addWithFont(page, TID_GAUGE, "vector", vector),
                                        addWithFont(page, TID_GAUGE, "none", {}),
                                        addWithFont(addPage(contents, 0), TID_GAUGE, "shared", clear),
                                        addWithFont(addPage(contents, PAGE_FONTS), TID_GAUGE, "file", clear)};
    const auto addresses = [&] {
        std::vector<int> numbers;
        for (const SetupItemAdaptor& holder : holders)
            numbers.push_back(holder.getValueOr<int32_t>(VID_FONT_ADDR, -1));
        return numbers;
    };
    EXPECT_EQ(0u, builder.buildDisplayFontTables().code);
    EXPECT_EQ(std::vector({0, 1, 0, 2, -1, -1, -1}), addresses());
    EXPECT_EQ(3, contents.itemCount(TID_FONT_TABLE));

    // With anti-aliasing on, the embedded font needs no bitmap table. The second build must also
    // take back what the first one left, the address 2 and the third table, or the display would
    // be given stale numbers.
    builder.setAntiAliased(true);
    builder.buildDisplayFontTables();
    EXPECT_EQ(std::vector({0, 1, 0, -1, -1, -1, -1}), addresses());
    EXPECT_EQ(2, contents.itemCount(TID_FONT_TABLE));
    EXPECT_EQ(tableOf({"Arial", 10}).compressedTable(), tableAt(1));
    // The total counts a shared table once and uses the unpacked sizes.
    EXPECT_EQ(tableOf(clear).uncompressedSize() + tableOf({"Arial", 10}).uncompressedSize(),
              builder.totalSize());
    ASSERT_EQ(1, contents.itemCount(TID_CODEPAGE_DEF));
    const Velmora5::StoredBytes stored = contents.getItem(TID_CODEPAGE_DEF, 0).getBytes(VID_DATA);
    EXPECT_EQ(codePage, readCodePage({stored.data(), stored.size()}));

    const Velmora5::Session empty;
    const auto status = DisplayFontTableBuilder(empty).buildDisplayFontTables();
    EXPECT_EQ(2u, status.code);
    EXPECT_EQ("Could not open display root", status.message.toUtf8());
}

// Copies the page with the embedded file into the exported setup and expects the table of the
// installed font of that name. Legacy mapping is turned off for the installed one, so that no
// other family takes its place.
TEST_F(DisplayFontTables, AVectorFontsTableComesFromItsOwnFile) {
    FontSetup source;
    const GaugeFont font = source.embedded("DejaVu Serif", 20);
    getPageItem(*source.setup, PAGE_FONTS)->copyInto(contents.storeItem());
    addWithFont(page, TID_GAUGE, "Text", font);
    builder.buildDisplayFontTables();
    GaugeFont installed("DejaVu Serif", 20);
    installed.useLegacyFontMapping = false;
    EXPECT_TRUE(DisplayFontTable(installed, builder.codePage(), fonts).compressedTable() == tableAt(0));
}

// Builds with a separate store on each thread, so whatever the builds share lies outside the
// stores. The async policy forces real threads, and the build on the main thread is started before
// any result is awaited.
TEST_F(DisplayFontTables, EightThreadsBuildTheSameTable) {
    const auto build = [] {
        ExportedStore exported;
        addWithFont(exported.page, TID_GAUGE, "⚑ Flag", {"Arial", 24});
        exported.builder.buildDisplayFontTables();
        return exported.tableAt(0);
    };
    std::future<std::string> tables[8];
    for (auto& table : tables) table = std::async(std::launch::async, build);
    const std::string alone = build();
    for (auto& table : tables) EXPECT_TRUE(alone == table.get());
}

TEST_F(DisplayFontTables, OptimizingCropsToTheLitPixels) {
    FontPreview preview(nullptr);
    GaugeFont font("DejaVu Sans Mono", 40);
    font.useLegacyFontMapping = false;
    const DisplayFontTable whole = tableOf(font);
    wxRect lit;
    // Lays all cells over each other and collects their lit pixels. Union() on the empty starting
    // rectangle simply takes over the first pixel.
    for (int y = 0; y < whole.sheetSize().y; ++y)
        for (int x = 0; x < whole.sheetSize().x; ++x)
            if (whole.isLit(x, y)) lit.Union({x % whole.cellSize().x, y % whole.cellSize().y, 1, 1});
    // These settings must not influence the result, which is expected to equal the measurement of
    // the font without them. If the ink starts at (2, 5), the best offsets are -2 and -5, and it
    // then fills the cropped cell from its corner.
    font.offsetY = 7;
    font.cropX = 3;
    const GaugeFont best = preview.optimized(font);
    EXPECT_EQ(lit, wxRect(-best.offsetX, -best.offsetY, best.cropX, best.cropY));
    EXPECT_EQ(wxRect(lit.GetSize()), tableOf(best).litPartOfCells());
}

TEST_F(DisplayFontTables, PreviewPictures) {
    FontPreview preview(nullptr);
    FontPreview::Options table{.showsFontTable = true, .text = {}};
    EXPECT_EQ(wxSize(10, 10), preview.picture(table).GetSize());

    preview.setFont({"Arial", 18});
    const wxImage sheet = preview.picture(table);
    // 16 cells of 16 pixels and 14 of 18, with one more pixel each way for the closing grid line:
    // 257 by 253.
    ASSERT_EQ(wxSize(16 * 16 + 1, 14 * 18 + 1), sheet.GetSize());
    EXPECT_EQ(178, sheet.GetGreen(16 * 16, 5)) << "the last line of the grid";
    const wxRect bar = preview.table().glyphCell('I', codePage).cell;
    // 'E' and 'I' are 37 and 41 places after the blank, both in row 2, so the y of one cell serves
    // for the other.
    EXPECT_EQ(128, sheet.GetGreen(preview.table().glyphCell('E', codePage).cell.x + 3, bar.y + 14));

    preview.setFont({"Arial", 400});
    // However large the font, the sheet stays within 4096 pixels and its closing line.
    EXPECT_LE(preview.picture(table).GetWidth(), 4097);
    GaugeFont missing("Gone", 20);
    missing.embedded = true;
    preview.setFont(missing);
    EXPECT_EQ(wxSize(1, 1), preview.picture(table).GetSize());
}

} // namespace
