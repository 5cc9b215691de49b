/*
 * Builds setups as an older program would have left them, opens them, and checks which channels,
 * names, units and check messages come out. Each test first fills the old setup, mostly with
 * channels that read one shared source, then calls open(), which clones it. The expectations read
 * the clone and its channel model, so whatever a test adds has to be in place before open(). Where
 * isModified() is checked, it tells whether opening had anything to repair.
 */
#include "setup/channels/companion_upgrade.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_setup.h"
#include "setup/model/item_references.h"
#include "setup/model/setup_check_model.h"

using quor::RCPtr;
using testing::UnorderedElementsAre;

namespace {

/// A setup of an older program. It isn't repaired before it is opened.
class CompanionUpgradeTest : public testing::Test {
  protected:
    CompanionUpgradeTest() {
        plugInOnce();
        old = ::Setup::createNew(DISPLAY_JW24, ::Setup::OpenMode::Preview);
        source = addChannel(*old, ChannelKind::Source, "Input");
    }

    // The channel reads the shared source at first. A test that needs another input sets the
    // reference again, as for "Reader", or calls addChannel() itself.
    RCPtr<SetupItem> add(ChannelKind kind, const char* name) {
        RCPtr<SetupItem> channel = addChannel(*old, kind, name);
        channel->setReference(RID_INPUT, source);
        return channel;
    }

    // Cloning is the step that opens the old setup, and the old one stays at hand. The channel
    // model belongs to the clone, and the pointer to it is null until this has run.
    void open() {
        setup = old->clone();
        channels = &setup->part<UnifiedChannelModel>();
    }
    // Takes the names stored in the items, with the source among them. The number inside a text
    // channel appears here under its own name, such as "Gear:Value".
    std::vector<std::string> itemNames() const {
        std::vector<std::string> names;
        for (const SetupChannel* channel : channels->master().channels())
            names.push_back(channel->item()->getUtf8String(VID_NAME));
        return names;
    }
    std::vector<std::string> messages() const {
        std::vector<std::string> all;
        for (const auto& item : setup->getSetupCheck().rows()) all.push_back(item->message.toUtf8());
        return all;
    }

    std::shared_ptr<::Setup> old;
    RCPtr<SetupItem> source;
    std::shared_ptr<::Setup> setup;
    UnifiedChannelModel* channels = nullptr;
};

} // namespace

TEST_F(CompanionUpgradeTest, ATextAndItsNumberBecomeOneChannel) {
    add(ChannelKind::Scalar, "Gear");
    add(ChannelKind::Text, "Gear_string_2");
    open();
    // The pair shares the plain name without "_string_2". The number is still an item, but is now
    // reached as the Raw member of that one channel.
    EXPECT_THAT(itemNames(), UnorderedElementsAre("Input", "Gear", "Gear:Value"));
    const UnifiedChannel* const gear = channels->findByName("Gear");
    ASSERT_TRUE(gear);
    EXPECT_EQ(gear->member(UnifiedChannel::Member::Raw)->name(), "Gear:Value");
    EXPECT_TRUE(gear->flags() & ChannelFlag::Text);
    EXPECT_TRUE(setup->isModified());
}

TEST_F(CompanionUpgradeTest, WhatDoesNotBelongToATextKeepsItsName) {
    add(ChannelKind::FunctionTable, "Gear");
    add(ChannelKind::Text, "Gear_string");
    add(ChannelKind::FunctionTable, "Speed");
    add(ChannelKind::FunctionTable, "Speed_string");
    add(ChannelKind::FunctionTable, "Lap");
    const RCPtr<SetupItem> used = add(ChannelKind::FunctionTable, "Lap_string");
    // This reader is all that sets "Lap_string" apart from "Speed_string", so the one is renamed
    // and the other removed.
    add(ChannelKind::Scalar, "Reader")->setReference(RID_INPUT, used);
    add(ChannelKind::Text, "Alone_string");
    open();
    // "Gear" is already taken by a function table, so its text becomes "Gear Text". Nothing else
    // is called "Alone", so that text simply drops its suffix. Both texts gain a ":Value" item.
    EXPECT_THAT(itemNames(), UnorderedElementsAre("Input", "Gear", "Gear Text", "Gear Text:Value", "Speed",
                                                  "Lap", "Lap Text", "Reader", "Alone", "Alone:Value"));
    // Dropping the suffix of "Alone_string" isn't reported, unlike the renames that had to evade a
    // name in use.
    EXPECT_THAT(messages(),
                UnorderedElementsAre("Renamed string channel 'Gear_string' to 'Gear Text'",
                                     "Removed unused invalid string channel 'Speed_string'",
                                     "Renamed invalid string channel 'Lap_string' to 'Lap Text'"));
}

