/*
 * Stores icons as XML, loads them again and compares the pixels, then feeds the loader with
 * incomplete or damaged input. stored() and loaded() are the two directions of one round trip
 * through ArchiveXml. The remaining tests build ICO and BMP bytes in memory and change single
 * header fields, to see which frame is chosen and which input is refused.
 */
#include "widgets/graphics/icon_archive.h"

#include <algorithm>

#include <wx/base64.h>

#include "framework/log_lines.h"
#include "framework/serial/xml/archive_xml.h"
#include "framework/services/files.h"
#include "icon_pictures.h"
#include "support/temporary_folder.h"
#include "support/window_test.h"
#include "widgets/graphics/icon_sources.h"

using namespace qwx;
using quor::ArchiveMode;
using quor::ArchiveXml;

namespace {

/// An ICO file of another program: 256 x 256 in orange, packed as PNG, and 16 x 16 in blue.
const char* const icoFile =
    "AAABAAIAAAAAAAEAIABnAAAAJgAAABAQAgABAAEAsAAAAI0AAACJUE5HDQoaCgAAAA1JSERSAAABAAAAAQABAwAAAGa8OiUAAAAD"
    "UExURf+IAOq4G3QAAAAfSURBVGje7cEBDQAAAMKg909tDjegAAAAAAAAAAC+DSEAAAF/GZynAAAAAElFTkSuQmCCKAAAABAAAAAg"
    "AAAAAQABAAAAAABAAAAAAAAAAAAAAAACAAAAAgAAAP8AAAD///8AAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAA"
    "AAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAA"
    "AAAAAAAAAAAAAAAAAAAAAAA=";

std::vector<char> icoBytes() {
    const wxMemoryBuffer bytes = wxBase64Decode(icoFile);
    const auto* begin = static_cast<const char*>(bytes.GetData());
    return {begin, begin + bytes.GetDataLen()};
}

// serializeElement works in both directions, chosen by the mode of the archive. The icon comes in
// by value, so the caller's object is not touched.
quor::String stored(Icon icon) {
    ArchiveXml archive(ArchiveMode::Store);
    archive.serializeElement("icon", icon);
    return archive.toString();
}

// The icon passed in is the state before loading. Tests give a filled one to see whether loading
// empties it or leaves it alone.
Icon loaded(const quor::String& xml, Icon icon = {}) {
    ArchiveXml archive(ArchiveMode::Load);
    archive.fromString(xml);
    archive.serializeElement("icon", icon);
    return icon;
}

class IconArchiveTest : public WindowTest {};

} // namespace

TEST_F(IconArchiveTest, EveryFormReturnsWithTheSamePixels) {
    // The folder has to live until the loop below has ended, because the "src" form stores a path
    // and reads the file again on loading.
    const TemporaryFolder folder;
    const quor::String path = (folder.path / "picture.png").string();
    // Alpha rises from 0 in the first column to 225 in the last, so a form that loses or flattens
    // transparency would show up in the comparison.
    const wxBitmap picture = drawn({16, 16}, [](int x, int y) { return wxColour(x * 9, y * 9, 99, 15 * x); });
    picture.SaveFile(path, wxBITMAP_TYPE_PNG);
    Icon file;
    ASSERT_TRUE(file.loadFile(path));
    const IconSourcePtr source = Icon(picture).source();

    // The form is a text that must occur in the XML. Kinds of source without a form of their own,
    // such as texts or inverted pictures, are stored as "data", that is as pixels.
    const struct {
        quor::String form;
        Icon icon;
    } cases[] = {
        {"autotheme", Icon(std::make_shared<IconSourceAutoTheme>(source))},
        {"colourized", Icon(picture).colourized(wxColour(1, 2, 3))},
        {"ico", Icon(std::make_shared<IconSourceIco>(icoBytes(), 32))},
        {"svg", svgIcon("m 4,6 4,4 4,-4 z", wxColour(200, 100, 50, 128))},
        {"src", file},
        {"data", Icon(picture)},
        {"data", Icon::fromFixedBitmap(picture)},
        {"data", Icon(std::make_shared<IconSourceText>("ab", wxSize(16, 16)))},
        {"data", Icon(std::make_shared<IconSourceIco>(std::vector{picture}))},
        {"data", Icon(std::make_shared<IconSourceInverted>(source))},
    };
    for (const auto& each : cases) {
        const quor::String xml = stored(each.icon);
        EXPECT_TRUE(xml.Contains(each.form)) << xml;
        const Icon back = loaded(xml);
        ASSERT_FALSE(back.isEmpty()) << xml;
        // Both sides are drawn at 100 percent and wrapped in the same class, since equals() also
        // tells classes apart and a source may return as another kind than it was stored.
        EXPECT_TRUE(IconSourceFixed(back.bitmapAtPercent(100))
                        .equals(IconSourceFixed(each.icon.bitmapAtPercent(100))))
            << xml;
        EXPECT_EQ(back.name(), each.icon.name());
        // Storing the loaded icon must give the same XML, so saving again and again changes
        // nothing.
        EXPECT_EQ(stored(back), xml);
    }
}

