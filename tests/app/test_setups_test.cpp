/*
 * Checks that the setup checks report what they should, in setups generated for testing. One test
 * saves and reopens a setup of each selectable display type and expects no errors. Another
 * connects a channel wherever it can be used, renames the references to channels that don't exist,
 * and looks for each lost name in the messages. The last brings known problems into a setup in
 * several ways and compares the messages present at once with those of a complete check.
 */
#include <algorithm>
#include <set>

#include <gtest/gtest.h>

#include "app/plug_ins.h"
#include "checks/conversion/setup_converter.h"
#include "exchange/command_line/test_setup.h"
#include "exchange/components/component_copy.h"
#include "exchange/xml/display_setup_xml.h"
#include "features/events/keypad_events.h"
#include "features/leds/led_rule_items.h"
#include "features/leds/led_rule_logic_model.h"
#include "features/logic/logic_condition_list.h"
#include "features/logic/notification_messages.h"
#include "features/panels/event_manager_item.h"
#include "features/panels/page_select_channel.h"
#include "framework/base/paths.h"
#include "gauges/gauge_model.h"
#include "logdata/logger/logger_setup.h"
#include "screens/screen.h"
#include "screens/screen_page.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/channel_items.h"
#include "setup/model/new_channels.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_check_runs.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/pickers/input_channel_property.h"
#include "support/temporary_folder.h"
#include "widgets/properties/properties.h"

TEST(TestSetups, OpenUnmodifiedAndWithoutErrors) {
    plugIntoSetups();
    const TemporaryFolder folder;
    for (const uint16_t type : selectableDisplayTypes()) {
        SCOPED_TRACE(setupExtension(type));
        const quor::String path = quor::fromSystemPath(folder.path / "test.") + setupExtension(type);
        createTestSetup(type)->saveAs(path);
        // Inside a TEST, the bare name Setup would find a private member of testing::Test, hence
        // the leading colons.
        const auto setup = ::Setup::openShared(path);
        EXPECT_FALSE(setup->isModified());
        // Repaired problems count as failures too, since a generated setup should need no repair.
        for (const auto& message : setup->getSetupCheck().rows())
            EXPECT_TRUE(message->severity != SetupCheckSeverity::Error && !message->fixed)
                << message->message;
    }
}

namespace {

using Item = quor::RCPtr<SetupItem>;

/// Lets everything that can use a channel use this one.
void useEverywhere(Setup& setup, const Item& channel) {
    const SetupUndoScope step(setup, "Use");
    // Loops over a copy of the page IDs, so changes to the setup can't disturb the loop.
    for (const uint16_t id : std::vector(setup.part<Screen>().pageIds()))
        for (const auto& gauge : setup.part<Screen>().page(id)->gaugeModel().allGauges())
            for (const FlatProperty& row : gauge->properties().list().rows())
                if (dynamic_cast<const quor::TypedProperty<InputChannel>*>(row.property.get()))
                    row.property->setStringValue(channel->getString(VID_NAME));
    const DisplayTypeInfo& display = setup.getDisplayType();
    const Item manager = setup.getEventManagerItem();
    // An ID of 0 means that the display has no such input, and is skipped.
    for (const uint16_t input :
         {uint16_t(EventManagerItem::Input::Brightness), uint16_t(EventManagerItem::Input::PerformanceHud),
          display.variableLEDBrightnessRID, pageSelectReference(display)})
        if (input) manager->setReference(input, channel);
    const LoggerSetup logger(setup.shared_from_this());
    for (const auto trigger : {LoggerSetup::Trigger::Start, LoggerSetup::Trigger::Stop})
        if (display.hasLogging) logger.setTrigger(trigger, channel);
    const NotificationMessages messages(addChannel(setup, ChannelKind::Notification, "Test News"));
    // The message must exist before its inputs are set at index 0.
    messages.addMessage();
    for (const auto input : {NotificationMessages::Input::Condition, NotificationMessages::Input::Label})
        messages.setInput(0, input, channel);
    // Displays without LEDs have no such group, and get no rule.
    if (const Item leds = setup.getInfoItem()->itemAt(TID_LED_GROUP, 0))
        LEDRuleLogicModel(addLedRule(*leds, "Test Rule")->itemAt(TID_CONDITION, 0))
            .setTermChannel(0, channel);
    KeypadEvents events(setup);
    events.findOrCreateKeypadEvent(1, EventEffectCode::RevertToPreviousScreen,
                                   events.userEventForChannel(channel), EventKind::OutputEvent, {});
}

/// Finds the references to channels, except for those that the program itself has set.
void loseChannels(SetupItem& item, std::vector<Item>& lost) {
    // Collects the references from the whole tree without changing them; the caller renames them.
    // Children of a reference or of a TID_XREF item aren't searched.
    for (const uint16_t tid : item.getTypeList())
        for (const Item& child : item.getGroup(tid)->items()) {
            if (tid == TID_REFERENCE) {
                const Item target = item.getReference(child->getValueOr<uint16_t>(VID_RID, 0));
                // Skips a reference that has no target, leads to something other than a channel,
                // stores no name, or leads to the event manager.
                if (!target || std::ranges::count(channelTids, target->getTid()) == 0 ||
                    !child->hasValue(VID_NAME) || target == item.getSetup().getEventManagerItem())
                    continue;
                lost.push_back(child);
            } else if (tid != TID_XREF) {
                loseChannels(*child, lost);
            }
        }
}

/// Returns the names of the items above the reference, and its number.
quor::String placeOf(const SetupItem& reference) {
    quor::String place = quor::String(" %0").arg(reference.getValueOr<uint16_t>(VID_RID, 0));
    // Walks upwards and puts each name in front: reference 3 in "A", which lies in "B", gives
    // "B/A/ 3".
    for (Item item = reference.getParent(); item; item = item->getParent())
        place = item->getString(VID_NAME) + "/" + place;
    return place;
}

} // namespace

