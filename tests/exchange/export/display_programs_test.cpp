/*
 * Builds small setups, edits, copies or converts them, and compares what the outcome does instead
 * of how it is stored. The first test takes a map of named effects before and after an edit; both
 * times the setup passes through the export steps and a saved file, and its inputs are then set to
 * 0. The other tests compare which channels raise a page's events after the page was brought into
 * another setup, and which LEDs light when the same rules reach another display by conversion, by
 * copying or by pasting. Edits work on a new car, a clone or a newly created setup, so the cases
 * stay independent.
 */
#include "checks/conversion/setup_converter.h"
#include "exchange/components/component_copy.h"
#include "exchange/export/export_steps.h"
#include "exchange/whole_setup.h"
#include "exchange/xml/display_setup_xml.h"
#include "features/events/event_effect_model.h"
#include "features/events/keypad_events.h"
#include "features/leds/led_interpreter.h"
#include "features/leds/led_rule_items.h"
#include "features/leds/led_rule_logic_model.h"
#include "features/leds/led_rules_clipboard.h"
#include "features/logic/logic_condition_list.h"
#include "features/logic/notification_messages.h"
#include "screens/library/library_page_assignment.h"
#include "screens/library/screen_reduction.h"
#include "setup/channels/channel_values.h"
#include "setup/channels/setup_channel.h"
#include "setup/model/setup_check_model.h"

// The display must do what the engineer has set, even after something was removed, renamed or moved.

namespace {

using Item = WholeSetup::Item;
/// What the display's items do, by their names. Items that do nothing are missing.
using Deeds = std::map<std::string, std::string>;

// The parts depend on each other: Oil feeds two LED rules, the logic channel Alert and a gauge,
// and Alert in turn feeds the first message of News and an event on page 2. Removing one channel
// therefore shows how far the effect spreads. The expected texts in the list of edits rest on
// these names and numbers, so a change here has to be followed there.
struct Car : WholeSetup {
    Car() {
        const SetupUndoScope scope(*setup, "Build");
        for (const char* const name : {"Oil", "Water", "Speed"}) receive(name);
        for (const auto& [id, name] : {std::pair(1, "Race"), {2, "Pit"}, {3, "Test"}}) page(id).setName(name);

        const Item pit = addLedGroup(*setup, "Pit lane");
        // Slow is therefore reported with the place "Pit", while rules in the group at index 0 are
        // reported as "everywhere".
        setScreensOfGroup(*pit, {2});
        addRule("Hot", info->itemAt(TID_LED_GROUP, 0), {"Oil"});
        addRule("Both", info->itemAt(TID_LED_GROUP, 0), {"Oil", "Speed"});
        addRule("Slow", pit, {"Water"});
        const Item alert = addLogic("Alert", "Oil"), calm = addLogic("Calm", "Water");

        const NotificationMessages news(addChannel(*setup, ChannelKind::Notification, "News"));
        // One call is enough for the places 0 and 1 filled below, as the new channel already
        // starts with one message.
        news.addMessage();
        for (const auto& [place, text, condition] : {std::tuple(0, "Box", alert), {1, "Go", calm}}) {
            news.setText(place, NotificationMessages::Text::Label, text);
            news.setInput(place, NotificationMessages::Input::Condition, condition);
        }

        KeypadEvents events(*setup);
        // The model chooses the name of the new stopwatch, so it is kept for the edits that have
        // to find this channel again.
        timer = channels.createChannel(ChannelKind::Stopwatch)->name();
        events.findOrCreateKeypadEvent(1, EventEffectCode::Toggle, EventKey::Reset, EventKind::Click,
                                       setup->findChannelItem(timer));
        // The count holds the number of the page to open. Page 3 thus opens page 2, which is why
        // moving page 2 to 5 must change the text to "Open screen 5: Pit".
        events
            .findOrCreateKeypadEvent(3, EventEffectCode::OpenScreen, EventKey::Select, EventKind::Click,
                                     nullptr)
            ->insertValueT<uint16_t>(VID_COUNT, 2);
        // This event is raised by a channel instead of a button. The key that stands for Alert
        // comes from userEventForChannel, and addPage uses it to get back to the channel's name.
        events.findOrCreateKeypadEvent(2, EventEffectCode::RevertToPreviousScreen,
                                       events.userEventForChannel(alert), EventKind::OutputEvent, nullptr);
        addGauge(GAUGE_VALUE, "Oil");
        addPicture("logo.png");
        // The gauge refers to the picture by its file name, so the picture has to be added first.
        setProperty(addGauge(GAUGE_BITMAP), "gauge/graphicInput", "logo.png");
    }

