/*
 * Checks that preferences and the theme survive their files: reading back, merging between
 * instances, falling back to defaults and setting damaged files aside. Preferences are read and
 * written as the texts that a property model shows, and one line of them joined by bars stands for
 * the whole state. The tool tip times live in a service shared by the process, not in a
 * UserSettings object. Tests therefore reset them between saving and loading, or they would find
 * the old values without reading the file.
 */
#include "app/settings/user_settings.h"

#include <fstream>

#include "app/settings/preferences.h"
#include "app/settings/theme_setting.h"
#include "can/ports/clear_capture_setting.h"
#include "exchange/auto_save_options.h"
#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"
#include "support/window_test.h"
#include "widgets/popups/tool_tip.h"
#include "widgets/properties/property_model.h"
#include "widgets/windows/settings_changed_event.h"

using quor::PropertyModel;
using quor::String;

namespace {

String pathOf(const char* name) {
    return quor::appendPath(quor::getAppDataFolder(quor::ProgramFolder::UserData), name);
}

class UserSettingsTest : public WindowTest {
  protected:
    const String path = pathOf("user_settings.xml");
    qwx::ToolTipService& toolTips = qwx::ToolTipService::instance();

    // The file's path is the same for each test, and the tool tip service is shared too, so both
    // start afresh here.
    void SetUp() override {
        quor::deleteFile(path);
        toolTips.setDwellTime(0.5);
        toolTips.setShowTime(5);
    }
    // The temporary stream closes at the end of the statement, so the text is in the file before a
    // test loads it.
    void write(const std::string& text) const { std::ofstream(path.toUtf8()) << text; }
};

String valuesOf(quor::ISettings& settings) {
    PropertyModel model;
    defineUserPreferences(settings, model);
    String text;
    // Starts behind the root and leaves out categories, so only values get into the text, in the
    // order of the model.
    for (const auto* node = model.root()->next(); node; node = node->next())
        if (!node->value->isCategory()) text += node->value->getStringValue() + "|";
    return text;
}

// The model is gone after the call; the value stays, as setting a property writes through to the
// settings.
void setPreference(quor::ISettings& settings, const char* name, const String& text) {
    PropertyModel model;
    defineUserPreferences(settings, model);
    model.findProperty(name)->setStringValue(text);
}

// In order: the question before clearing, dwell time, show time, and the four choices for saving
// locked setups automatically. A new preference changes this text and the others like it.
const char* const defaults = "Yes|0.5|5|Never|Match Setup Name|Always Ask|Yes|";

} // namespace

TEST_F(UserSettingsTest, PreferencesReadBackFromTheFile) {
    UserSettings settings;
    settings.loadAll();
    EXPECT_EQ(defaults, valuesOf(settings));
    // Changes each preference away from its default, so one that isn't saved or loaded shows up
    // below.
    const char* const changes[][2] = {{"ConfirmClearCanCapture", "No"},
                                      {"tooltip_dwell", "0.1"},
                                      {"tooltip_show", "0"},
                                      {"auto_save_locked_setup", "When Programming"},
                                      {"auto_save_locked_setup_naming", "Match Setup.<MD5>"},
                                      {"auto_save_locked_setup_overwrite", "Never"},
                                      {"auto_save_locked_setup_embed_filename", "No"}};
    for (const auto& [name, text] : changes) setPreference(settings, name, text);
    settings.saveAll();
    EXPECT_EQ(AutoSaveLockedSetup::WhenProgramming, autoSaveLockedSetup(settings));
    // The file holds the word without spaces, while the grid shows "When Programming".
    EXPECT_EQ(quor::Variant("WhenProgramming"), settings.getValue("auto_save_locked_setup", ""));

    toolTips.setDwellTime(0.5);
    toolTips.setShowTime(5);
    UserSettings loaded;
    int events = 0;
    frame->Bind(qwx::EVT_SETTINGS_CHANGED, [&](qwx::SettingsChangedEvent&) { ++events; });
    loaded.loadAll();
    EXPECT_EQ("No|0.1|0|When Programming|Match Setup.<MD5>|Never|No|", valuesOf(loaded));
    // One event is sent for the whole load, not one for each value.
    EXPECT_EQ(1, events);
}

TEST_F(UserSettingsTest, WordsOfChoicesMatchInAnyCase) {
    UserSettings settings;
    settings.setSaveEnabled(false);
    settings.setValue("auto_save_locked_setup", "onsave");
    // No choice has this word, so the default is used.
    settings.setValue("auto_save_locked_setup_naming", "other");
    EXPECT_EQ(AutoSaveLockedSetup::OnSave, autoSaveLockedSetup(settings));
    EXPECT_EQ(AutoSaveLockedSetupNaming::MatchSetup, autoSaveLockedSetupNaming(settings));
}

TEST_F(UserSettingsTest, InstancesKeepEachOthersPreferences) {
    UserSettings first;
    UserSettings second;
    setPreference(first, "auto_save_locked_setup", "On Save");
    toolTips.setDwellTime(2);
    first.save();

    // Both instances share the times of tool tips. These calls stand for a process with times of its own.
    toolTips.setDwellTime(0.5);
    toolTips.setShowTime(9);
    // The second instance has never loaded what the first one saved. Only what it changed itself
    // may replace values in the file.
    setPreference(second, "ConfirmClearCanCapture", "No");
    second.save();
    // No and 9 are the second instance's changes, 2 and On Save come from the first. The dwell
    // time of 0.5 is what the second started with, so it gives way to the 2.
    EXPECT_EQ("No|2|9|On Save|Match Setup Name|Always Ask|Yes|", valuesOf(second));
}

TEST_F(UserSettingsTest, FilesThatWereCutShortAreKeptAside) {
    // The first entry is complete and the file breaks off after it. The file still counts as
    // damaged as a whole.
    write("<user_settings><kvp>{\"key\":1}</kvp><gene");
    std::ofstream(pathOf("theme.xml").toUtf8()) << "<settings><kvp>{\"theme";
    UserSettings settings;
    settings.loadAll();
    EXPECT_EQ(defaults, valuesOf(settings));
    // An unreadable theme file gives the dark theme, just as a missing one does.
    EXPECT_TRUE(readDarkThemeSetting());
    for (const char* const name : {"user_settings.xml", "theme.xml"})
        EXPECT_TRUE(quor::pathExists(pathOf(name) + ".damaged")) << name;
}

TEST_F(UserSettingsTest, TheThemeIsDarkUntilTheUserWantsItLight) {
    quor::deleteFile(pathOf("theme.xml"));
    EXPECT_TRUE(readDarkThemeSetting());
    // Light comes first, as dark is also the default and would prove nothing about the file.
    for (const bool dark : {false, true}) {
        writeDarkThemeSetting(dark);
        EXPECT_EQ(dark, readDarkThemeSetting());
    }
}