TEST(TestSetups, TellOfAllThatWaitsForAMissingChannel) {
    plugIntoSetups();
    for (const uint16_t type : {DISPLAY_JW6, DISPLAY_JW24}) {
        SCOPED_TRACE(setupExtension(type));
        const auto setup = createTestSetup(type);
        useEverywhere(*setup, setup->findChannelItem("Test Input"));
        std::vector<Item> lost;
        loseChannels(*setup->getRoot(), lost);
        // The semicolon keeps "Lost 1;" from being found inside "Lost 12;".
        const auto nameOf = [](size_t number) { return quor::String("Lost %0;").arg(number); };
        {
            // The block closes the undo step before the check is read.
            const SetupUndoScope step(*setup, "Lose");
            for (size_t number = 0; number < lost.size(); ++number)
                lost[number]->setString(VID_NAME, nameOf(number));
        }
        quor::String told;
        for (const auto& message : setup->getSetupCheck().rows()) told += message->message;
        // Guards against passing because hardly any references were found.
        EXPECT_GT(lost.size(), 100u);
        for (size_t number = 0; number < lost.size(); ++number) {
            const SetupItem& reference = *lost[number];
            // A reference that was removed or given another name in the meantime needs no message.
            if (reference.isValid() && reference.getString(VID_NAME) == nameOf(number))
                EXPECT_TRUE(told.Contains(nameOf(number))) << placeOf(reference);
        }
    }
}

namespace {

/// Returns the problems that the user has to repair.
std::multiset<std::string> problemsOf(const Setup& setup) {
    // A multiset keeps equal messages apart, so one that is missing once is noticed, and its order
    // is what set_difference needs.
    std::multiset<std::string> texts;
    for (const auto& message : setup.getSetupCheck().rows())
        if (!message->fixed) texts.insert(message->message.toUtf8());
    return texts;
}

/// Returns the problems that only a complete check of the setup finds.
std::vector<std::string> untoldOf(const std::shared_ptr<Setup>& setup) {
    // Must be read before the recheck, which discards these messages.
    const auto told = problemsOf(*setup);
    clearAndRecheck(setup->getSetupCheck());
    const auto all = problemsOf(*setup);
    // Without this, a check that finds nothing at all would also give an empty difference and
    // pass.
    EXPECT_TRUE(
        std::ranges::any_of(all, [](const auto& text) { return text.starts_with("Logic Channel 'Never'"); }));
    std::vector<std::string> untold;
    // Subtracts with counts: {A, A, B} less {A, B} leaves {A}. Messages that were present earlier
    // but are missing from the complete check aren't reported.
    std::ranges::set_difference(all, told, std::back_inserter(untold));
    return untold;
}

} // namespace

// Checks repair "Mended" at once, and must still tell of "Never".
TEST(TestSetups, TellOfAllProblemsHoweverTheyComeIn) {
    plugIntoSetups();
    const TemporaryFolder folder;
    const auto pathOf = [&](const char* name) { return quor::fromSystemPath(folder.path / name); };
    const std::vector<std::string> none;
    const auto source = createTestSetup(DISPLAY_JW6);
    // With live checks on, "Mended" would be repaired here and would not reach the copies with its
    // problem.
    source->getSetupCheck().setLive(false);
    std::vector<Item> alarms;
    // "Never" compares with a limit of 1e9, while "Mended" takes a text channel as its input.
    for (const auto& [name, input, limit] :
         {std::tuple("Never", "Test Input", 1e9), {"Mended", "Test Text", 1.}}) {
        const SetupUndoScope step(*source, "Add");
        alarms.push_back(addChannel(*source, ChannelKind::Logic, name));
        const LogicConditionList conditions(alarms.back());
        conditions.setInput(0, source->findChannelItem(input));
        conditions.setLimit(0, limit);
    }
    source->saveCopy(pathOf("all.jw6.qvn"));
    // The same problems now arrive by file, clone, XML and conversion to another display type.
    // Each result must already hold the messages that a complete check would give.
    EXPECT_EQ(untoldOf(::Setup::openShared(pathOf("all.jw6.qvn"))), none);
    EXPECT_EQ(untoldOf(source->clone()), none);
    writeDisplaySetupXml(*source, pathOf("all.xml"));
    EXPECT_EQ(untoldOf(readDisplaySetupXml(pathOf("all.xml")).setup), none);
    SetupConverter converter(*source, DISPLAY_JW24, true);
    converter.convert(quor::WorkProgress());
    EXPECT_EQ(untoldOf(converter.openResult()), none);

    const auto target = ::Setup::createNew(DISPLAY_JW6);
    // The history must exist before the copy, so that the copy can be undone.
    quor::CommandHistory& history = target->keepHistory();
    copyComponents(alarms, *target);
    EXPECT_EQ(untoldOf(target), none);
    // Undo takes the copied channels out and redo brings them back by another route than the copy,
    // so their problems must be told again.
    history.undo();
    history.redo();
    EXPECT_EQ(untoldOf(target), none);
}
