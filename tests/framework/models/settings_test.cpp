/*
 * Checks settings that are held in memory and kept in an XML file whose kvp element contains JSON.
 * A change marks the values as modified and has them saved later from the event loop, while save
 * writes at once. Saving merges the changes of this instance into what the file holds by then, so
 * several instances can share it. The tests look at the file itself as well as at a second
 * Settings object that reads it.
 */
#include "framework/models/settings.h"

#include <fstream>
#include <future>
#include <sstream>

#include "framework/models/settings_properties.h"
#include "framework/models/text_history.h"
#include "framework/serial/archive/archive_errors.h"
#include "framework/serial/xml/archive_xml.h"
#include "framework/services/disk_work.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"
#include "platform/writer_lock.h"
#include "support/temporary_folder.h"
#include "support/ui_thread.h"

using quor::Settings;
using quor::String;
using quor::Variant;

namespace {

struct SettingsTest : UiThread {
    // The folder must be declared before file, whose path is built from it.
    const TemporaryFolder folder;
    const std::filesystem::path file = folder.path / "settings.xml";

    String path() const { return file.string(); }
    std::string content() const {
        std::ostringstream text;
        // A missing or empty file gives an empty string. Tests that search the content then fail
        // with a clear message instead of an exception.
        text << std::ifstream(file).rdbuf();
        return text.str();
    }
    // The temporary stream replaces the old content and is closed at the end of the statement, so
    // the next step finds the file complete.
    void write(const std::string& text) const { std::ofstream(file) << text; }
};

} // namespace

TEST_F(SettingsTest, ValuesReadBackFromTheFile) {
    // The text has characters that XML or JSON must escape, a line break and a character outside
    // the 16-bit range. 0.1 has no exact binary form and must still come back equal.
    const quor::VariantMap values = {
        {"text", String(L"5 < 6 & \"\u20AC\" \U0001F3C1\n")},
        {"number", 0.1},
        {"whole", -7},
        {"truth", true},
        {"list", quor::VariantList{1, "b", quor::VariantMap{{"key", false}}}},
    };
    Settings settings;
    for (const auto& [key, value] : values) settings.setValue(key, value);
    settings.save(path());
    const Settings loaded(path());
    // The null default makes a value that was not stored show up as a difference.
    for (const auto& [key, value] : values) EXPECT_EQ(value, loaded.getValue(key, Variant::null())) << key;
    EXPECT_EQ(Variant("default"), loaded.getValue("other", "default"));
}

TEST_F(SettingsTest, LeaveTheDiskToWhoeverSaysHow) {
    Settings settings(path());
    settings.setValue("own", 2);
    write("<settings><kvp>{\"others\":1}</kvp></settings>");
    int works = 0;
    // While this object lives, the disk work of save is handed to the function. It runs on another
    // thread while this one waits in get, so the work must not need this thread to finish.
    const quor::DiskWork aside([&](const auto& work) {
        ++works;
        EXPECT_EQ(content().find("own"), std::string::npos) << "written without asking";
        std::async(std::launch::async, work).get();
    });
    settings.save();
    EXPECT_GT(works, 0);
    const Settings loaded(path());
    EXPECT_EQ(Variant(1), loaded.getValue("others", 0));
    EXPECT_EQ(Variant(2), loaded.getValue("own", 0));
}

TEST_F(SettingsTest, OnlyRealChangesCount) {
    Settings settings;
    EXPECT_TRUE(settings.setValue("key", 5));
    EXPECT_FALSE(settings.setValue("key", 5));
    // Storing null is the same as having no value: the second time nothing changes, and getValue
    // gives the default.
    EXPECT_TRUE(settings.setValue("key", Variant::null()));
    EXPECT_FALSE(settings.setValue("key", Variant::null()));
    EXPECT_EQ(Variant(3), settings.getValue("key", 3));
}

TEST_F(SettingsTest, ManyChangesAreSavedOnceAndLaterOnesAgain) {
    Settings settings(path());
    int saves = 0;
    settings.saved.connect([&] { ++saves; });
    // Saving waits for the event loop, which does not run here, so the ten changes lead to one
    // save and no file exists yet.
    for (int value = 1; value <= 10; ++value) settings.setValue("key", value);
    EXPECT_FALSE(exists(file));
    ASSERT_TRUE(runUntil([&] { return saves == 1; }));
    settings.removeValue("key");
    ASSERT_TRUE(runUntil([&] { return saves == 2; }));
    EXPECT_NE(std::string::npos, content().find("<kvp>{}</kvp>")) << content();
}

TEST_F(SettingsTest, AChangeAfterAFailedSaveSavesAll) {
    create_directory(file); // no file can take its place
    Settings settings;
    settings.setDefaultSettingsPath(path());
    int saves = 0;
    settings.saved.connect([&] { ++saves; });
    settings.setValue("first", 1);
    EXPECT_THROW(settings.save(), std::exception);
    EXPECT_EQ(0, saves);
    remove(file);
    // The failed save must leave "first" marked as changed, otherwise this save would write
    // "second" alone.
    settings.setValue("second", 2);
    EXPECT_TRUE(runUntil([&] { return saves == 1; }));
    EXPECT_EQ(Variant(1), Settings(path()).getValue("first", 0));
}

TEST_F(SettingsTest, NothingIsSavedWhileSavingIsOff) {
    Settings settings(path());
    settings.setSaveEnabled(false);
    // The change is still noted while saving is off, so saveIfModified has something to write
    // afterwards.
    settings.setValue("key", 1);
    runPosted();
    EXPECT_FALSE(exists(file));
    settings.setSaveEnabled(true);
    settings.saveIfModified();
    EXPECT_TRUE(exists(file));
}

