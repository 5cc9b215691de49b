/*
 * Stores values and loads them back through binary, XML and file archives, comparing exact bytes
 * or text on the way. The small templates at the top do the round trips: binary and fromBinary use
 * a stream in memory, throughText and fromText use an element named "value". Storing and loading
 * run through the same serialize calls, so a type describes itself once and the mode decides the
 * direction. The later tests cover containers, and files whose content changes when the archive is
 * destroyed.
 */
#include "framework/serial/archive/archive.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>
#include <fstream>
#include <limits>
#include <map>
#include <memory>
#include <tuple>

#include "framework/base/numbers.h"
#include "framework/serial/archive/archive_containers.h"
#include "framework/serial/archive/archive_errors.h"
#include "framework/serial/streams/memory_streams.h"
#include "framework/serial/xml/archive_xml_doc.h"

namespace fs = std::filesystem;
using namespace quor;
using namespace std::string_literals;
using testing::ElementsAre;
using testing::EndsWith;

// Square is 300 so that its value needs two bytes, which makes the byte order visible in binary
// archives.
enum class Shape { None, Round, Square = 300 };

// An explicit specialization has to be declared before its first use, or the general template
// would be instantiated instead.
template <>
const EnumTraits<Shape>& EnumTraits<Shape>::instance();
template <>
const EnumTraits<Shape>& EnumTraits<Shape>::instance() {
    // The first argument is the value for names that are not in the list: "oval" is read as None.
    static const EnumTraits traits(
        Shape::None, {{Shape::None, "None"}, {Shape::Round, "Round"}, {Shape::Square, "Square"}});
    return traits;
}

namespace {

struct Point {
    int x = 0;
    int y = 0;

    // One function serves both directions; when loading, an absent attribute leaves its member as
    // it was.
    void serialize(Archive& archive) {
        archive.serializeAttribute("x", x);
        archive.serializeAttribute("y", y);
    }
    bool operator==(const Point&) const = default;
};

// The archive is a temporary, so it is already destroyed when the bytes are taken from the stream.
template <class Value>
std::string binary(Value value) {
    StdStringStream stream;
    Archive(stream, ArchiveMode::Store).serialize(value);
    return stream.take();
}

template <class Value>
Value fromBinary(const std::string& bytes) {
    StdStringStream stream(bytes);
    Value value{};
    Archive(stream, ArchiveMode::Load).serialize(value);
    return value;
}

// The reader type decides how strictly numbers are taken: ArchiveXml is lenient, ArchiveXmlDoc is
// strict.
template <class Reader = ArchiveXml>
std::unique_ptr<Reader> loading(const std::string& document) {
    auto archive = std::make_unique<Reader>(ArchiveMode::Load);
    archive->parseBytes(document);
    return archive;
}

/// Stores a value as one type, and loads it as another.
template <class Loaded, class Stored>
Loaded throughText(Stored value) {
    ArchiveXml archive(ArchiveMode::Store);
    archive.serializeElement("value", value);
    Loaded loaded{};
    EXPECT_TRUE(loading(archive.toStdString())->serializeElement("value", loaded));
    return loaded;
}

template <class Value>
std::string text(Value value) {
    return throughText<std::string>(value);
}

// The value passed in is what the target holds before loading, so a test can tell "left alone"
// from "set to zero". The text goes into the document unescaped and must therefore be valid XML
// content.
template <class Value, class Reader = ArchiveXml>
Value fromText(const std::string& text, Value value = {}) {
    loading<Reader>("<value>" + text + "</value>")->serializeElement("value", value);
    return value;
}

// Gives the message of the exception, or an empty string if the text was accepted.
template <class Value>
std::string refusal(const std::string& text) {
    try {
        fromText<Value>(text);
    } catch (const Exception& error) {
        return error.what();
    }
    return {};
}

} // namespace

