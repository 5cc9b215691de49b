/*
 * Writes store items as XML and reads them back. Types and values appear under their names, or as
 * an underscore and the number if they have none. Most tests compare a copy in a second session
 * with the original, byte by byte where it matters; the others fix the exact text, the messages
 * for wrong input and the forms that are accepted besides the one written.
 */
#include "setup/store/item_xml.h"

#include <cmath>
#include <limits>

#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "framework/serial/streams/memory_streams.h"
#include "framework/serial/xml/dom.h"
#include "setup/store/ids.h"
#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"

using Velmora5::readItemXml;
using Velmora5::storeItemToXml;

namespace {

// Returns "nothing" if the text is accepted, so that a missing failure shows up as a difference
// between messages.
std::string messageOf(const std::string& xml) {
    Velmora5::Session session;
    try {
        readItemXml(session.root(), xml);
    } catch (const quor::Exception& exception) {
        return exception.message().toUtf8();
    }
    return "nothing";
}

/// Writes an item as XML, reads it into another store, and returns the copy.
SetupItemAdaptor copied(const SetupItemAdaptor& item, Velmora5::Session& target) {
    readItemXml(target.root(), storeItemToXml(item.storeItem()));
    // Takes the first item of the type, so the target must not contain an older one.
    return Velmora5::getItemAt(target.root(), item.getTid(), 0);
}

std::string bytesOf(const SetupItemAdaptor& item, uint16_t vid) {
    const Velmora5::StoredBytes bytes = item.getBytes(vid);
    // Built from the iterators, because values may contain zero bytes.
    return std::string(bytes.begin(), bytes.end());
}

} // namespace

TEST(ItemXml, ItemsAndTheirValuesHaveNames) {
    Velmora5::Session session;
    SetupItemAdaptor output = Velmora5::appendItem(session.root(), TID_OUTPUT);
    // The line break must be written as &#xA;, since an XML parser turns a plain one in an
    // attribute into a space. The apostrophe can stay, as the attribute is in double quotes.
    output.setString(VID_NAME, "Öl <\"&\n'");
    output.insertValueT<double>(VID_MAX, 0.1);
    output.insertValueT<uint16_t>(8999, 5);
    // The length is given because the data starts with a zero byte. The bytes 00 FF 01 are AP8B in
    // Base64.
    output.insertData(std::string_view("\0\xFF\1", 3));
    output.appendItem(TID_REFERENCE).insertValueT<uint16_t>(VID_RID, RID_SENSOR);
    output.appendItem(65000);
    EXPECT_EQ(storeItemToXml(session.root()), R"(<?xml version="1.0" encoding="UTF-8" standalone="yes" ?>
<velmora>
  <OUTPUT NAME="&#xD6;l &lt;&quot;&amp;&#xA;'" MAX="0.1" _8999="5" DATA_SIZE="3">
    <v:data><![CDATA[AP8B]]></v:data>
    <REFERENCE RID="65"/>
    <_65000/>
  </OUTPUT>
</velmora>
)");
}

TEST(ItemXml, EveryKindOfValueComesBackExactly) {
    Velmora5::Session session, other;
    SetupItemAdaptor item = Velmora5::appendItem(session.root(), TID_OUTPUT);
    item.insertValueT<uint8_t>(1113, 1); // a flag
    item.insertValueT<uint8_t>(VID_AUTO, 255);
    item.insertValueT<uint16_t>(VID_IDNUM, 65535);
    item.insertValueT<uint32_t>(VID_LONG_BITMASK, 0xFFFFFFFF);
    item.insertValueT<uint64_t>(VID_BITMASK_64, std::numeric_limits<uint64_t>::max());
    item.setInteger(VID_RECADDR, 0xABCDEF);
    item.insertValueT<double>(VID_CREATE_DATE, 45123.456789012345);
    item.insertValueT<double>(VID_SELF_TEST_DELAY, 2.5);
    // Limits of a double: 5e-324 is the smallest number above 0, and -0.0 equals 0.0 in a
    // comparison, so only the bytes show whether its sign was kept.
    const double numbers[] = {1234567.5, 5e-324, -0.0, std::numeric_limits<double>::max(),
                              -std::numeric_limits<double>::infinity()};
    for (uint16_t at = 0; at < std::size(numbers); ++at)
        item.insertValueT<double>(VID_DOUBLE2 + at, numbers[at]);
    item.setUtf8(VID_VERSION, "1.02");
    item.setString(VID_NAME, "");
    item.setString(VID_COMMENT, "  Öl 日本 😀\t\r\n]]> ");
    item.setString(VID_FIN_FILE, "old.fin"); // typed as an integer, but a text
    // The literal is in two parts because "\xB0C" would be read as a single escape.
    item.setRawString(VID_UNITS,
                      "\xB0"
                      "C");                                               // Windows-1252
    item.setBytes(VID_RAW_MD5, std::string_view("0123456789abcdef"));     // looks like a text
    item.setBytes(VID_SHA_DIGEST, std::string_view("\0\1\2\xFF\3\0", 6)); // doesn't look like a text
    item.setString(VID_VARSTR, "bell\a");                                 // no character of XML
    item.setValue(1300, {});                                              // a value of an unknown kind
    item.insertData({});

    const SetupItemAdaptor copy = copied(item, other);
    // Equal counts show that the copy has no value too many; the loop shows that it lacks none.
    EXPECT_EQ(copy.getValueList().size(), item.getValueList().size());
    for (const uint16_t vid : item.getValueList()) {
        // The text comes back in another encoding, so its bytes differ; its characters are
        // compared below.
        if (vid == VID_UNITS) continue;
        EXPECT_TRUE(copy.hasValue(vid)) << vid;
        EXPECT_EQ(bytesOf(copy, vid), bytesOf(item, vid)) << vid;
    }
    EXPECT_EQ(copy.getString(VID_UNITS), "°C");

    item.insertValueT<double>(VID_MAX, std::numeric_limits<double>::quiet_NaN());
    // Removes the first copy, which copied() would otherwise return again.
    other.reset();
    // NaN isn't equal to itself, hence isnan. The default 0 makes a missing value fail.
    EXPECT_TRUE(std::isnan(copied(item, other).getValueOr<double>(VID_MAX, 0)));
}