    // Makes a rule that lights LED 1 in colour 1 when each input is at least 0. The zeros set by
    // deedsOf meet this, so a rule that stays dark has lost something on the way.
    void addRule(const char* name, const Item& group, std::initializer_list<const char*> inputs) const {
        const Item condition = addLedRule(*group, name)->itemAt(TID_CONDITION, 0);
        LEDRuleLogicModel logic(condition);
        for (int row = 0; const char* const input : inputs) {
            // The operator is stored with the row above the new term. For {"Oil", "Speed"} the
            // second pass sets And on row 0 and then fills row 1. The row advances in the last
            // call of the body, so new uses of it belong before that call.
            if (row > 0) logic.setTermLogic(row - 1, LogicOperator::And);
            logic.setTermChannel(row, setup->findChannelItem(input));
            logic.setTermComparator(row, Comparator::GreaterEqual);
            logic.setTermLimit(row++, 0);
        }
        const Item state = condition->appendItem(TID_STATE);
        state->insertValueT<uint16_t>(VID_IDNUM, 1);
        state->insertValueT<uint16_t>(VID_FILL_COLOUR, 1);
        // The mask sits on the rule, the parent of the condition, and names the same LED as the
        // state's VID_IDNUM. Change both together.
        condition->getParent()->insertValueT<uint64_t>(VID_BITMASK_64, ledBit(1));
    }
    Item addLogic(const char* name, const char* input) const {
        const Item channel = addChannel(*setup, ChannelKind::Logic, name);
        const LogicConditionList conditions(channel);
        conditions.setInput(0, setup->findChannelItem(input));
        // No limit is set here, so the comparison uses the one that a new condition has.
        conditions.setComparator(0, Comparator::LessEqual);
        return channel;
    }

    /// Returns what the exported setup does.
    Deeds deedsOf(::Setup& edited) const {
        // The export steps work on a saved copy, because the edited setup must stay as it is: the
        // test calls this method before the edit and again after it. Each call writes the same two
        // files anew.
        edited.saveCopy(pathOf("saved"));
        const std::shared_ptr<::Setup> saved = ::Setup::openPreview(pathOf("saved"));
        const ExportSetupOptions options;
        const ExportReport report;
        SetupExport work(*saved, options, report);
        // The steps share one work object, so each sees what the earlier ones have left, and their
        // order matters.
        for (const auto step : {dropDisabledPages, dropUnusedImages, dropDisabledChannels, dropLostConditions,
                                rewriteTolerances, optimizeSetup})
            step(work);
        EXPECT_EQ(work.store.saveFile(pathOf("display")), 0u);
        const std::shared_ptr<::Setup> display = ::Setup::openPreview(pathOf("display"));
        // Gear Oil exists only after the renaming, so names that aren't found are skipped. Without
        // these values the rules and logic channels would have no defined input to judge.
        for (const char* const name : {"Oil", "Gear Oil", "Water", "Speed"})
            if (const Item channel = display->findChannelItem(name))
                setCurrentValue(*channel->getChannel(), 0);
        Deeds deeds;
        addLights(deeds, *display);
        for (const char* const name : {"Alert", "Calm", "News"}) {
            const Item channel = display->findChannelItem(name);
            const quor::Variant value =
                channel && channel->getChannel() ? getCurrentValue(*channel->getChannel()) : quor::Variant();
            // A channel that is gone, has no value or is at zero gets no entry, so all three count
            // as doing nothing.
            if (!value.isEmpty() && value.tryInt() != 0) deeds[name] = value.toString().toUtf8();
        }
        for (const Item& page : display->getInfoItem()->getGroup(TID_SCREEN_PAGES)->items())
            if (const std::string name = page->getUtf8String(VID_NAME); !name.empty())
                addPage(deeds, name, *page);
        return deeds;
    }