TEST(Archive, BinaryValuesAreTheirLittleEndianBytes) {
    EXPECT_EQ(binary(true), "\1");
    EXPECT_EQ(binary(258), "\2\1\0\0"s);
    EXPECT_EQ(binary(std::int64_t(-2)), "\xFE\xFF\xFF\xFF\xFF\xFF\xFF\xFF");
    EXPECT_EQ(binary(1.0), "\0\0\0\0\0\0\xF0\x3F"s);
    // A long double is stored as a double, so its extra precision is lost; the check of -0.1L
    // further down expects the rounded value.
    EXPECT_EQ(binary(1.0L), binary(1.0));
    EXPECT_EQ(binary(Shape::Square), "\x2C\1\0\0"s);
    // A String is a four-byte count of characters, a byte that tells whether they are wide, and
    // then the characters. "abc" takes one byte each, while "°C" is marked 1 and takes two bytes
    // each, with a count of 2.
    EXPECT_EQ(binary(String("abc")), "\3\0\0\0\0abc"s);
    EXPECT_EQ(binary(String()), "\0\0\0\0\0"s);
    EXPECT_EQ(binary(String("°C")), "\2\0\0\0\1\xB0\0C\0"s);
    EXPECT_EQ(binary(std::vector<std::uint16_t>{5, 6}), "\2\0\0\0\5\0\6\0"s);

    // Narrow characters are read as Windows-1252, where the byte 80 is the euro sign; in Latin-1
    // it would be a control character.
    EXPECT_EQ(fromBinary<String>("\3\0\0\0\0a\xE9\x80"s), "aé€");
    EXPECT_EQ(fromBinary<std::string>(binary("Ziel 🏁"s)), "Ziel 🏁");
    EXPECT_EQ(fromBinary<std::wstring>(binary(L"Ziel 🏁"s)), L"Ziel 🏁");
    EXPECT_EQ(fromBinary<Shape>(binary(Shape::Square)), Shape::Square);
    EXPECT_EQ(fromBinary<long double>(binary(-0.1L)), (long double)(-0.1));
    EXPECT_TRUE(fromBinary<bool>("\2"));
}

TEST(Archive, ABinaryArchiveThatEndsEarlyOrCannotGrowSaysSo) {
    EXPECT_THROW(fromBinary<int>("abc"), ArchiveReadFailException);
    // The count promises over four billion characters but two bytes follow. This has to end as a
    // failed read, not as a failed allocation; the vector below makes the same claim.
    EXPECT_THROW(fromBinary<String>("\xFF\xFF\xFF\xFF\1ab"), ArchiveReadFailException);
    EXPECT_THROW(fromBinary<std::vector<std::string>>("\xFF\xFF\xFF\xFF"), ArchiveReadFailException);
    // An int needs four bytes and the memory holds two, so storing has to fail.
    char memory[2];
    MemRefStream small(memory, 2);
    int value = 1;
    EXPECT_THROW(Archive(small, ArchiveMode::Store).serialize(value), ArchiveWriteFailException);
}

TEST(Archive, EncodedTextsFollowTheCodePage) {
    // The length counts bytes and includes the terminator: "°C" takes 3 in Latin-1, 4 in UTF-8 and
    // 6 in UTF-16, whose terminator is two bytes wide. The literals are broken before the C
    // because it is a hexadecimal digit and would otherwise join the escape.
    const struct {
        unsigned codePage;
        std::string bytes;
    } cases[] = {{codepage::latin1,
                  "\3\0\0\0\xB0"
                  "C\0"s},
                 {codepage::utf8,
                  "\4\0\0\0\xC2\xB0"
                  "C\0"s},
                 {codepage::utf16, "\6\0\0\0\xB0\0C\0\0\0"s}};
    for (const auto& [codePage, bytes] : cases) {
        StdStringStream stream;
        Archive store(stream, ArchiveMode::Store, Archive::TextForm::encoded);
        store.setCodePage(codePage);
        store.writeString("°C");
        EXPECT_EQ(stream.data(), bytes);
        stream.seek(0);
        Archive load(stream, ArchiveMode::Load, Archive::TextForm::encoded);
        load.setCodePage(codePage);
        EXPECT_EQ(load.readUtf8(), "°C");
    }
    // The length reads as 0x08000001, one byte above 128 MiB. It is refused right after the four
    // length bytes, which is why the position stays at 4.
    StdStringStream tooLong("\1\0\0\x08"s);
    Archive archive(tooLong, ArchiveMode::Load, Archive::TextForm::encoded);
    EXPECT_THROW(archive.readString(), ArchiveException);
    EXPECT_EQ(tooLong.tell(), 4);
}