TEST(ItemXml, ARootGoesIntoTheTargetItself) {
    Velmora5::Session session, other;
    SetupItemAdaptor root = session.root();
    root.setString(VID_NAME, "setup");
    for (const char* name : {"a", "b"}) root.appendItem(TID_OUTPUT).setString(VID_NAME, name);
    quor::StdStringStream stream(storeItemToXml(session.root()));
    // The target is a group in another store, not a root. The name and the two outputs of the
    // written root must land in the group itself, without an item in between.
    const Velmora5::ItemHandle target = Velmora5::appendItem(other.root(), TID_GROUP);
    Velmora5::importXml(target, stream);
    EXPECT_TRUE(VM5_areValuesEqual(target, session.root()));
    EXPECT_TRUE(Velmora5::areSubtreesEqual(target, session.root()));
}

TEST(ItemXml, ValuesMayBeElements) {
    Velmora5::Session session;
    // Values may be elements with the prefix "v:". Their text is converted to the type of the
    // value, markup inside is kept as text, and an XML comment makes no item.
    readItemXml(session.root(),
                "<OUTPUT><v:NAME>a &lt; b</v:NAME><v:IDNUM>7</v:IDNUM>"
                "<v:COMMENT><b>bold</b></v:COMMENT><!-- no item --></OUTPUT>");
    const SetupItemAdaptor output = Velmora5::getItemAt(session.root(), TID_OUTPUT, 0);
    EXPECT_EQ(output.getString(VID_NAME), "a < b");
    EXPECT_EQ(output.getValueTP<uint16_t>(VID_IDNUM), 7);
    EXPECT_EQ(output.getString(VID_COMMENT), "<b>bold</b>");
}

TEST(ItemXml, TellsWhatIsWrong) {
    const std::pair<const char*, const char*> cases[] = {
        {"<OUTPUT", "Parse failed at line: 1, column: 7"},
        {"<OUTPUT Name='a'/>", "Unrecognised value ID: Name"},
        {"<OUTPUT _12='a'/>", "Unrecognised value ID: _12"},
        {"<Output/>", "Unrecognised type ID: Output"},
        {"<_1002/>", "Failed to insert item."},
        {"<OUTPUT IDNUM='x'/>", "Type conversion error"},
        {"<OUTPUT DATA='AAAA'/>", "Type conversion error"},
        {"<OUTPUT><v:data>AAAA</v:data></OUTPUT>", "Invalid data node (not CDATA)"},
        {"<OUTPUT><v:data><![CDATA[?]]></v:data></OUTPUT>", "bad Base64 sequence"},
    };
    // Names of types and values depend on case, and an underscore with a number isn't accepted for
    // every number. Data must be Base64 in a CDATA section: "AAAA" would be valid Base64 but is
    // refused as an attribute and as plain text.
    for (const auto& [xml, message] : cases) EXPECT_EQ(messageOf(xml), message) << xml;
}

TEST(ItemXml, ATextThatIsTooLongAsUtf8StaysWhole) {
    Velmora5::Session session, target;
    SetupItemAdaptor output = Velmora5::appendItem(session.root(), TID_OUTPUT);
    // 200 bytes in Windows-1252, but 400 in UTF-8, where each "ä" takes two. The copy must still
    // have all 200 characters.
    output.setRawString(VID_NAME, std::string(200, '\xE4'));
    EXPECT_EQ(copied(output, target).getString(VID_NAME).length(), 200u);
}
