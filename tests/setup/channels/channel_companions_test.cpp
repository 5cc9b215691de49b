/*
 * Checks the companions that a unified channel gets: one converts the sensor's units to the
 * preferred ones, one keeps the number behind a text, and one comes with on-change sensors. The
 * first two take over the gauges and channels that read the channel, and the first also its name,
 * so the tests compare names, references and sources after an edit. The fixture prefers psi for
 * pressure and starts with the scalar channel Oil, which has no units or source yet.
 */
#include "setup/channels/channel_companions.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_setup.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/item_references.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/unit_preferences.h"
#include "setup/sensors/sensor_items.h"
#include "support/edit_checks.h"

using quor::RCPtr;
using quor::units::UnitID;
using Member = UnifiedChannel::Member;

namespace {

const UnitID bar{"bar", "pressure"};
const UnitID psi{"psi", "pressure"};
const UnitID kPa{"kPa", "pressure"};

class ChannelCompanionsTest : public testing::Test, protected ChannelSetup {
  protected:
    ChannelCompanionsTest() { setup->part<UnitPreferences>().setUnits(psi); }

    RCPtr<SetupItem> addGauge(const RCPtr<SetupItem>& channel) {
        const RCPtr<SetupItem> page = addItem(TID_SCREEN_PAGES, "Race");
        const SetupUndoScope scope(*setup, "Show");
        const RCPtr<SetupItem> gauge = page->appendItem(TID_GAUGE);
        gauge->setReference(RID_INPUT, channel);
        return gauge;
    }
    void connect(Channel& channel, Channel* source) {
        const SetupUndoScope scope(*setup, "Connect");
        channel.setSource(RID_INPUT, source);
    }
    // Gives a missing channel a name too, so that a failed lookup shows as a wrong name.
    static std::string nameOf(const SetupChannel* channel) {
        return channel ? channel->item()->getUtf8String(VID_NAME) : "none";
    }

    UnifiedChannel& oil = add(ChannelKind::Scalar, "Oil");
};

} // namespace

// With a sensor in bar and psi preferred, the companion takes the name Oil and multiplies by
// 14.5038, while the channel itself becomes Oil:Sensor. The gauge follows to the companion, and
// both count as one row.
TEST_F(ChannelCompanionsTest, GaugesShowTheUnitsThatTheUserPrefers) {
    const RCPtr<SetupItem> gauge = addGauge(oil.item());
    oil.setSensorUnits(bar);
    EXPECT_EQ(oil.name(), "Oil");
    EXPECT_EQ(oil.displayUnits(), psi);
    EXPECT_EQ(nameOf(oil.setupChannel()), "Oil:Sensor");
    const SetupChannel* const converted = oil.member(Member::Units);
    EXPECT_EQ(nameOf(converted), "Oil");
    EXPECT_EQ(gauge->getReference(RID_INPUT), converted->item());
    EXPECT_EQ(converted->source(), oil.setupChannel());
    EXPECT_NEAR(getSensorMultiplier(*converted->sensorItem()), 14.5038, 1e-4);
    EXPECT_EQ(channels.rowCount(), 1);

    oil.setUnitsMode(ChannelUnitsMode::PassThrough);
    EXPECT_EQ(oil.displayUnits(), bar);
    EXPECT_EQ(nameOf(oil.setupChannel()), "Oil");
    EXPECT_EQ(gauge->getReference(RID_INPUT), oil.item());
    EXPECT_EQ(info->itemCount(TID_OUTPUT), 1u);
    EXPECT_EQ(info->itemCount(TID_SCALAR), 1u);

    history.undo();
    EXPECT_EQ(oil.displayUnits(), psi);
    EXPECT_EQ(gauge->getReference(RID_INPUT), oil.displayChannel()->item());
    history.undo();
    EXPECT_EQ(oil.displayUnits(), UnitID());
    EXPECT_EQ(gauge->getReference(RID_INPUT), oil.item());
}

