/*
 * These tests store values as XML and load them back through two archives, ArchiveXml and
 * ArchiveXmlDoc. Typed tests hold what both must do alike, and the later tests pin down where they
 * differ: leniency, layout, encodings and how failures are reported. An archive keeps a current
 * place that entering and leaving elements moves, also through elements that do not exist. Files
 * and streams are written only when the archive ends, so many tests depend on the lifetime of
 * temporaries and blocks.
 */
#include "framework/serial/xml/archive_xml.h"

#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <limits>
#include <sstream>

#include <gtest/gtest.h>

#include "framework/serial/archive/archive_containers.h"
#include "framework/serial/archive/archive_errors.h"
#include "framework/serial/streams/memory_streams.h"
#include "framework/serial/xml/archive_xml_doc.h"
#include "support/thrown_message.h"

namespace fs = std::filesystem;
using namespace std::string_literals;
using quor::ArchiveMode;
using quor::ArchiveScope;
using quor::ArchiveXml;
using quor::ArchiveXmlDoc;
using quor::String;

namespace {

// Both archives begin their output with exactly this text, including the space before the closing
// mark.
const std::string declaration = R"(<?xml version="1.0" encoding="UTF-8" standalone="yes" ?>)";

// Returns a pointer so that a test can destroy the archive while something made from it lives on.
template <class Archive = ArchiveXml>
std::unique_ptr<Archive> loading(const char* text) {
    auto archive = std::make_unique<Archive>(ArchiveMode::Load);
    archive->parseBytes(text);
    return archive;
}

// An object with values of all kinds.
struct Settings {
    String name;
    std::string note;
    double factor = 0;
    float offset = 0;
    std::int64_t count = 0;
    bool on = false;
    std::vector<String> tags;

    // Runs for storing and for loading alike, so both directions visit the same names in the same
    // order.
    void serialize(quor::Archive& archive) {
        archive.serializeAttribute("name", name);
        archive.serializeAttribute("factor", factor);
        archive.serializeElement("offset", offset);
        archive.serializeElement("count", count);
        archive.serializeElement("on", on);
        archive.serializeElement("tags", tags);
        // Between these calls the note is stored as a CDATA section, not as escaped text.
        archive.beginCData();
        archive.serializeElement("note", note);
        archive.endCData();
    }
    // Compares floating-point members exactly, so a round trip must bring back the same value and
    // not just a close one.
    bool operator==(const Settings&) const = default;
};

class ArchiveXmlFile : public testing::Test {
  protected:
    ArchiveXmlFile() {
        std::string pattern = (fs::temp_directory_path() / "archive_xml_test.XXXXXX").string();
        folder = mkdtemp(pattern.data());
        path = folder / "file.xml";
    }
    ~ArchiveXmlFile() override { fs::remove_all(folder); }

    void write(const std::string& content) const { std::ofstream(path, std::ios::binary) << content; }
    std::string content() const {
        std::ostringstream all;
        all << std::ifstream(path, std::ios::binary).rdbuf();
        return all.str();
    }

    fs::path folder;
    fs::path path;
};

template <class Archive>
class XmlArchives : public testing::Test {};
using BothArchives = testing::Types<ArchiveXml, ArchiveXmlDoc>;
// Runs each typed test once with either archive.
TYPED_TEST_SUITE(XmlArchives, BothArchives);

} // namespace

TYPED_TEST(XmlArchives, KeepEveryValue) {
    // The values are ones that XML easily damages: a parser turns a raw line break in an attribute
    // into a space, "]]>" would end a CDATA section early, and blank or empty tags are easily
    // lost. 0.1 has no exact binary form and needs enough digits.
    Settings settings{" Größe\n 😀 ",
                      "a]]>b\n",
                      0.1,
                      1e-20f,
                      std::numeric_limits<std::int64_t>::min(),
                      true,
                      {"", " ", "&amp;", "<a b=\"c\"/>"}};
    TypeParam storing(ArchiveMode::Store);
    storing.serializeElement("settings", settings);
    TypeParam loading(ArchiveMode::Load);
    loading.fromString(storing.toString());
    // All members start with other values, so one that is not read shows up. The old tag must be
    // replaced, not kept in front of the loaded ones.
    Settings loaded{"old", "old", 5, 5, 5, false, {"old"}};
    EXPECT_TRUE(loading.serializeElement("settings", loaded));
    EXPECT_EQ(loaded, settings);
}

