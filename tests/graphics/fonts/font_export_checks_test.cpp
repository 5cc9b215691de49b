/*
 * Tests two checks made before an export. FontCharsetScan follows gauges to the text channels they
 * show, turns texts drawn by bitmap fonts into bytes of the setup's code page, and warns where
 * that cannot suit everyone; FontUsageCheck marks the embedded fonts in use and refuses references
 * to missing ones. The fixture builds channels, gauges and pages in a store, and convert() runs
 * the whole scan and gathers the warnings.
 */
#include <gmock/gmock.h>

#include "framework/base/exception.h"
#include "graphics/fonts/font_charset_scan.h"
#include "graphics/fonts/font_setup.h"
#include "graphics/fonts/font_usage_check.h"
#include "setup/store/session.h"

namespace {

class FontExportChecks : public testing::Test {
  protected:
    FontExportChecks() { vector.embedded = true; }

    // Creates a channel whose text lies one step away, in a group of the sensor it refers to.
    // textOf() walks the same way back.
    SetupItemAdaptor addTextChannel(const char* name, const char* text) {
        SetupItemAdaptor sensor = addWithFont(contents, TID_BIT_STRING, name, {});
        sensor.appendItem(TID_GROUP).setString(VID_VARSTR, text);
        SetupItemAdaptor channel = addWithFont(contents, TID_OUTPUT, name, {});
        channel.createReference(RID_SENSOR, VID_NAME, sensor);
        return channel;
    }
    static std::string bytesOf(const SetupItemAdaptor& item, uint16_t vid = VID_VARSTR) {
        const Velmora5::StoredBytes bytes = item.getBytes(vid);
        return {bytes.begin(), bytes.end()};
    }
    static std::string textOf(const SetupItemAdaptor& channel) {
        return *channel.getReference(RID_SENSOR).getGroupItem(0).findRawString(VID_VARSTR);
    }
    // Adds a gauge that shows the channel, on page 3 unless another is given; an empty adaptor
    // also means page 3.
    SetupItemAdaptor show(const SetupItemAdaptor& channel, const GaugeFont& font,
                          SetupItemAdaptor onPage = {}) {
        SetupItemAdaptor gauge = addWithFont(onPage ? onPage : page, TID_GAUGE, "Gauge", font);
        gauge.createReference(RID_CHANNEL, VID_NAME, channel);
        return gauge;
    }
    // The code page is built from the store as it is now, so all texts must have been added.
    // Scanning has to precede converting, because conflicts show only once the users of a channel
    // are known. Warnings add up over several calls.
    void convert() {
        FontCharsetScan scan(contents.storeItem(), buildSetupCodePage(store.root()),
                             [&](const quor::String& warning) { warnings.push_back(warning.toUtf8()); });
        scan.scanGauges();
        scan.reportConflictsAndConvert();
    }