// Fuel keeps bar because it was overridden. Once bar is preferred, Oil's sensor already has it and
// the companion goes.
TEST_F(ChannelCompanionsTest, NewPreferencesReachAllChannels) {
    UnifiedChannel& fuel = add(ChannelKind::Scalar, "Fuel");
    oil.setSensorUnits(bar);
    fuel.setSensorUnits(bar);
    fuel.overrideDisplayUnits(bar);
    setup->part<UnitPreferences>().setUnits(kPa);
    EXPECT_EQ(oil.displayUnits(), kPa);
    EXPECT_EQ(fuel.displayUnits(), bar);
    setup->part<UnitPreferences>().setUnits(bar);
    EXPECT_EQ(oil.member(Member::Units), nullptr);
}

// Average reads what Oil shows, psi, so it needs no companion. Limit wants bar and gets a
// conversion stage at its input that multiplies by 1 / 14.5038.
TEST_F(ChannelCompanionsTest, ChannelsFollowTheUnitsOfWhatTheyRead) {
    UnifiedChannel& average = add(ChannelKind::Scalar, "Average");
    UnifiedChannel& limit = add(ChannelKind::Scalar, "Limit");
    connect(average, &oil);
    connect(limit, &average);
    setInputUnits(*limit.item(), bar);
    oil.setSensorUnits(kPa);
    EXPECT_EQ(average.displayUnits(), psi);
    EXPECT_EQ(average.member(Member::Units), nullptr);

    // A counted pointer, so that the stage can still be asked for its validity after its removal.
    const RCPtr<SetupItem> stage = InputModifierChain(limit.item(), RID_INPUT).conversionStage();
    ASSERT_TRUE(stage);
    EXPECT_NEAR(getSensorMultiplier(*stage->getReference(RID_SENSOR)), 1 / 14.5038, 1e-6);
    EXPECT_EQ(limit.source()->unifiedChannel(), &average);

    // Now Average receives bar and converts to psi itself. Pass-through then hands bar on, which
    // leaves Limit's stage nothing to convert.
    oil.overrideDisplayUnits(bar);
    EXPECT_EQ(average.displayUnits(), psi);
    EXPECT_EQ(average.sensorUnits(), bar);
    average.setUnitsMode(ChannelUnitsMode::PassThrough);
    EXPECT_EQ(average.displayUnits(), bar);
    EXPECT_FALSE(InputModifierChain(limit.item(), RID_INPUT).conversionStage());
    EXPECT_FALSE(stage->isValid());
}

// The Raw companion reads the text's source with a factor of 1, and the gauge and the reader are
// moved to it. Back as a scalar, Oil hands them to its display channel, which converts bar to psi
// again.
TEST_F(ChannelCompanionsTest, TheNumberBehindATextStaysAvailable) {
    const RCPtr<SetupItem> source = addItem(TID_SOURCE, "Input");
    connect(oil, channelOfItem(source));
    const RCPtr<SetupItem> gauge = addGauge(oil.item());
    UnifiedChannel& reader = add(ChannelKind::Scalar, "Reader");
    connect(reader, &oil);
    oil.setSensorUnits(bar);

    oil.changeSensorType(TID_BIT_STRING);
    EXPECT_EQ(oil.member(Member::Units), nullptr);
    EXPECT_EQ(nameOf(oil.setupChannel()), "Oil");
    SetupChannel* const raw = oil.member(Member::Raw);
    ASSERT_EQ(nameOf(raw), "Oil:Value");
    EXPECT_EQ(raw->source()->item(), source);
    EXPECT_EQ(raw->sensorItem()->getString(VID_NAME), "x1 scalar");
    EXPECT_EQ(gauge->getReference(RID_INPUT), raw->item());
    EXPECT_EQ(reader.source(), raw);

    oil.changeSensorType(TID_SCALAR);
    EXPECT_EQ(oil.member(Member::Raw), nullptr);
    EXPECT_EQ(gauge->getReference(RID_INPUT), oil.displayChannel()->item());
    EXPECT_EQ(reader.source(), oil.displayChannel());
}