TYPED_TEST(XmlArchives, HaveNothingInsideMissingElements) {
    const auto archive = loading<TypeParam>("<r x='1'>text<a/></r>");
    archive->enterElement("r");
    // Entering a missing element returns false but still goes one level down. The "a" below is
    // therefore looked for inside "missing" and not in "r", and each of the two calls needs its
    // own leave.
    EXPECT_FALSE(archive->enterElement("missing"));
    EXPECT_FALSE(archive->enterElement("a"));
    EXPECT_FALSE(archive->hasAttribute("x"));
    EXPECT_FALSE(archive->hasElement("a"));
    String value = "kept";
    archive->serialize(value);
    EXPECT_EQ(value, "kept");
    EXPECT_FALSE(archive->firstChild());
    EXPECT_FALSE(archive->nextNode());
    archive->leaveElement();
    archive->leaveElement();
    EXPECT_EQ(archive->currentName(), "r");
}

TYPED_TEST(XmlArchives, ReadTheTextOfAnElement) {
    // Comments are passed over and blanks in CDATA are kept. An empty element sets an empty text,
    // while one that holds only another element leaves the value alone, though it counts as found.
    const struct {
        const char* document;
        const char* text;
    } cases[] = {
        {"<a>x</a>", "x"}, {"<a><![CDATA[ x]]></a>", " x"}, {"<a><!--why-->x</a>", "x"}, {"<a></a>", ""},
        {"<a/>", ""},      {"<a><b>x</b></a>", "kept"},
    };
    for (const auto& each : cases) {
        String value = "kept";
        EXPECT_TRUE(loading<TypeParam>(each.document)->serializeElement("a", value));
        EXPECT_EQ(value, each.text) << each.document;
    }
}

TYPED_TEST(XmlArchives, WalkAllNodes) {
    const auto archive = loading<TypeParam>("<r><a/>text<b/><a/></r>");
    archive->enterElement("r");
    std::string names;
    // Each successful step enters a node and must be left before the next one. The text node has
    // an empty name, hence the two commas in a row.
    while (archive->nextNode()) {
        names += archive->currentName().toUtf8() + ",";
        archive->leaveElement();
    }
    EXPECT_EQ(names, "a,,b,a,");
    // The nextNode that ended the loop entered nothing, so the place is still "r". The second
    // firstChild then asks inside the empty "a" and stays there.
    EXPECT_TRUE(archive->firstChild());
    EXPECT_FALSE(archive->firstChild());
    EXPECT_EQ(archive->currentName(), "a");
}

TYPED_TEST(XmlArchives, HandOutMementosThatStayWhereTheyWere) {
    auto archive = loading<TypeParam>("<r><a x='1'><i>1</i><i>2</i><![CDATA[c]]></a></r>");
    quor::RCPtr<quor::ArchiveMemento> memento;
    {
        const ArchiveScope r("r", *archive);
        const ArchiveScope a("a", *archive);
        // The memento keeps the place inside "a" from this moment. The archive's own reading of
        // the first "i" below must not move it.
        memento = archive->createMemento();
        int first = 0;
        archive->serializeElement("i", first);
    }
    // New content and then the end of the archive must not touch the memento, so the document it
    // refers to has to live on.
    archive->fromString("<other/>");
    archive.reset();
    // Cloned before the memento reads on, so the clone finds the first "i" later, when the memento
    // is already past both.
    const auto clone = memento->clone();
    int first = 0;
    int second = 0;
    EXPECT_TRUE(memento->serializeElement("i", first) && memento->serializeElement("i", second));
    EXPECT_EQ(first * 10 + second, 12);
    EXPECT_TRUE(clone->serializeElement("i", second));
    EXPECT_EQ(second, 1);
    EXPECT_FALSE(memento->createMemento());

    ArchiveXml copy(ArchiveMode::Store);
    copy.enterElement("copy");
    // Copies the attributes and all children of the remembered element, although both "i" elements
    // were already read.
    memento->copyTo(copy);
    EXPECT_EQ(copy.toString().toUtf8(), declaration + "<copy x=\"1\"><i>1</i><i>2</i><![CDATA[c]]></copy>");
    // The text shows the whole document from its outermost element, not just the remembered part.
    EXPECT_TRUE(memento->toText().StartsWith(String(declaration + "\n<r>\n\t<a x=\"1\">")));
}