TEST_F(IconArchiveTest, IcoFilesOfOtherProgramsGiveTheRightFrame) {
    const IconSourceIco source(icoBytes());
    EXPECT_EQ(source.baseSize(), 16);
    // The largest frame has 256 pixels and the base size is 16: 256 * 100 / 16 = 1600.
    EXPECT_EQ(source.baseScale(), 1600);
    EXPECT_EQ(pixelAt(source.bitmap(100), 8, 8), *wxBLUE);
    // 200 percent needs 32 pixels. They come from the orange 256 pixel frame, reduced, and not
    // from the blue one, enlarged.
    EXPECT_EQ(pixelAt(source.bitmap(200), 8, 8), wxColour(255, 136, 0));
    EXPECT_EQ(source.bitmap(200).GetSize(), wxSize(32, 32));

    auto withoutFirst = icoBytes();
    // The file header takes 6 bytes, and the byte count stands 8 bytes into the first directory
    // entry. A frame of length 0 is skipped, which leaves the 16 pixel frame and a scale of 100.
    std::fill_n(withoutFirst.begin() + 14, 4, 0); // the number of bytes of the first frame
    EXPECT_EQ(IconSourceIco(withoutFirst).baseScale(), 100);

    auto cut = icoBytes();
    cut.resize(cut.size() / 2);
    EXPECT_THROW(IconSourceIco{cut}, quor::Exception);
    EXPECT_THROW(IconSourceIco{std::vector<char>(100)}, quor::Exception);
    EXPECT_THROW(IconSourceIco{std::vector<char>()}, quor::Exception);
}

TEST_F(IconArchiveTest, MissingPartsLeaveTheIconEmptyOrAsItWas) {
    const Icon before(filled({4, 4}, *wxBLUE));
    // An element that names no picture leaves the icon as it was. The forms below do name one but
    // give nothing usable, and these empty the icon.
    EXPECT_FALSE(loaded("<icon/>", before).isEmpty());
    for (const char* xml :
         {"<icon><data/></icon>", "<icon><ico/></icon>", "<icon src=''/>", "<icon src='/no/such/file'/>",
          "<icon><autotheme/></icon>", "<icon><colourized colour='#FF0000'><source/></colourized></icon>"}) {
        EXPECT_TRUE(loaded(xml, before).isEmpty()) << xml;
    }
    const LogLines log;
    EXPECT_TRUE(loaded("<icon name='dark-gone_png'/>", before).isEmpty());
    ASSERT_EQ(log.lines.size(), 2u);
    // The stored name was "dark-gone_png": the theme prefix is dropped and "_png" becomes ".png"
    // before the lookup.
    EXPECT_NE(log.lines[0].find("FindPng: Resource not found: gone.png"), std::string::npos);
    EXPECT_NE(log.lines[1].find("Icon::serialize cannot find resource gone.png"), std::string::npos);
}

TEST_F(IconArchiveTest, AFileThatAsksForTooManyPixelsIsNoIcon) {
    const TemporaryFolder folder;
    // 14 bytes of file header and 40 of picture header, with no pixels behind them.
    std::string bitmap(54, '\0');
    bitmap.replace(0, 2, "BM");
    bitmap[10] = 54;                 // the offset of the pixels
    bitmap[14] = 40;                 // the header's size
    // Width and height are little-endian from bytes 18 and 22, so these are their second bytes:
    // 0x50 * 256 = 20480. At 3 bytes a pixel that would be about 1.26 GB.
    bitmap[19] = bitmap[23] = 0x50;  // 20480 pixels on each side
    bitmap[26] = 1, bitmap[28] = 24; // planes and bits
    const quor::String path = (folder.path / "huge.bmp").string();
    quor::writeFileBytes(path, bitmap);
    EXPECT_FALSE(Icon().loadFile(path));
}
