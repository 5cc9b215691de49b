/*
 * Checks that a GaugeFont comes back unchanged from setup items and from XML documents, that both
 * leave out default values, how fonts are ordered and compared, and which texts describe them. The
 * tests share fontWithEverything, whose many set fields make a value lost on the way show up as
 * inequality. XML goes through documentOf and loadedInto, which store a font and load it over
 * another one.
 */
#include "graphics/fonts/gauge_font.h"

#include <gmock/gmock.h>

#include "framework/serial/xml/archive_xml_doc.h"
#include "setup/store/ids.h"
#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"
#include "widgets/properties/choice_policies.h"

namespace {

GaugeFont fontWithEverything() {
    GaugeFont font("Race-12ab34", 40);
    font.style = GaugeFont::Bold | GaugeFont::Underline;
    font.offsetX = -3;
    font.offsetY = 4;
    font.cropX = 20;
    font.cropY = 30;
    font.grayThreshold = 200;
    font.useLegacyFontMapping = false;
    font.useClearType = true;
    font.embedded = true;
    font.enableAA = quor::YesNoDefault::No;
    font.displayName = "Räce Bold";
    font.refIndex = 2;
    font.faceIndex = 0x20001;
    return font;
}

TEST(GaugeFonts, ItemsKeepOnlyWhatIsNotTheDefault) {
    const Velmora5::Session store;
    SetupItemAdaptor item = Velmora5::appendItem(store.root(), TID_GAUGE);
    EXPECT_EQ(GaugeFont({}, 14), GaugeFont(item));

    fontWithEverything().writeToItem(item);
    EXPECT_EQ(fontWithEverything(), GaugeFont(item));
    // Two constructor arguments and the thirteen fields set above make fifteen values, so a newly
    // stored field belongs in fontWithEverything and in this count.
    EXPECT_EQ(15u, item.getValueList().size());

    // The item still holds the fifteen values here, so writing a plain font has to remove those
    // that are back at their defaults.
    GaugeFont("Arial", 18).writeToItem(item);
    EXPECT_EQ(GaugeFont("Arial", 18), GaugeFont(item));
    EXPECT_THAT(item.getValueList(), testing::UnorderedElementsAre(VID_FONT, VID_FONT_POINT_SIZE));
}

TEST(GaugeFonts, OrderIgnoresClearTypeButEqualityDoesNot) {
    const auto arial = [](auto change) {
        GaugeFont font("Arial", 12);
        change(font);
        return font;
    };
    // No font may be equal to or above its successor. The name decides before the size and is
    // case-sensitive, since "arial" at 2 comes after "Arial" at 0x8000; the offset decides before
    // enableAA.
    const GaugeFont ascending[] = {arial([](GaugeFont& font) { font.offsetX = -1; }),
                                   arial([](GaugeFont& font) { font.enableAA = quor::YesNoDefault::Yes; }),
                                   GaugeFont("Arial", 12),
                                   arial([](GaugeFont& font) { font.style = 1; }),
                                   GaugeFont("Arial", 0x8000),
                                   GaugeFont("arial", 2)};
    EXPECT_EQ(std::end(ascending), std::ranges::adjacent_find(ascending, std::greater_equal()));

    const GaugeFont clear = arial([](GaugeFont& font) { font.useClearType = true; });
    EXPECT_TRUE(clear.isEquivalent({"Arial", 12}));
    EXPECT_NE(clear, GaugeFont("Arial", 12));
}

TEST(GaugeFonts, Texts) {
    GaugeFont font = fontWithEverything();
    font.set(GaugeFont::Italic, true);
    // The texts differ in what they use: menuText leaves out the underline, and toString takes the
    // name instead of displayName.
    EXPECT_EQ("Räce Bold, 40pt Bold Italic Underline (Cropped) (Vector)", font.description().toUtf8());
    EXPECT_EQ("Räce Bold Bold Italic, 40pt", font.menuText().toUtf8());
    EXPECT_EQ("Race-12ab34,40", font.toString().toUtf8());
    EXPECT_EQ("Arial, 12pt", GaugeFont("Arial", 12).description().toUtf8());
}

std::string documentOf(GaugeFont font) {
    quor::ArchiveXmlDoc archive(quor::ArchiveMode::Store);
    archive.serializeElement("font", font);
    return archive.toStdString();
}

GaugeFont loadedInto(GaugeFont font, const std::string& document) {
    quor::ArchiveXmlDoc archive(quor::ArchiveMode::Load);
    archive.parseBytes(document);
    archive.serializeElement("font", font);
    return font;
}

TEST(GaugeFonts, DocumentsLeaveOutDefaults) {
    EXPECT_EQ(fontWithEverything(), loadedInto({}, documentOf(fontWithEverything())));

    const std::string plain = documentOf({"Race-12ab34", 40});
    EXPECT_THAT(plain,
                testing::ContainsRegex("<font>\\s*<name>Race-12ab34</name>\\s*<size>40</size>\\s*</font>"));
    // Values missing from the document keep what the font had before loading, except enableAA,
    // which goes back to Default.
    GaugeFont kept = fontWithEverything();
    kept.enableAA = quor::YesNoDefault::Default;
    EXPECT_EQ(kept, loadedInto(fontWithEverything(), plain));
}

} // namespace