TYPED_TEST(XmlArchives, RefuseWhatXmlCannotHold) {
    TypeParam archive(ArchiveMode::Store);
    archive.enterElement("a");
    // XML forbids two hyphens inside a comment, and one at the end would run into the closing
    // mark. A hyphen at the start is refused as well.
    for (const char* const comment : {"a--b", "-x", "x-"})
        EXPECT_EQ(messageThrownBy<quor::ArchiveException>([&] { archive.writeComment(comment); }),
                  "Invalid comment: \"" + std::string(comment) + "\"");
    archive.writeComment("a-b");
    archive.beginCData();
    EXPECT_EQ(messageThrownBy<quor::ArchiveException>([&] { archive.beginCData(); }),
              "CDATA sections may not be nested.");
    archive.enterAttribute("x");
    EXPECT_EQ(messageThrownBy<quor::ArchiveException>([&] { archive.enterElement("b"); }),
              "Attribute 'x' may not have children");
}

TEST(ArchiveXml, DiffersFromArchiveXmlDocInWhatItForgives) {
    EXPECT_NO_THROW(loading("<a></b>"));
    // The text came from memory, so the file name in the message is empty. Column 3 is where the
    // name "b" begins, behind "</".
    EXPECT_EQ(messageThrownBy<quor::ArchiveCorruptedException>([] { loading<ArchiveXmlDoc>("<a>\n</b>"); }),
              "Corrupted XML Archive:\n\n\"\"\n\nEnd tag does not match start tag (b)\n\nline: 2, col: 3");
    EXPECT_EQ(messageThrownBy<quor::DomXmlException>([] { loading("<a"); }),
              "Parse failed at line: 1, column: 2");
}

TEST(ArchiveXml, LaysDocumentsOut) {
    ArchiveXml plain(ArchiveMode::Store);
    ArchiveXmlDoc document(ArchiveMode::Store);
    EXPECT_EQ(document.toStdString(), declaration + "\n");
    // The scopes leave "b" and then "a" at the end of each round, so both documents are complete
    // before they are compared.
    for (quor::Archive* const archive : std::initializer_list<quor::Archive*>{&plain, &document}) {
        const ArchiveScope a("a", *archive);
        const ArchiveScope b("b", *archive);
    }
    EXPECT_EQ(plain.toStdString(), declaration + "<a><b/></a>");
    // The layout is chosen when the text is made, so it can change after the values were stored.
    plain.setPretty(true);
    EXPECT_EQ(plain.toStdString(), declaration + "\n<a>\n\t<b/>\n</a>\n");
    EXPECT_EQ(document.toStdString(), declaration + "\n<a>\n<b/>\n</a>\n");
}

TEST(ArchiveXml, TakesACopyOfADocument) {
    quor::Dom dom;
    dom.parse("<a>1</a>");
    ArchiveXml archive(ArchiveMode::Load);
    archive.assignDocument(dom);
    // Clearing the source shows that the archive holds its own nodes.
    dom.clear();
    int value = 0;
    EXPECT_TRUE(archive.serializeElement("a", value));
    EXPECT_EQ(value, 1);
    // The copied nodes must name the archive's root as their parent, not that of the source.
    EXPECT_EQ(archive.currentNode()->asComposite()->firstChild()->parent(), archive.currentNode());
}

TEST(ArchiveXml, UsesStreams) {
    quor::StdStringStream stream;
    {
        ArchiveXml archive(stream, ArchiveMode::Store);
        int value = 7;
        archive.serializeElement("a", value);
        // Nothing reaches the stream until the archive is destroyed at the end of this block.
        EXPECT_EQ(stream.size(), 0);
    }
    stream.seek(0);
    int value = 0;
    ArchiveXml(stream, ArchiveMode::Load).serializeElement("a", value);
    EXPECT_EQ(value, 7);
}

