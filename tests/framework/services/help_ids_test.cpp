/*
 * Checks the registry of help texts, which reads records from XML, merges them by key and hands
 * them out by reference. Two small functions feed it documents, one for good ones and one that
 * turns a failure into its message. The cases cover markup, merging, translation and damaged
 * input, and the last one looks up keys in the records that come with the program. The translation
 * hook is shared by the whole process, so it has to be reset after use.
 */
#include "framework/services/help_ids.h"

#include <fstream>

#include <gtest/gtest.h>

#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "support/temporary_folder.h"

using namespace quor;

namespace {

HelpIdRegistry read(const std::string& resources) {
    HelpIdRegistry registry;
    registry.readXml("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n" + resources);
    return registry;
}

// Gives "read" when nothing was thrown, so an unexpected success shows up as a wrong message. The
// registry comes from the caller, who can look at what was kept.
std::string failureOf(const std::string& document, HelpIdRegistry& registry) {
    try {
        registry.readXml(document);
    } catch (const Exception& error) {
        return error.message().toUtf8();
    }
    return "read";
}

} // namespace

TEST(HelpIds, AreReadWithTheirMarkup) {
    const auto registry = read(R"(<resources>
  <item id="a/empty"/>
  <other><item id="a/hidden"/></other>
  <item id="a/full">
    <title>&amp;Save&tab;Ctrl-S</title>
    <tip>first</tip>
    <tip>two<br/>lines with <b>bold</b> words</tip>
    <status>Größe</status>
    <help>see:<a href="x">there</a></help>
    <context>12</context>
  </item>
</resources>)");
    // Items count only directly below the root: "a/hidden" lies within another element and is left
    // out.
    EXPECT_EQ(registry.records().size(), 2U);
    EXPECT_EQ(registry.get("a/empty").title, "");
    EXPECT_EQ(registry.get("a/empty").context, -1);
    const auto& record = registry.get("a/full");
    EXPECT_EQ(record.key, "a/full");
    EXPECT_EQ(record.title, "&Save\tCtrl-S");
    // The later of two tips wins. In a tip <br/> becomes a line end and other tags are dropped
    // while their text stays; the help text below keeps its tags.
    EXPECT_EQ(record.tip, "two\nlines with bold words");
    EXPECT_EQ(record.status, "Größe");
    EXPECT_EQ(record.help, "see:<a href=\"x\">there</a>");
    EXPECT_EQ(record.context, 12);
}

TEST(HelpIds, KeepWhatLaterRecordsLeaveOut) {
    auto registry = read(R"(<resources>
  <item id="a/b"><title>Old</title><tip>Tip</tip><context>3</context></item>
  <item id="a/b"><title>New</title></item>
</resources>)");
    // Held by reference on purpose: the merge below must change this same record.
    const auto& record = registry.get("a/b");
    EXPECT_EQ(record.title, "New");
    EXPECT_EQ(record.tip, "Tip");
    EXPECT_EQ(record.context, 3);
    // Fields left out keep their old values. A context of 0 counts as given, unlike the -1 of a
    // record without one.
    registry.merge({.key = "a/b", .status = "Status", .context = 0});
    EXPECT_EQ(record.status, "Status") << "References show what is merged later";
    EXPECT_EQ(record.context, 0);
    registry.merge({.key = "StatusBar/can1"});
    EXPECT_TRUE(registry.find("StatusBar/can1"));
    EXPECT_THROW(registry.get("StatusBar/can2"), HelpIdNotFoundException);
}

TEST(HelpIds, AreTranslatedUnlessTheirDocumentRefuses) {
    setTranslationHook([](const String& text) { return text.upper(); });
    const auto translated = read("<resources><item id='a'><tip>one<br/>two</tip></item></resources>");
    const auto asWritten =
        read("<resources translate='false'><item id='a'><tip>one</tip></item></resources>");
    // Texts are translated while they are read, so the results below keep their capitals. The hook
    // would otherwise go on to change what later tests read.
    setTranslationHook({});
    EXPECT_EQ(translated.get("a").tip, "ONE\nTWO");
    EXPECT_EQ(asWritten.get("a").tip, "one");
}

TEST(HelpIds, TellWhatIsWrongInTheirDocument) {
    HelpIdRegistry registry;
    // The second line is cut off after 26 characters: two spaces, 13 for the item tag and 11 for
    // "</resources".
    EXPECT_EQ(failureOf("<resources>\n  <item id=\"a\"></resources", registry),
              "Failed to parse help xml line 2 col 26");
    EXPECT_EQ(failureOf("<help/>", registry), "Failed to parse help xml: resources section not found");
    // Reading stops at the item without an id. The one before it stays in the registry, the one
    // after it is not reached.
    EXPECT_EQ(failureOf("<resources><item id='a'/><item/><item id='b'/></resources>", registry),
              "Help system parse error: <item> is missing id attibute");
    EXPECT_TRUE(registry.find("a"));
    EXPECT_FALSE(registry.find("b"));
}

TEST(HelpIds, SurviveADamagedFileOfTheUser) {
    const TemporaryFolder folder;
    const String path = appendPath(fromSystemPath(folder.path), "help.xml");
    HelpIdRegistry registry;
    // There is no file yet, which is no error for an optional one.
    registry.readOptionalFile(path);
    std::ofstream(toSystemPath(path)) << "<resources><item id='a'/></resources>";
    registry.readOptionalFile(path);
    EXPECT_TRUE(registry.find("a"));
    EXPECT_TRUE(pathExists(path));

    std::ofstream(toSystemPath(path)) << "<resources><item";
    // The damaged file is moved aside under a new name with its content intact, so it is not in
    // the way at the next start.
    registry.readOptionalFile(path);
    EXPECT_FALSE(pathExists(path));
    EXPECT_EQ(readFileBytes(path + ".damaged"), "<resources><item");
}

TEST(HelpIds, ComeWithTheProgram) {
    EXPECT_EQ(helpId("actions/fileSave").title, "&Save Setup\tCtrl-S");
    EXPECT_EQ(helpId("actions/canPorts").title, "CAN Ports && Activity...");
    EXPECT_EQ(helpId("gaugeClass/BarTacho").tip, "Tachometer consisting of bar style elements");
    // Blanks and tabs at the end belong to these keys and must not be trimmed: "AppMainFrame/main"
    // without its tab is not found.
    for (const char* key : {"ComApplication", "AppMainFrame/main\t", "GraphicBitmapPanel/filenameLabel ",
                            "LEDRuleDialog/ledMask    "}) {
        EXPECT_EQ(helpId(key).key, key);
    }
    EXPECT_THROW(helpId("AppMainFrame/main"), HelpIdNotFoundException);
}