    // Reads the lights from the exported rule gauge on the page for all screens, not from the
    // engineer's rules. A display type without LEDs, or a setup without that gauge, adds no
    // entries.
    static void addLights(Deeds& deeds, ::Setup& display) {
        const auto& leds = display.getDisplayType().leds;
        const Item gauge = !leds ? nullptr
                                 : getPageItem(display, PAGE_ALL_SCREENS)
                                       ->findLocal<uint16_t>(TID_GAUGE, VID_GAUGE, leds->ruleGaugeType);
        if (!gauge) return;
        const auto valueOf = [](const SetupItem& channel) {
            return getCurrentValue(*channel.getChannel()).tryDouble().value_or(0);
        };
        const Lights lights = interpretLeds(*gauge, valueOf);
        // The lights come in the order of the records that carry a rule index. The counter moves
        // on only for those, as counting the others would pair a record with the wrong rule.
        for (size_t place = 0; const Item& record : gauge->getGroup(TID_GROUP)->items()) {
            if (!record->hasValue(VID_RULE_INDEX)) continue;
            const auto& [rule, colours] = lights.at(place++);
            const uint64_t group = record->getInteger(VID_LED_GROUP);
            std::string places = group == 0 ? "everywhere" : "";
            for (const Item& page : display.getInfoItem()->getGroup(TID_SCREEN_PAGES)->items())
                if (group > 0 && page->getInteger(VID_LED_GROUP_MASK_0) >> group & 1)
                    places += page->getUtf8String(VID_NAME);
            // Entries use the group's name instead of its index, so moving a group doesn't change
            // them.
            const Item named = display.getInfoItem()->itemAt(TID_LED_GROUP, uint32_t(group));
            if (!colours.empty()) deeds["LEDs " + named->getUtf8String(VID_NAME) + "/" + rule] = places;
        }
    }

    // Adds one entry for each event with a known effect and for each gauge that shows a channel or
    // picture. Keys start with the page's name, so a moved page keeps its entries.
    static void addPage(Deeds& deeds, const std::string& name, SetupItem& page) {
        const KeypadEvents events(page.getSetup());
        for (const Item& event : page.getGroup(TID_KEYPAD_EVENT)->items()) {
            std::string key = "key " + std::to_string(keyOf(*event));
            if (events.isUserEvent(keyOf(*event))) {
                // Without an event gauge, a channel's event is treated as doing nothing. The check
                // comes before the channel is looked up, as at(0) needs at least one.
                if (!events.hasEventGauge(keyOf(*event))) continue;
                key = "on " + events.channelsOfKey(keyOf(*event)).at(0)->getUtf8String(VID_NAME);
            }
            if (const auto effect = EventEffectEntry::ofEvent(event))
                deeds[name + " " + key] = effect->displayText(page.getSetup()).toUtf8();
        }
        for (const Item& gauge : page.getGroup(TID_GAUGE)->items())
            for (const uint16_t reference : {RID_CHANNEL, RID_GRAPHIC})
                if (const Item shown = gauge->getReference(reference))
                    deeds[name + " gauge " + std::to_string(gauge->getInteger(VID_GAUGE))] =
                        shown->getUtf8String(VID_NAME) + shown->getUtf8String(VID_FILE_NAME);
    }