TEST_F(CompanionUpgradeTest, ANumberOfItsOwnStaysHoweverItIsCalled) {
    add(ChannelKind::Scalar, "Gear");
    const RCPtr<SetupItem> other = addChannel(*old, ChannelKind::Source, "Other");
    // Calls addChannel() directly, because the different input is what makes this number
    // independent of "Gear" in spite of its suffix.
    addChannel(*old, ChannelKind::Scalar, "Gear_string")->setReference(RID_INPUT, other);
    open();
    EXPECT_THAT(itemNames(), UnorderedElementsAre("Input", "Other", "Gear", "Gear_string"));
    EXPECT_FALSE(setup->isModified());
}

TEST_F(CompanionUpgradeTest, TextsOfUnitsBecomeTheOnlyUnitThatTheyMean) {
    const struct {
        const char* stored;
        const char* unit;
    } cases[] = {{"km/h", "speed:km/h"}, {"MPH", "speed:mph"}, {"Hz", "Hz"}, {"furlong", "furlong"}};
    // The stored text doubles as the channel name, so that the loop below can find each channel by
    // it.
    for (const auto& each : cases) add(ChannelKind::Scalar, each.stored)->setUtf8(VID_UNITS, each.stored);
    open();
    for (const auto& each : cases)
        EXPECT_EQ(getSensorUnits(*channels->findByName(each.stored)->item()).toText(), each.unit);
    // A second clone starts from units that are already upgraded, so it must find nothing left to
    // change.
    EXPECT_FALSE(setup->clone()->isModified());
}

TEST_F(CompanionUpgradeTest, AnOnChangeChannelGetsItsCompanionBack) {
    add(ChannelKind::OnChange, "Speed");
    // The trailing spaces belong to the case: the companion has to be recognised in spite of them.
    add(ChannelKind::OnChange, "Speed_OnChangeRevert   ");
    open();
    const UnifiedChannel* const speed = channels->findByName("Speed");
    ASSERT_TRUE(speed && speed->member(UnifiedChannel::Member::Revert));
    // The two rows are "Input" and "Speed". The companion is a member of "Speed" and has no row of
    // its own.
    EXPECT_EQ(channels->rowCount(), 2);
}

// Limits for "Smooth" have no units, so its values aren't converted.
TEST_F(CompanionUpgradeTest, WhatHadNoUnitsGivesTheSameNumber) {
    const RCPtr<SetupItem> oil = add(ChannelKind::Scalar, "Oil");
    oil->setUtf8(VID_UNITS, "pressure:bar");
    oil->insertValueT<bool>(VID_UNITS_PASSTHROUGH, true);
    for (const auto& [tid, name] : {std::pair(TID_MAX, "Peak"), {TID_RATE_FILTER, "Smooth"}}) {
        const RCPtr<SetupItem> reader = add(ChannelKind::Scalar, name);
        changeSensorType(*reader, tid);
        reader->setReference(RID_INPUT, oil);
    }
    const RCPtr<SetupItem> preferences = old->getInfoItem()->firstItem(TID_UNIT_PREFERENCES);
    preferences->insertValueT<uint8_t>(VID_AUTO, 1);
    // The preference asks for kPa while the oil is stored in bar, so a reader that converts
    // differs visibly from one that doesn't.
    preferences->appendItem(TID_UNIT_PREFERENCES)->setUtf8(VID_UNITS, "pressure:kPa");
    open();
    EXPECT_EQ(channels->findByName("Peak")->label(), "Peak [kPa]");
    EXPECT_EQ(channels->findByName("Smooth")->label(), "Smooth [bar]");
    EXPECT_FALSE(setup->clone()->isModified());
}
