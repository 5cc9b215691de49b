/*
 * Checks the table of preferred units that belongs to a setup: its defaults, its changes as undo
 * steps, when a change makes the units be applied, and what a saved file keeps. Tests take the
 * part from a fresh setup and change it through setUnits, applyPreset or the row methods. Rows are
 * compared as texts such as speed:kph in table order, so their order counts as much as their
 * content.
 */
#include "setup/model/unit_preferences.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "setup/model/open_setup.h"
#include "support/temporary_folder.h"

using quor::units::UnitID;
using testing::ElementsAre;

namespace {

class UnitPreferencesTest : public testing::Test, protected OpenSetup {
  protected:
    UnitPreferences& preferences = setup->part<UnitPreferences>();

    static std::vector<std::string> unitsOf(const UnitPreferences& preferences) {
        std::vector<std::string> units;
        for (int row = 0; row < preferences.rowCount(); ++row)
            units.push_back(preferences.itemAt(row)->getUtf8String(VID_UNITS));
        return units;
    }
    static auto areSi() {
        return ElementsAre("afr:LA", "temperature:C", "speed:kph", "distance:km", "pressure:kPa",
                           "pressure_gauge:kPa(g)");
    }
};

} // namespace

TEST_F(UnitPreferencesTest, ANewSetupPrefersSi) {
    EXPECT_THAT(unitsOf(preferences), areSi());
    EXPECT_TRUE(preferences.isAutoApplied());
    EXPECT_FALSE(setup->isModified());
    EXPECT_EQ(preferences.getText(quor::ModelIndex(2, 0)), "Speed");
    EXPECT_EQ(preferences.preferredUnit({"mph", "speed"}), (UnitID{"kph", "speed"}));
    // Voltage has no row in the table, so the unit comes back as it was given.
    EXPECT_EQ(preferences.preferredUnit({"V", "voltage"}), (UnitID{"V", "voltage"}));
}

TEST_F(UnitPreferencesTest, APresetIsOneStep) {
    int changes = 0;
    preferences.changed.connect([&](const auto&...) { ++changes; });
    preferences.applyPreset(UnitPreferences::Preset::US);
    EXPECT_THAT(unitsOf(preferences), ElementsAre("afr:LA", "temperature:F", "speed:mph", "distance:mi",
                                                  "pressure:psi", "pressure_gauge:psi(g)"));
    EXPECT_GT(changes, 0);
    // The preset changes five of the six rows. That one undo restores them all and leaves nothing
    // more to undo shows that they make one step.
    history.undo();
    EXPECT_THAT(unitsOf(preferences), areSi());
    EXPECT_FALSE(history.canUndo());

    preferences.setUnits({"V", "voltage"});
    // There was no row for voltage, so setUnits adds a seventh, and undo takes it away again.
    EXPECT_EQ(preferences.rowCount(), 7);
    history.undo();
    EXPECT_EQ(preferences.rowCount(), 6);
    changes = 0;
    preferences.setAutoApply(false);
    EXPECT_GT(changes, 0);
}

TEST_F(UnitPreferencesTest, ChannelsFollowUnlessTheyAreNotTo) {
    // Static, so that a lambda without captures can count with it.
    static int applied = 0;
    addSetupStep(SetupStage::PreferredUnits, [](::Setup&) { ++applied; });
    preferences.setUnits({"mph", "speed"});
    EXPECT_EQ(applied, 1);
    // Only the first change reaches the step: one made in a batch doesn't, nor does one made after
    // setAutoApply(false), so the count stays at 1.
    setup->setBatch(true);
    preferences.setUnits({"kph", "speed"});
    setup->setBatch(false);
    preferences.setAutoApply(false);
    preferences.setUnits({"mph", "speed"});
    EXPECT_EQ(applied, 1);
}

TEST_F(UnitPreferencesTest, AFilesPreferencesStay) {
    const TemporaryFolder folder;
    const quor::String path = (folder.path / "units.jw24.qvn").string();
    preferences.setUnits({"F", "temperature"});
    preferences.setAutoApply(false);
    // Takes out the row of afr. After reopening it is back with its default unit, but behind the
    // rows that the file has kept.
    preferences.eraseRow(0);
    setup->saveAs(path);

    const auto reopened = ::Setup::openShared(path);
    const UnitPreferences& kept = reopened->part<UnitPreferences>();
    EXPECT_THAT(unitsOf(kept), ElementsAre("temperature:F", "speed:kph", "distance:km", "pressure:kPa",
                                           "pressure_gauge:kPa(g)", "afr:LA"));
    EXPECT_FALSE(kept.isAutoApplied());
    EXPECT_FALSE(::Setup::openPreview(path)->findPart<UnitPreferences>());
}