// Raw would read the text's source, and here there is none.
TEST_F(ChannelCompanionsTest, ATextWithoutASourceHasNoNumber) {
    oil.changeSensorType(TID_BIT_STRING);
    EXPECT_EQ(oil.member(Member::Raw), nullptr);
}

// A taken name gets .1 appended. On renaming, Oil:Sensor.1 keeps its ending and would become
// Fuel:Sensor.1, which is taken too, so another .1 follows although Fuel:Sensor is free.
TEST_F(ChannelCompanionsTest, CompanionsTakeFreeNames) {
    add(ChannelKind::Scalar, "Oil:Sensor");
    add(ChannelKind::Scalar, "Fuel:Sensor.1");
    oil.setSensorUnits(bar);
    EXPECT_EQ(nameOf(oil.setupChannel()), "Oil:Sensor.1");
    {
        const SetupUndoScope scope(*setup, "Rename");
        oil.rename("Fuel");
    }
    EXPECT_EQ(nameOf(oil.displayChannel()), "Fuel");
    EXPECT_EQ(nameOf(oil.setupChannel()), "Fuel:Sensor.1.1");
    EXPECT_EQ(oil.member(Member::Units)->source(), oil.setupChannel());
}

// The order matters: Revert exists before the units companion takes the name Oil and the channel
// becomes Oil:Sensor. The cross reference must still lead to the channel.
TEST_F(ChannelCompanionsTest, AllCompanionsKnowAChannelThatWasRenamed) {
    oil.changeSensorType(TID_ON_CHANGE);
    oil.setSensorUnits(bar);
    const SetupChannel* const revert = oil.member(Member::Revert);
    ASSERT_TRUE(revert);
    ASSERT_TRUE(oil.member(Member::Units));
    EXPECT_EQ(getXref(*revert->item(), RID_SENSOR_OUTPUT), oil.item());
    EXPECT_EQ(unifiedChannelOfItem(revert->item()), &oil);
}

// Comparing units by their text would add a companion that multiplies by 1.
TEST_F(ChannelCompanionsTest, AnotherNameOfTheSameUnitNeedsNone) {
    oil.setSensorUnits({"km/h", "speed"}); // another name of the preferred "kph"
    EXPECT_EQ(oil.member(Member::Units), nullptr);
    EXPECT_EQ(setup->part<UnitPreferences>().getText({2, 1}), "Kilometres / Hour");
}

// As a text without a source, Oil has no companion. The last change adds Units and Revert at once,
// which makes three live members with the channel itself.
TEST_F(ChannelCompanionsTest, TwoCompanionsMayComeInOneStep) {
    oil.setSensorUnits(bar);
    oil.changeSensorType(TID_BIT_STRING);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { oil.changeSensorType(TID_ON_CHANGE); }));
    EXPECT_EQ(oil.liveMembers().size(), 3u);
    EXPECT_EQ(channels.rowCount(), 1);
}

// The mend is done by the end of the step that did the damage, and is reported in the setup check.
TEST_F(ChannelCompanionsTest, ACompanionThatReadsSomethingElseIsMended) {
    UnifiedChannel& fuel = add(ChannelKind::Scalar, "Fuel");
    oil.setSensorUnits(bar);
    {
        const SetupUndoScope scope(*setup, "Damage");
        oil.displayChannel()->item()->setReference(RID_INPUT, fuel.item());
        oil.item()->setInteger(VID_MIN, 0);
    }
    EXPECT_EQ(oil.displayChannel()->source(), oil.setupChannel());
    EXPECT_EQ(setup->getSetupCheck().rows().back()->message,
              "Fixed issue with display units conversion chain on channel Oil");
}