TEST(Archive, NumbersInTextsReadBackExactly) {
    // A uint8_t is written as a number and a char as a character, although both are one byte: 65
    // gives "65", 'A' gives "A".
    EXPECT_EQ(text(std::uint8_t(65)), "65");
    EXPECT_EQ(text(std::int16_t(-5)), "-5");
    EXPECT_EQ(text(4'000'000'000u), "4000000000");
    EXPECT_EQ(text(true), "1");
    EXPECT_EQ(text('A'), "A");
    EXPECT_EQ(text(0.1), "0.1");
    EXPECT_EQ(text(2.0), "2");
    EXPECT_EQ(text(Shape::Square), "Square");
    // These are the edges of the format: values with many digits, the smallest subnormal, the
    // largest double and an infinity.
    for (const double value : {1234567.891, 1e-300, 1e20, -0.0, 5e-324, std::numeric_limits<double>::max(),
                               -std::numeric_limits<double>::infinity()})
        EXPECT_EQ(throughText<double>(value), value) << text(value);
    // A NaN is unequal even to itself, so it cannot go through the comparison above.
    EXPECT_TRUE(std::isnan(throughText<double>(std::nan(""))));
    EXPECT_EQ(throughText<float>(0.1f), 0.1f);
    EXPECT_EQ(throughText<std::int64_t>(std::numeric_limits<std::int64_t>::min()),
              std::numeric_limits<std::int64_t>::min());
    // This includes codes that XML cannot hold as characters, such as 0; they have to survive the
    // text form as well.
    for (int code = 0; code < 256; ++code) EXPECT_EQ(throughText<char>(char(code)), char(code)) << code;
}

TEST(Archive, NumbersAreReadInEveryBase) {
    const struct {
        const char* text;
        int value;
    } cases[] = {{"", 0},     {"0x1F", 31},  {"$1F", 31},   {"1Fh", 31},
                 {"b101", 5}, {"0b101 ", 5}, {"12abc", 12}, {"-12", -12}};
    // The target starts at 7, so the empty text is seen to set 0. "12abc" is read up to its first
    // character that is no digit.
    for (const auto& [text, value] : cases) EXPECT_EQ(fromText<int>(text, 7), value) << text;
    // Types narrower than int keep the low bits: 300 - 256 is 44, and 0x1FFFF cut to sixteen bits
    // is 0xFFFF, or -1. A number too large for int itself is refused, as 3000000000 shows.
    EXPECT_EQ(fromText<std::uint8_t>("300"), 44);
    EXPECT_EQ(fromText<std::int16_t>("0x1FFFF"), -1);
    EXPECT_EQ(refusal<int>("abc"), "Unknown base (0) for conversion of \"abc\"");
    EXPECT_EQ(refusal<double>("xyz"), "Converting: \"xyz\" to type: double");
    EXPECT_THROW(fromText<int>("3000000000"), BadStringConversion);
    // Names of enum values match without regard to case. An unknown name replaces the earlier
    // Square by the default None.
    EXPECT_EQ(fromText<Shape>("round"), Shape::Round);
    EXPECT_EQ(fromText<Shape>("oval", Shape::Square), Shape::None);
}

TEST(Archive, NumbersOfPeopleAreReadToTheirEndOrRefused) {
    for (const char* const text : {"abc", "221 F", "1/2", "48pt", "110,5", "1,250", "9e9999"}) {
        // The extra parentheses keep the comma between the template arguments from splitting the
        // macro's arguments.
        EXPECT_THROW((fromText<int, ArchiveXmlDoc>(text, 7)), BadStringConversion) << text;
        EXPECT_THROW((fromText<double, ArchiveXmlDoc>(text, 7)), BadStringConversion) << text;
    }
    // Empty text leaves the 7 in place here, where the lenient reader sets 0.
    EXPECT_EQ((fromText<int, ArchiveXmlDoc>("", 7)), 7);
    EXPECT_EQ((fromText<int, ArchiveXmlDoc>(" 0x1F ", 7)), 31);
    EXPECT_EQ((fromText<double, ArchiveXmlDoc>("0.5", 7)), 0.5);
    EXPECT_EQ((fromText<double, ArchiveXmlDoc>("+1.5", 7)), 1.5);
    EXPECT_EQ((fromText<double, ArchiveXmlDoc>("-1e-300", 7)), -1e-300);
    // The strict reader refuses what does not fit instead of keeping the low bits, and refuses a
    // minus sign for an unsigned type.
    EXPECT_THROW((fromText<std::uint8_t, ArchiveXmlDoc>("300")), BadStringConversion);
    EXPECT_THROW((fromText<std::uint64_t, ArchiveXmlDoc>("-1")), BadStringConversion);
    EXPECT_TRUE((fromText<bool, ArchiveXmlDoc>("true")));
    EXPECT_THROW((fromText<bool, ArchiveXmlDoc>("TRUE")), ArchiveException);
}

TEST(Archive, ElementsAndAttributesHoldWhatIsThere) {
    int count = 5;
    std::string name = "a";
    ArchiveXml storing(ArchiveMode::Store);
    {
        // The scope has to close before the text is taken, hence the inner block.
        const ArchiveScope object("object", storing);
        EXPECT_TRUE(storing.serializeElement("count", count));
        // An attribute may follow a child element; it still ends up in the opening tag.
        EXPECT_TRUE(storing.serializeAttribute("name", name));
        // The result tells whether something was written: 5 equals its default and is left out,
        // while 5 against a default of 4 is stored.
        EXPECT_FALSE(storing.serializeElementUnlessDefault("same", count, 5));
        EXPECT_TRUE(storing.serializeElementUnlessDefault("other", count, 4));
    }
    EXPECT_THAT(storing.toStdString(),
                EndsWith("<object name=\"a\"><count>5</count><other>5</other></object>"));

    const auto archive = loading(storing.toStdString());
    const ArchiveScope object("object", *archive);
    count = 0;
    name.clear();
    EXPECT_TRUE(archive->serializeElement("count", count));
    EXPECT_TRUE(archive->serializeAttribute("name", name));
    EXPECT_FALSE(archive->serializeElement("missing", count));
    EXPECT_FALSE(archive->serializeAttribute("missing", name));
    // For an absent element the default is not assigned: count stays 5, not 9, as the comparison
    // below confirms. The caller has to set the default beforehand.
    EXPECT_FALSE(archive->serializeElementUnlessDefault("same", count, 9));
    EXPECT_EQ(std::tuple(count, name), std::tuple(5, "a"));
    EXPECT_EQ(archive->currentName(), "object");
}

TEST(Archive, ScopesLeaveWhatTheyEnteredAlsoAfterAnException) {
    const auto archive = loading("<object bad='none'><bad>none</bad></object>");
    const ArchiveScope object("object", *archive);
    int value = 3;
    // The exception comes while the archive is inside the element. Were it not left on the way
    // out, the next lookup would start from the wrong place.
    EXPECT_THROW(archive->serializeElement("bad", value), BadStringConversion);
    EXPECT_THROW(archive->serializeAttribute("bad", value), BadStringConversion);
    // A scope that did not find its element must still leave the archive where it was.
    EXPECT_FALSE(ArchiveScope("missing", *archive));
    EXPECT_FALSE(archive->inAttribute());
    EXPECT_EQ(archive->currentName(), "object");
}

TEST(Archive, ASectionVisitsEachElementOfItsName) {
    const auto archive = loading("<list><item>1</item><other/><item>2</item></list>");
    const ArchiveScope list("list", *archive);
    // Each call of next leaves the previous item and enters the following one, passing over
    // "other". Once it returns false the archive is back in the list.
    ArchiveSection section("item", *archive);
    std::vector<std::string> texts;
    while (section.next()) texts.push_back(archive->readUtf8().value());
    EXPECT_THAT(texts, ElementsAre("1", "2"));
    EXPECT_EQ(section.count(), 2);
    EXPECT_EQ(archive->currentName(), "list");
}

TEST(ArchiveContainers, AreElementsNamedItem) {
    std::vector<Point> points{{1, 2}, {3, 4}};
    std::list<String> texts{"a", "b"};
    std::set<std::string> tags{"x", "y"};
    std::vector<int> none;
    const auto serialize = [&](Archive& archive) {
        archive.serializeElement("points", points);
        archive.serializeElement("texts", texts);
        archive.serializeElement("tags", tags);
        archive.serializeElement("none", none);
    };
    ArchiveXml storing(ArchiveMode::Store);
    serialize(storing);
    std::string document = storing.toStdString();
    EXPECT_THAT(document, EndsWith(R"(<points length="2"><item x="1" y="2"/><item x="3" y="4"/></points>)"
                                   "<texts><item>a</item><item>b</item></texts>"
                                   "<tags><item>x</item><item>y</item></tags><none/>"));

    // The first "2" in quotes is the length of points, as it precedes y="2". The false length must
    // neither reserve memory for four billion points nor change how many are loaded.
    document.replace(document.find("\"2\""), 3, "\"4000000000\"");
    // The targets hold old content so that loading has to replace it, not append to it. An empty
    // element empties its container too.
    points = {{9, 9}};
    texts = {"z"};
    tags = {"z"};
    none = {1};
    serialize(*loading(document));
    EXPECT_THAT(points, ElementsAre(Point{1, 2}, Point{3, 4}));
    EXPECT_THAT(texts, ElementsAre("a", "b"));
    EXPECT_THAT(tags, ElementsAre("x", "y"));
    EXPECT_TRUE(none.empty());
}

TEST(ArchiveContainers, PairKeysWithValues) {
    using Texts = std::map<String, String>;
    Texts texts{{"b", "2"}, {"a", "1"}};
    ArchiveXml archive(ArchiveMode::Store);
    archive.serializeElement("map", texts);
    EXPECT_THAT(archive.toStdString(), EndsWith("<map><item><key>a</key><value>1</value></item>"
                                                "<item><key>b</key><value>2</value></item></map>"));
    EXPECT_EQ(fromBinary<Texts>(binary(texts)), texts);
    // A four-byte count of pairs, the key as four bytes, then the bool as one byte.
    EXPECT_EQ(binary(std::map<int, bool>{{2, true}}), "\1\0\0\0\2\0\0\0\1"s);

    // A missing key keeps the one from the item before, a missing value becomes empty. The first
    // item has no key yet, so "x" goes under ""; the third falls back on "a" and turns its "1"
    // into "2"; "b" gets "". The old entry is gone.
    const std::string items =
        "<item><value>x</value></item><item><key>a</key><value>1</value></item>"
        "<item><value>2</value></item><item><key>b</key></item>";
    EXPECT_EQ(fromText<Texts>(items, {{"old", "text"}}), (Texts{{"", "x"}, {"a", "2"}, {"b", ""}}));
}

TEST(ArchiveContainers, KeepWhatWasLoadedBeforeAFailure) {
    std::vector<int> values{7, 8, 9};
    EXPECT_THROW(loading("<item>1</item><item>bad</item>")->serialize(values), BadStringConversion);
    // The old values are dropped before the first item is read, and the item that fails is not
    // left behind as a half-loaded element.
    EXPECT_THAT(values, ElementsAre(1));
}

TEST(ArchiveContainers, InBinaryArchivesAreCountedAndNeverSets) {
    EXPECT_THAT(fromBinary<std::list<String>>(binary(std::list<String>{"a", "°"})), ElementsAre("a", "°"));
    EXPECT_THAT(fromBinary<std::vector<int>>("\0\0\0\0"s), ElementsAre());
    StdStringStream stream;
    std::set<String> set{"a"};
    // The refusal has to come before the count is written, so the stream stays empty.
    EXPECT_THROW(Archive(stream, ArchiveMode::Store).serialize(set), InternalException);
    EXPECT_EQ(stream.size(), 0);
}

// Gives each test a folder of its own, removed afterwards together with its content.
class ArchiveFile : public testing::Test {
  protected:
    ArchiveFile() {
        // mkdtemp writes the final name over the X characters, so it needs a modifiable string
        // rather than a literal.
        std::string pattern = (fs::temp_directory_path() / "archive_test.XXXXXX").string();
        folder = mkdtemp(pattern.data());
        path = String((folder / "file").string());
    }
    // remove_all accepts a folder that is already gone, as after the test that deletes it early.
    ~ArchiveFile() override { fs::remove_all(folder); }

    int stored() const {
        int value = 0;
        Archive(path, ArchiveMode::Load).serialize(value);
        return value;
    }
    // The temporary archive is destroyed at the end of the statement, and by then the file has its
    // new content.
    void store(int value) const { Archive(path, ArchiveMode::Store).serialize(value); }

    fs::path folder;
    String path;
};

TEST_F(ArchiveFile, ChangesOnlyWhenAllWasStored) {
    store(1);
    EXPECT_EQ(stored(), 1);
    try {
        Archive archive(path, ArchiveMode::Store);
        int value = 2;
        archive.serialize(value);
        // The exception destroys the archive while the stack unwinds, and in that case the 2 must
        // be dropped and the old file kept.
        throw 1;
    } catch (int) {
    }
    EXPECT_EQ(stored(), 1);
    store(3);
    EXPECT_EQ(stored(), 3);
}

TEST_F(ArchiveFile, AFailedSaveIsReported) {
    store(1);
    // Declared outside the block because the failure shows only when the archive is destroyed, and
    // the handler writes here at that moment.
    std::string report;
    {
        Archive archive(path, ArchiveMode::Store);
        archive.failed.connect([&](const String& message) { report = message.toUtf8(); });
        // With its folder gone, the archive can no longer put the new file in place.
        fs::remove_all(folder);
    }
    EXPECT_EQ(report, "Failed to write to \"" + path.toUtf8() + "\")");
}

TEST_F(ArchiveFile, WhatCannotBeOpenedIsNamed) {
    const auto messageOf = [](const String& path, ArchiveMode mode) {
        try {
            Archive(path, mode);
        } catch (const ArchiveInvalidFileException& error) {
            return std::string(error.what());
        }
        return std::string();
    };
    const std::string missing = (folder / "no" / "file").string();
    EXPECT_EQ(messageOf(missing, ArchiveMode::Load), "Failed to open \"" + missing + "\" for reading");
    // The text after the colon is not compared; only the fixed beginning is.
    EXPECT_THAT(messageOf(missing, ArchiveMode::Store),
                testing::StartsWith("Failed to open \"" + missing + "\" for writing: "));
}