TEST_F(SettingsTest, WhatChangesDuringASaveIsSavedToo) {
    Settings settings(path());
    int saves = 0;
    settings.saved.connect([&] { ++saves; });
    {
        // Holding the lock keeps the worker from reading or writing the file while more values
        // change. The write below plays another instance: its "other" must be kept, but its
        // "first" gives way to the value set here last, 2 and not 1.
        const platform::WriterLock otherInstance(file);
        settings.setValue("first", 1);
        runPosted(); // the worker waits for the lock
        settings.setValue("first", 2);
        settings.setValue("second", 2);
        runPosted();
        EXPECT_EQ(0, saves);
        write("<settings><kvp>{\"other\":3,\"first\":0}</kvp></settings>");
    }
    ASSERT_TRUE(runUntil([&] { return saves == 1; }));
    EXPECT_NE(std::string::npos, content().find("<kvp>{\"first\":2,\"other\":3,\"second\":2}</kvp>"))
        << content();
}

TEST_F(SettingsTest, ADamagedFileLeavesTheValuesAlone) {
    Settings settings;
    settings.setValue("key", 1);
    // An unclosed JSON object, a list instead of an object, and XML that ends too early. Values
    // must be replaced after all is read, or a failure would leave them half loaded.
    for (const char* const damaged : {"<settings><kvp>{\"key\":2</kvp></settings>",
                                      "<settings><kvp>[2]</kvp></settings>", "<settings><kvp>"}) {
        write(damaged);
        EXPECT_THROW(settings.load(path()), quor::ArchiveException) << damaged;
        EXPECT_EQ(Variant(1), settings.getValue("key", 0)) << damaged;
    }
    // Proper XML with another root is no error and changes nothing. An empty object does count as
    // content and clears the values.
    write("<other/>");
    settings.load(path());
    EXPECT_EQ(Variant(1), settings.getValue("key", 0));
    write("<settings><kvp>{}</kvp></settings>");
    settings.load(path());
    EXPECT_EQ(Variant(0), settings.getValue("key", 0));
}

TEST_F(SettingsTest, InstancesKeepWhatOthersHaveStored) {
    Settings first(path());
    first.setValue("common", 1);
    first.setValue("old", 1);
    first.save();
    Settings second(path());
    // Each instance writes what it changed itself. The second has read "common" as 1 but never set
    // it, so its save must keep the 2 and take it over.
    first.setValue("common", 2);
    first.setValue("first", 1);
    second.removeValue("old");
    second.setValue("second", 1);
    first.save();
    second.save();
    EXPECT_EQ(Variant(2), second.getValue("common", 0)) << "it was changed in the other instance alone";
    // The first instance stored "old" itself, yet this save must not bring it back after the
    // second removed it.
    first.setValue("third", 1);
    first.save();
    EXPECT_NE(std::string::npos,
              content().find("<kvp>{\"common\":2,\"first\":1,\"second\":1,\"third\":1}</kvp>"))
        << content();
}

TEST_F(SettingsTest, AFileThatWasCutShortIsKeptAside) {
    const std::string half = "<settings><kvp>{\"key\"";
    write(half);
    Settings settings(path());
    settings.setValue("key", 1);
    settings.save();
    EXPECT_EQ(Variant(1), Settings(path()).getValue("key", 0));
    // The unreadable file is kept under another name before a new one takes its place.
    EXPECT_EQ(half, quor::readFileBytes(path() + ".damaged"));

    // "key" has not changed since the last save, but the file no longer holds it. The save
    // therefore has to write all values and not just "other".
    write(half); // while the program runs
    settings.setValue("other", 2);
    settings.save();
    EXPECT_EQ(Variant(1), Settings(path()).getValue("key", 0));
}

TEST_F(SettingsTest, WindowsRememberWhatTheirPropertiesSay) {
    Settings settings;
    int width = 5;
    String state = "open";
    quor::SettingsProperties properties;
    properties.add(
        "width", [&] { return Variant(width); }, [&](const Variant& value) { width = value.toInt(); });
    // One function serves both directions: the archive either writes state or fills it.
    properties.append(std::make_shared<quor::SettingsPropertySerializeXml>(
        "state", [&](quor::ArchiveXml& archive) { archive.serializeElement("state", state); }));

    properties.loadAll(settings); // nothing is stored yet
    EXPECT_EQ(5, width);
    properties.saveAll(settings);
    // Both variables are cleared so that the values after loading can come from the settings
    // alone.
    width = 0;
    state = "";
    properties.loadAll(settings);
    EXPECT_EQ(5, width);
    EXPECT_EQ("open", state);
}

TEST_F(SettingsTest, TheLastTextsComeFirstAndOnce) {
    Settings settings;
    quor::SettingsPropertyAccess history("dialog/history", settings);
    EXPECT_TRUE(readStringList(history).empty());
    // The texts are kept in one string with semicolons between them, and empty parts are skipped.
    // Adding "b" moves it to the front; "A" differs from "a" by case, so both stay.
    settings.setValue("dialog/history", "a;;b;c");
    addHistoryEntry(history, "b");
    addHistoryEntry(history, "A");
    EXPECT_EQ((quor::StringList{"A", "b", "a", "c"}), readStringList(history));
    // Ten more texts push out the four older ones, because the list keeps no more than ten.
    for (int number = 0; number < 10; ++number) addHistoryEntry(history, quor::toString(number));
    EXPECT_EQ(Variant("9;8;7;6;5;4;3;2;1;0"), settings.getValue("dialog/history", ""));
}