// Opening must not add, rename or mend anything here, or the copy would differ or count as
// modified.
TEST_F(ChannelCompanionsTest, ASetupIsOpenedAsItWasLeft) {
    oil.setSensorUnits(bar);
    connect(oil, channelOfItem(addItem(TID_SOURCE, "Input")));
    add(ChannelKind::Scalar, "Gear").changeSensorType(TID_BIT_STRING);
    const std::shared_ptr<::Setup> copy = setup->clone();
    EXPECT_TRUE(copy->getRoot()->isTreeEqual(*setup->getRoot()));
    EXPECT_FALSE(copy->isModified());
}

// Though they touch several items, these calls must bundle their changes themselves. At the end
// Fuel alone is left.
TEST_F(ChannelCompanionsTest, EditsOfAFamilyAreOneStepWithoutAScope) {
    oil.setSensorUnits(bar);
    EXPECT_EQ(getXref(*oil.displayChannel()->item(), RID_INPUT), oil.item());
    UnifiedChannel& fuel = add(ChannelKind::Scalar, "Fuel");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { oil.setSource(RID_INPUT, &fuel); }));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { oil.rename("Water"); }));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { oil.remove(); }));
    EXPECT_EQ(channels.rowCount(), 1);
}

// The batch leaves Oil showing psi while kPa is preferred. Cancelling or undoing a rename must
// return to that state without catching up, which is left to apply().
TEST_F(ChannelCompanionsTest, NothingIsKeptUpAfterUndoOrACancelledStep) {
    oil.setSensorUnits(bar);
    setup->setBatch(true);
    setup->part<UnitPreferences>().setUnits(kPa); // the companion isn't updated during a batch
    setup->setBatch(false);
    const uint64_t lagging = treeHash(*setup);
    {
        SetupUndoScope scope(*setup, "Cancelled");
        oil.rename("Water");
        scope.cancel();
    }
    EXPECT_EQ(treeHash(*setup), lagging);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { oil.rename("Water"); }));
    history.undo();
    EXPECT_EQ(oil.displayUnits(), psi);
    setup->part<UnitPreferences>().apply();
    EXPECT_EQ(oil.displayUnits(), kPa);
}

TEST_F(ChannelCompanionsTest, AutoApplyTakesEffectInItsOwnStep) {
    oil.setSensorUnits(bar);
    // Starts with false because the option is on at first, and setting it to true again would
    // change nothing.
    for (const bool isOn : {false, true}) {
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { setup->part<UnitPreferences>().setAutoApply(isOn); }));
        EXPECT_EQ(oil.displayUnits(), isOn ? psi : bar);
    }
}

// Both sources would close a loop, Gear directly and Reader because it reads Gear. The refusal
// must leave no change behind.
TEST_F(ChannelCompanionsTest, ATextCannotReadItsOwnNumber) {
    UnifiedChannel& gear = add(ChannelKind::Text, "Gear");
    gear.setSource(RID_INPUT, &oil);
    UnifiedChannel& reader = add(ChannelKind::Scalar, "Reader");
    reader.setSource(RID_INPUT, &gear);
    for (UnifiedChannel* source : {&gear, &reader})
        EXPECT_TRUE(changesNothing(
            *setup, [&] { EXPECT_THROW(gear.setSource(RID_INPUT, source), quor::Exception); }));
}

TEST_F(ChannelCompanionsTest, ReadersOfARemovedChannelConvertTheNextOneOfItsName) {
    oil.setSensorUnits(psi);
    UnifiedChannel& limit = add(ChannelKind::Scalar, "Limit");
    limit.setSource(RID_INPUT, &oil);
    limit.setInputUnits(kPa);
    const InputModifierChain input(limit.item(), RID_INPUT);
    ASSERT_TRUE(input.conversionStage());
    // Limit goes on waiting for a channel named Oil, so the new one is connected by its name and
    // its psi are converted to kPa again.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { oil.remove(); }));
    add(ChannelKind::Scalar, "Oil").setSensorUnits(psi);
    EXPECT_TRUE(input.source()) << "Oil is awaited";
    EXPECT_TRUE(input.conversionStage());
}