    // Holds the stopwatch's name from the time of building; a later renaming doesn't update it.
    quor::String timer;
};

struct Edit {
    const char* name;
    std::function<std::shared_ptr<::Setup>(Car&)> run; ///< returns null if the setup itself is edited
    /// The items that do something else after the edit. Those with an empty text do nothing.
    Deeds changed;
    /// The messages that the user gets.
    std::vector<const char*> told;
};

class DisplayPrograms : public testing::Test {};

} // namespace

TEST_F(DisplayPrograms, DoWhatWasSetWhateverWasRemovedRenamedOrMoved) {
    const auto edited = [](const std::function<void(Car&)>& edit) {
        // The edit is captured by value, because the returned function is called long after the
        // parameter is gone.
        return [edit](Car& car) {
            edit(car);
            return std::shared_ptr<::Setup>();
        };
    };
    const auto copiedInto = [](uint16_t display) {
        return [display](Car& car) {
            const std::shared_ptr<::Setup> target = ::Setup::createNew(display);
            // Only the LED groups, the three pages and News are handed over. Alert, Calm and the
            // received channels aren't listed, yet these cases expect no change, so copyComponents
            // has to bring along what the components depend on.
            std::vector<Item> components = car.info->getGroup(TID_LED_GROUP)->items();
            for (const uint16_t id : {1, 2, 3}) components.push_back(car.page(id).item());
            components.push_back(car.setup->findChannelItem("News"));
            EXPECT_TRUE(copyComponents(components, *target).empty());
            return target;
        };
    };
    const auto addOfAllKinds = [](Car& car) {
        // Called after a removal: the new channels must not be taken for the removed one by
        // references that still point to it. Such a mix-up would show as an unexpected entry.
        for (const ChannelKind kind : {ChannelKind::Scalar, ChannelKind::Logic, ChannelKind::Stopwatch})
            car.channels.createChannel(kind);
    };
    const std::string valueGauge = "Race gauge " + std::to_string(GAUGE_VALUE);
    const std::string pictureGauge = "Race gauge " + std::to_string(GAUGE_BITMAP);
    const Edit edits[] = {
        {"a channel is removed",
         edited([&](Car& car) {
             // Both goes dark although Speed is still there, because one term of its And is lost.
             // News changes to "Go", whose condition Calm depends on Water and not on Oil.
             car.channels.findByName("Oil")->remove();
             addOfAllKinds(car);
         }),
         {{"LEDs All Screens/Hot", ""},
          {"LEDs All Screens/Both", ""},
          {"Alert", ""},
          {"News", "Go"},
          {valueGauge, ""}},
         {"LED rule 'Hot'", "LED rule 'Both'", "Alert"}},
        {"the condition of a message is removed",
         edited([](Car& car) { car.channels.findByName("Alert")->remove(); }),
         {{"Alert", ""}, {"News", "Go"}, {"Pit on Alert", ""}},
         {"Notification 'News': Missing channel 'Alert'",
          "Pit: Event: Revert to previous screen (Missing channel 'Alert')"}},
        {"a logic channel is removed and made again",
         edited([](Car& car) {
             car.channels.findByName("Alert")->remove();
             const SetupUndoScope scope(*car.setup, "Make again");
             // The new channel has the same name and input, and the empty list of changes demands
             // that the message and the page's event work with it again.
             car.addLogic("Alert", "Oil");
         }),
         {},
         {}},
        {"a timer is removed",
         edited([&](Car& car) {
             car.channels.findByName(car.timer)->remove();
             addOfAllKinds(car);
         }),
         {{"Race key 1", ""}},
         {}},
        {"a channel is renamed",
         edited([](Car& car) { car.channels.renameChannel(*car.channels.findByName("Oil"), "Gear Oil"); }),
         {{valueGauge, "Gear Oil"}},
         {}},
        {"a timer is renamed",
         edited([](Car& car) { car.channels.renameChannel(*car.channels.findByName(car.timer), "Lap"); }),
         {{"Race key 1", "Lap : Toggle"}},
         {}},
        {"a page is moved",
         edited([](Car& car) { car.setup->part<Screen>().movePage(2, 5); }),
         {{"Test key 2", "Open screen 5: Pit"}},
         {}},
        {"a group is moved",
         edited([](Car& car) {
             const SetupUndoScope scope(*car.setup, "Move");
             // The new group has no rules, so it adds no entry. It takes index 1 and pushes Pit
             // lane on to 2; Slow must still light on page Pit alone.
             addLedGroup(*car.setup, "Other")->moveTo(1);
         }),
         {},
         {}},
        {"channels are moved",
         edited([](Car& car) {
             const SetupUndoScope scope(*car.setup, "Move");
             // Each move goes to the front, so the channels end up as Oil, Alert, News. What
             // refers to them must not depend on their places.
             for (const char* const name : {"News", "Alert", "Oil"})
                 car.setup->findChannelItem(name)->moveTo(0);
         }),
         {},
         {}},
        {"rules are copied",
         edited([](Car& car) {
             // The rules arrive in new groups with "(1)" added to the name. A copy of All Screens
             // isn't at index 0, so its places are listed page by page instead of as "everywhere".
             pasteLedRules(*car.setup, car.info->itemAt(TID_LED_GROUP, 0),
                           ledRulesToBytes(car.info->getGroup(TID_LED_GROUP)->items()));
         }),
         {{"LEDs All Screens (1)/Both", "RacePitTest"},
          {"LEDs All Screens (1)/Hot", "RacePitTest"},
          {"LEDs Pit lane (1)/Slow", "Pit"}},
         {}},
        {"a message is removed",
         edited(
             [](Car& car) { NotificationMessages(car.setup->findChannelItem("News")).removeMessages({0}); }),
         {{"News", "Go"}},
         {}},
        {"a picture is removed",
         edited([](Car& car) { car.setup->part<GraphicModel>().findGraphic("logo.png")->removeFromSetup(); }),
         {{pictureGauge, ""}},
         {"Graphic missing"}},
        {"its components are copied into a new setup", copiedInto(DISPLAY_JW6), {}, {}},
        {"its components are copied into a setup for another display", copiedInto(DISPLAY_WZN_510), {}, {}},
        {"it is converted for a display without such LEDs",
         [](Car& car) {
             std::vector<std::string> told;
             // The callback collects the converter's messages. The first has to name all the rules
             // that are given up, and at(0) throws if there is none.
             SetupConverter converter(*car.setup, DISPLAY_MVK4, true,
                                      [&](auto, const quor::String& text) { told.push_back(text.toUtf8()); });
             converter.convert(quor::WorkProgress());
             EXPECT_EQ(told.at(0), "LED rules can't be converted: Hot, Both, Slow");
             return converter.openResult();
         },
         {{"LEDs All Screens/Hot", ""}, {"LEDs All Screens/Both", ""}, {"LEDs Pit lane/Slow", ""}},
         {}},
        {"it is converted for another display with LEDs",
         [](Car& car) {
             SetupConverter converter(*car.setup, DISPLAY_WZN_510, true);
             converter.convert(quor::WorkProgress());
             return converter.openResult();
         },
         {},
         {}},
        {"the setup is written and read again",
         [](Car& car) {
             writeDisplaySetupXml(*car.setup, car.pathOf("setup.xml"));
             return readDisplaySetupXml(car.pathOf("setup.xml")).setup;
         },
         {},
         {}},
    };
    for (const Edit& edit : edits) {
        SCOPED_TRACE(edit.name);
        // A new car for each edit keeps the edits from adding up. Its effects are taken before the
        // edit, so the list only has to state the differences.
        Car car;
        Deeds expected = car.deedsOf(*car.setup);
        const std::shared_ptr<::Setup> other = edit.run(car);
        const ::Setup& result = other ? *other : *car.setup;
        // An empty text takes the entry out of the expectation, any other text adds or replaces
        // it. Erasing a name that isn't there does nothing, so the names must match those built by
        // addLights and addPage exactly.
        for (const auto& [what, deed] : edit.changed)
            deed.empty() ? void(expected.erase(what)) : void(expected[what] = deed);
        EXPECT_EQ(car.deedsOf(const_cast<::Setup&>(result)), expected);
        for (const char* const told : edit.told)
            EXPECT_TRUE(std::ranges::any_of(result.getSetupCheck().rows(), [&](const auto& message) {
                return message->message.toUtf8().find(told) != std::string::npos;
            })) << told;
    }
}

