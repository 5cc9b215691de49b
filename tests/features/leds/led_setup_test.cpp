/*
 * Checks that each alarm LED is kept as a channel of its own, which exists only while it has
 * triggers. The fixture builds a new setup with the LED part plugged in; tests edit it through
 * `setLedTrigger` and read the stored conditions back through `definition`. Edits run inside
 * `isOneUndoStep` or `changesNothing`, so the tests also fix how each edit appears in the undo
 * history. The last test writes a file in the older form and expects opening it to produce the
 * same kind of channel.
 */
#include "features/leds/led_setup.h"

#include <gmock/gmock.h>

#include "setup/channels/channel_links.h"
#include "setup/model/item_references.h"
#include "setup/model/setup_group.h"
#include "support/edit_checks.h"
#include "support/new_setup.h"
#include "support/temporary_folder.h"
#include "support/ui_thread.h"

namespace {

using Item = LEDSetup::Item;
using enum LEDSetup::KlxLedId;
using testing::ElementsAre;

class AlarmLeds : public UiThread, protected NewSetup {
  protected:
    AlarmLeds() : NewSetup(DISPLAY_KLX_JW7, {plugInLedSetup}) {}

    Item logic(const quor::String& name) { return addChannel(*setup, ChannelKind::Logic, name); }

    /// Returns each trigger with its condition.
    static std::vector<quor::String> definition(const Item& channel) {
        std::vector<quor::String> terms;
        // Incremented before use, so the first condition pairs with reference 1; the order of the
        // conditions must match the numbering of the references.
        uint16_t input = 0;
        for (const Item& condition : channel->getReference(RID_SENSOR)->getGroup(TID_GROUP)->items())
            terms.push_back(quor::String("%0 %1 %2 %3")
                                .arg(getReferenceName(*channel, ++input))
                                .arg(condition->getInteger(VID_COMPARATOR))
                                .arg(condition->getValueOr<double>(VID_DOUBLE, -1))
                                .arg(condition->getInteger(VID_LOGIC)));
        return terms;
    }

    // Can use `setup` here because the `NewSetup` base is constructed before the members.
    LEDSetup& leds = setup->part<LEDSetup>();
};

TEST_F(AlarmLeds, AreOnWithAnyTriggerAndGoWithTheLast) {
    const Item oil = logic("Oil"), fuel = logic("Fuel"), water = logic("Water");
    int changes = 0;
    leds.changed.connect([&] { ++changes; });
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { leds.setLedTrigger(Right, *oil, true); }));
    EXPECT_EQ(changes, 3) << "the edit, undo and redo";
    EXPECT_TRUE(changesNothing(*setup, [&] { leds.setLedTrigger(Right, *oil, true); }));
    leds.setLedTrigger(Right, *fuel, true);
    leds.setLedTrigger(Right, *water, true);
    // Each text is name, comparator, value, logic. The last term has logic 0 because no term
    // follows it; the ones before it have 2.
    EXPECT_THAT(definition(leds.alarmLed(Right)), ElementsAre("Oil 2 0 2", "Fuel 2 0 2", "Water 2 0 0"));
    EXPECT_EQ(leds.ledGauge()->getReference(10), setup->findChannelItem("Alarm LED Right"));
    EXPECT_FALSE(leds.isLedTrigger(Left, *oil));

    EXPECT_TRUE(isOneUndoStep(*setup, [&] { leds.setLedTrigger(Right, *oil, false); }));
    EXPECT_THAT(definition(leds.alarmLed(Right)), ElementsAre("Fuel 2 0 2", "Water 2 0 0"));
    // Removing a trigger's channel must take its term along in the same undo step.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { removeChannelItem(*fuel); }));
    EXPECT_THAT(definition(leds.alarmLed(Right)), ElementsAre("Water 2 0 0"));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { leds.setLedTrigger(Right, *water, false); }));
    EXPECT_FALSE(setup->findChannelItem("Alarm LED Right"));
    EXPECT_FALSE(leds.ledGauge()->hasReference(10));
}

TEST_F(AlarmLeds, RefuseThe65thTriggerAndThemselves) {
    // Fills all 64 places, so the next trigger must throw and leave the setup as it was.
    for (int number = 0; number < 64; ++number)
        leds.setLedTrigger(Left, *logic("T" + quor::toString(number)), true);
    const Item more = logic("More");
    EXPECT_TRUE(changesNothing(
        *setup, [&] { EXPECT_THROW(leds.setLedTrigger(Left, *more, true), NoFreeAlarmSlotsException); }));
    leds.setLedTrigger(Right, *more, true);
    EXPECT_THROW(leds.setLedTrigger(Right, *leds.alarmLed(Right), true), quor::Exception);
}

TEST_F(AlarmLeds, MoveAChannelWithTheirNameAside) {
    const Item users = logic("Alarm LED Left");
    leds.setLedTrigger(Left, *users, true);
    // The user's channel gives up its name by becoming "Alarm LED Left.1" and still works as the
    // trigger.
    EXPECT_THAT(definition(leds.alarmLed(Left)), ElementsAre("Alarm LED Left.1 2 0 0"));
}

TEST_F(AlarmLeds, AreMendedWhenAFileIsOpened) {
    const Item oil = logic("Oil");
    const Item scalar = addChannel(*setup, ChannelKind::Scalar, "Alarm LED Right");
    const Item gauge = leds.ledGauge();
    const TemporaryFolder folder;
    const quor::String path = (folder.path / "old").string();
    {
        // The references are set directly: 9 leads straight to Oil and 10 to a scalar channel.
        // Saving inside the scope keeps them in that form, as the preview below confirms.
        const SetupUndoScope scope(*setup, "As an older program wrote it");
        gauge->setReference(9, oil);
        scalar->setReference(5, oil);
        gauge->setReference(10, scalar);
        ASSERT_EQ(setup->getSession().saveFile(path), 0u);
    }
    EXPECT_FALSE(::Setup::openPreview(path)->findChannelItem("Alarm LED Left"));
    const auto opened = ::Setup::openShared(path);
    for (const auto id : {Left, Right})
        EXPECT_THAT(definition(opened->part<LEDSetup>().alarmLed(id)), ElementsAre("Oil 2 0 0"));
    EXPECT_TRUE(reopensUnmodified(*opened));
}

} // namespace