TEST_F(ArchiveXmlFile, IsReplacedWhenAllWasStored) {
    write("old");
    // Takes named archives and temporaries alike. The file must still hold the old text after a
    // value was stored, since the archive is alive until the caller's statement or block ends.
    const auto store = [&](auto&& archive) {
        int value = 7;
        archive.serializeElement("a", value);
        EXPECT_EQ(content(), "old");
    };
    try {
        ArchiveXml archive(path.native(), ArchiveMode::Store);
        store(archive);
        // The archive is destroyed while the exception passes, and this must not write the
        // half-finished document as a normal end would.
        throw std::runtime_error("while storing");
    } catch (const std::runtime_error&) {
        EXPECT_EQ(content(), "old");
    }
    // The temporary archive ends with this statement, which is when the file is replaced.
    store(ArchiveXml(path.native(), ArchiveMode::Store));
    EXPECT_EQ(content(), declaration + "<a>7</a>");
    write("old");
    store(ArchiveXmlDoc(path.native(), ArchiveMode::Store));
    EXPECT_EQ(content(), declaration + "\n<a>7</a>\n");
    int value = 0;
    ArchiveXmlDoc(path.native(), ArchiveMode::Load).serializeElement("a", value);
    EXPECT_EQ(value, 7);
}

TEST_F(ArchiveXmlFile, IsRefusedWithAReason) {
    const std::string corrupted = "Corrupted XML Archive:\n\n\"" + path.native() + "\"\n\n";
    // Each call builds and drops an archive, so the exception comes from loading in the
    // constructor.
    const auto load = [&] { ArchiveXml(path.native(), ArchiveMode::Load); };
    const auto loadDocument = [&] { ArchiveXmlDoc(path.native(), ArchiveMode::Load); };
    const std::string missing = "Failed to open \"" + path.native() + "\" for reading";
    EXPECT_EQ(messageThrownBy<quor::ArchiveInvalidFileException>(load), missing);
    EXPECT_EQ(messageThrownBy<quor::ArchiveCorruptedException>(loadDocument),
              corrupted + missing + "\n\nline: 0, col: 0");
    write("<a>\n<");
    EXPECT_EQ(messageThrownBy<quor::ArchiveCorruptedException>(load),
              corrupted + "Parse failed at line: 2, column: 1");
    EXPECT_EQ(messageThrownBy<quor::ArchiveCorruptedException>(loadDocument),
              corrupted + "Parse Failure\n\nline: 2, col: 1");
    // This is "<a/>" in little-endian UTF-16 behind its mark. ArchiveXml reads it, while
    // ArchiveXmlDoc refuses the encoding.
    write("\xFF\xFE<\0a\0/\0>\0"s);
    EXPECT_NO_THROW(load());
    EXPECT_EQ(
        messageThrownBy<quor::ArchiveCorruptedException>(loadDocument),
        corrupted + "Unsupported character encoding in file \"" + path.native() + "\"\n\nline: 0, col: 0");
}

TEST_F(ArchiveXmlFile, ThatCannotBeWrittenIsReported) {
    const String unwritable = (folder / "missing" / "file.xml").native();
    EXPECT_THROW(ArchiveXml(unwritable, ArchiveMode::Store), quor::ArchiveInvalidFileException);
    // Declared outside the block because the handler writes to it while the archive is being
    // destroyed.
    std::string reported;
    {
        ArchiveXmlDoc archive(unwritable, ArchiveMode::Store);
        // Here the failure appears only when the archive ends, where it is handed to a signal. The
        // handler must be connected before that.
        archive.failed.connect([&](const String& message) { reported = message.toUtf8(); });
    }
    EXPECT_EQ(reported, "Failed to write to \"" + unwritable.toUtf8() + "\")");
}

TEST(ArchiveXml, DocumentsReadNumbersAsOlderProgramsWroteThem) {
    // Blanks around a number and a plus sign are allowed. Hexadecimal digits fill the bits of the
    // int, so 0xFFFFFFFF becomes -1 and is not refused as too large.
    const std::pair<std::string, int> cases[] = {{" 12 ", 12}, {"+5", 5}, {"0xFFFFFFFF", -1}, {"0x1F", 31}};
    for (const auto& [text, expected] : cases) {
        ArchiveXmlDoc archive(ArchiveMode::Load);
        archive.fromString(String("<a n='" + text + "'/>"));
        const ArchiveScope a("a", archive);
        int number = 7;
        archive.serializeAttribute("n", number);
        EXPECT_EQ(number, expected) << text;
    }
}