namespace {

/// A car in which `first` opens a screen while page 1 is shown, and `second` while page 2 is.
struct AlertCar : WholeSetup {
    AlertCar(const char* first, const char* second) {
        const SetupUndoScope scope(*setup, "Build");
        for (const auto& [name, pageId] : {std::pair(first, 1), {second, 2}}) {
            const Item alert = addChannel(*setup, ChannelKind::Logic, name);
            LogicConditionList(alert).setInput(0, receive((std::string(name) + " input").c_str()));
            KeypadEvents events(*setup);
            // The key belongs to this setup's channel, so the same alert may have another key in
            // another setup. The test below depends on pages being adapted to that.
            const uint8_t key = events.userEventForChannel(alert);
            events
                .findOrCreateKeypadEvent(uint16_t(pageId), EventEffectCode::OpenScreen, key,
                                         EventKind::OutputEvent, nullptr)
                ->insertValueT<uint16_t>(VID_COUNT, 3);
        }
    }

    // Lists the channels that raise events on a page, each followed by a semicolon. A page without
    // such events gives an empty text.
    static std::string raisedOn(uint16_t pageId, const std::shared_ptr<::Setup>& edited) {
        KeypadEvents events(*edited);
        std::string names;
        for (const Item& event : events.keypadEvents(pageId))
            for (const Item& channel : events.channelsOfKey(keyOf(*event)))
                names += channel->getUtf8String(VID_NAME) + ";";
        return names;
    }
};

} // namespace