    Velmora5::Session store;
    SetupItemAdaptor contents = Velmora5::appendItem(store.root(), EQUIP_JW24);
    SetupItemAdaptor page = addPage(contents, 3);
    const GaugeFont bitmap{"Arial", 18};
    GaugeFont vector{"Räce", 18};
    std::vector<std::string> warnings;
};

// "Mode" conflicts: vector gauges need its Cyrillic text as it is, and the nested bitmap entry
// needs bytes. "Gear" has both kinds of users, but its ASCII text is the same for both. "Map" has
// vector users only, and the bitmap gauge for "Pit" is on page 0, which does not count.
TEST_F(FontExportChecks, OnlyChannelsWithForeignTextInBothKindsConflict) {
    const SetupItemAdaptor both = addTextChannel("Mode", "Жук"), ascii = addTextChannel("Gear", "N"),
                           smooth = addTextChannel("Map", "Жук"), hidden = addTextChannel("Pit", "Жук");
    for (const SetupItemAdaptor& channel : {both, ascii, smooth, hidden}) show(channel, vector);
    show(ascii, bitmap);
    show(hidden, bitmap, addPage(contents, 0));
    addWithFont(show(both, {}), TID_GROUP, "message", bitmap);
    convert();
    EXPECT_THAT(warnings,
                testing::ElementsAre(
                    "Charset Conflict: Channel 'Mode' is used by some gauges that use bitmap fonts and some "
                    "that use vector fonts.\n\nThis may result in incorrect characters being displayed."));
    // Despite the conflict the text is converted to one byte for each letter. The first and the
    // last are compared.
    EXPECT_EQ("\x80\x81", textOf(both).substr(0, 1) + textOf(both).substr(2));
    EXPECT_EQ("Жук", textOf(smooth));
    EXPECT_EQ("Жук", textOf(hidden));
}

TEST_F(FontExportChecks, LettersWithoutAByteAreToldIfBitmapFontsDrawThem) {
    std::vector<SetupItemAdaptor> texts;
    // Three texts of 48 letters make 144 different ones, from U+0400 to U+048F, more than the 128
    // upper bytes can hold.
    for (const wchar_t first : {0x400, 0x430, 0x460}) {
        std::wstring letters;
        for (wchar_t letter = first; letter < first + 48; ++letter) letters += letter;
        texts.push_back(
            addTextChannel(std::to_string(first).c_str(), quor::String(letters).toUtf8().c_str()));
    }
    const auto showAll = [&](const GaugeFont& font) {
        for (const SetupItemAdaptor& text : texts) show(text, font);
        convert();
    };
    // Vector fonts draw the letters without the code page, so nothing is lost and nothing is told.
    showAll(vector);
    EXPECT_THAT(warnings, testing::IsEmpty());
    showAll(bitmap);
    // U+047F is the 128th letter. That it heads the list means 127 fitted and one upper byte went
    // to another character.
    EXPECT_THAT(warnings, testing::Contains(testing::HasSubstr("blanks: \u047F\u0480")));
}

TEST_F(FontExportChecks, EachTextIsConvertedOnceAndReferencesStay) {
    SetupItemAdaptor first = addTextChannel("Aé", "Ж"), second = addTextChannel("B", "Ж");
    // The two channels refer to each other, so the scan has to notice where it has been or it
    // would never end.
    first.createReference(RID_INPUT, VID_NAME, second);
    second.createReference(RID_INPUT, VID_NAME, first);
    SetupItemAdaptor graphic = contents.appendItem(TID_OUTPUT);
    graphic.setString(VID_FILE_NAME, "é.png");

    SetupItemAdaptor gauge = show(first, bitmap);
    gauge.setString(VID_NAME, "é");
    gauge.setString(VID_VARSTR, "éЖ");
    // References are resolved by name. Had the file name or the names of items been converted,
    // this one would no longer find its target.
    gauge.createReference(100, VID_FILE_NAME, graphic);
    SetupItemAdaptor entry = addWithFont(gauge, TID_GROUP, "bitmap", bitmap);
    entry.setString(VID_VARSTR, "Ж");
    SetupItemAdaptor smooth = addWithFont(gauge, TID_GROUP, "vector", vector);
    smooth.setString(VID_VARSTR, "Ж");
    convert();

    // é keeps its Latin-1 byte E9 and Ж takes the free byte 80. Converting a second time would
    // read these bytes as text and spoil them.
    EXPECT_EQ(std::string("\xE9\x80\0", 3), bytesOf(gauge));
    EXPECT_EQ(std::string("\x80\0", 2), bytesOf(entry));
    EXPECT_EQ("\x80", textOf(second)) << "shown through another channel";
    // The font of the entry itself decides, not that of the gauge around it.
    EXPECT_EQ("Ж", smooth.findRawString(VID_VARSTR));
    EXPECT_EQ("é", gauge.findRawString(VID_NAME));
    EXPECT_EQ("é.png", gauge.findReferenceItem(100).findRawString(VID_FILE_NAME));
}

// The embedded font is used by a nested entry, which must be enough to mark it. The other item
// starts out marked and has to lose its mark, although a gauge names the same family: that gauge's
// font is not an embedded one.
TEST_F(FontExportChecks, EmbeddedFontsAreMarkedOrMissed) {
    const SetupItemAdaptor files = addPage(contents, PAGE_FONTS);
    const SetupItemAdaptor used = addWithFont(files, TID_GAUGE, "", {"Räce", 1});
    SetupItemAdaptor unused = addWithFont(files, TID_GAUGE, "", bitmap);
    unused.insertValueT<uint8_t>(VID_ITEM_IN_USE, 1);
    const SetupItemAdaptor gauge = addWithFont(page, TID_GAUGE, "Alarm", bitmap);
    addWithFont(gauge, TID_GROUP, "entry", vector);
    FontUsageCheck check(contents.storeItem());
    check.run();
    EXPECT_TRUE(used.getBool(VID_ITEM_IN_USE, false));
    EXPECT_FALSE(unused.hasValue(VID_ITEM_IN_USE));

    // Font names are matched by case, so "räce" finds nothing. The message names the enclosing
    // gauge and the screen, by its number 3 until the page has a name, which the first round sets
    // for the second.
    vector.name = "räce";
    addWithFont(gauge, TID_GROUP, "entry", vector);
    for (const std::string screen : {"3", "Race"}) {
        EXPECT_THAT([&] { check.run(); },
                    testing::ThrowsMessage<quor::Exception>(testing::StrEq(
                        "Invalid embedded font reference 'räce' on gauge 'Alarm' on Screen: " + screen)));
        page.setString(VID_NAME, "Race");
    }
}

} // namespace