TEST_F(DisplayPrograms, OpenScreensByTheSameChannelsAsInTheSetupThatAPageComesFrom) {
    // Oil is made first in the source but second in the target. A copied page that kept a key or
    // place instead of following the channel's name could end up being raised by Box.
    const AlertCar source("Oil", "Fuel"), target("Box", "Oil");
    const std::shared_ptr<::Setup> package = makeScreenPackage(*source.setup, 2);
    const auto copyOfTarget = [&](const std::function<void(::Setup&)>& edit) {
        const std::shared_ptr<::Setup> copy = target.setup->clone();
        edit(*copy);
        // Box belongs to page 1 of the target, so it must not turn up on page 2, whichever page
        // was edited.
        EXPECT_EQ(AlertCar::raisedOn(2, copy).find("Box"), std::string::npos);
        return copy;
    };
    const auto assign = [](ScreenPage& page, ::Setup& edited, uint16_t place) {
        LibraryPageAssignment(page, *edited.part<Screen>().page(place)).assign();
    };
    EXPECT_EQ(AlertCar::raisedOn(1, copyOfTarget([&](::Setup& copy) { assign(source.page(1), copy, 1); })),
              "Oil;");
    EXPECT_EQ(AlertCar::raisedOn(1, copyOfTarget([&](::Setup& copy) { assign(source.page(2), copy, 1); })),
              "")
        << "the target has no channel Fuel";
    EXPECT_EQ(AlertCar::raisedOn(
                  1, copyOfTarget([&](::Setup& copy) { copyComponents({source.page(1).item()}, copy); })),
              "Oil;");
    // Unlike the assignment above, which drops the event for want of Fuel, copying the page as a
    // component brings the channel with it. Page 1 isn't copied and keeps Box.
    const std::shared_ptr<::Setup> imported =
        copyOfTarget([&](::Setup& copy) { copyComponents({source.page(2).item()}, copy); });
    EXPECT_EQ(AlertCar::raisedOn(2, imported), "Fuel;") << "the channel comes along";
    EXPECT_EQ(AlertCar::raisedOn(1, imported), "Box;");
    EXPECT_TRUE(reopensUnmodified(*imported));

    const std::shared_ptr<::Setup> both = imported->clone();
    // Fuel now exists in the target, so assigning the page from the package keeps its event, even
    // at another place.
    assign(*package->part<Screen>().page(2), *both, 4);
    EXPECT_EQ(AlertCar::raisedOn(4, both), "Fuel;");
}

TEST_F(DisplayPrograms, LightTheSameLedsOnEveryRoadToAnotherDisplay) {
    constexpr uint16_t displays[] = {DISPLAY_JW6, DISPLAY_HFRW_43, DISPLAY_WZN_510, DISPLAY_WZN_700GT};
    const auto lightsOf = [](::Setup& lit) {
        auto& leds = lit.part<LEDSetup>();
        // The gauge type must suit the display before the program is built, and the lights are
        // read from the gauge only after that. The rules here have no terms, so the constant 0
        // serves for any channel.
        leds.changeType(leds.layout().ruleGaugeType);
        const SetupUndoScope scope(lit, "Save");
        LEDProgramBuilder(lit).build();
        return interpretLeds(*leds.ruleLedGauge(), [](const SetupItem&) { return 0; });
    };
    for (const uint16_t from : displays) {
        const WholeSetup car(from);
        const Item group = car.info->itemAt(TID_LED_GROUP, 0);
        const LedLayout& layout = *car.setup->getDisplayType().leds;
        SetupUndoScope scope(*car.setup, "A rule for each LED");
        for (const uint8_t led : layout.ruleEditable) {
            const Item condition =
                addLedRule(*group, layout.items[led].name.text())->itemAt(TID_CONDITION, 0);
            const Item state = condition->appendItem(TID_STATE);
            state->insertValueT<uint16_t>(VID_IDNUM, led);
            // An LED with a fixed colour gets that one, and the others get colour 1.
            state->insertValueT<uint16_t>(VID_FILL_COLOUR, layout.items[led].fixedColour.value_or(1));
            condition->getParent()->insertValueT<uint64_t>(VID_BITMASK_64, ledBit(led));
        }
        // Ends the undo step before the setup is converted, so that the rules are complete by
        // then.
        scope.end();
        for (const uint16_t to : displays) {
            if (to == from) continue;
            SCOPED_TRACE(displayTypeInfo(from).name + " to " + displayTypeInfo(to).name);
            SetupConverter converter(*car.setup, to, true);
            converter.convert({});
            const Lights expected = lightsOf(*converter.openResult());
            // The converted setup is the measure for the other two ways. Its size is checked
            // first, as rules lost in all three would otherwise compare as equal.
            EXPECT_EQ(expected.size(), layout.ruleEditable.size());
            const std::shared_ptr<::Setup> imported = ::Setup::createNew(to), pasted = ::Setup::createNew(to);
            // Only the rules are copied, without their group, so the new setup has to give them a
            // place itself.
            copyComponents(group->getGroup(TID_LED_RULE)->items(), *imported);
            EXPECT_EQ(lightsOf(*imported), expected);
            pasteLedRules(*pasted, pasted->getInfoItem()->itemAt(TID_LED_GROUP, 0),
                          ledRulesToBytes(group->getGroup(TID_LED_RULE)->items()));
            EXPECT_EQ(lightsOf(*pasted), expected);
        }
    }
}
