/*
 * Copies channels, screens, pictures, messages and LED rules from one setup to another and checks
 * what the target then holds. A TransferModel lists the components of a source in one folder per
 * kind and, if it is given a target, tells what would be new, replaced or impossible. Its checked
 * components go to copyComponents, which changes the target and returns messages about what was
 * lost, or to saveComponents, which writes them to a setup file. What is asked for replaces its
 * namesake in the target, while what is merely needed by it leaves the target's own version alone.
 * Many tests copy repeatedly to find duplicates, or wrap the copy in isOneUndoStep.
 */
#include "exchange/components/component_transfer.h"

#include "can/database/import_dbc.h"
#include "can/database/import_dbc_model.h"
#include "can/receive/can_port_setup.h"
#include "can/transmit/can_transmit_msg.h"
#include "can/transmit/can_transmit_signal.h"
#include "exchange/command_line/test_setup.h"
#include "exchange/components/component_copy.h"
#include "exchange/components/transfer_dialog.h"
#include "exchange/export/export_setup.h"
#include "exchange/export/stored_references.h"
#include "exchange/whole_setup.h"
#include "features/events/keypad_events.h"
#include "features/leds/led_rule_items.h"
#include "features/leds/led_rules_clipboard.h"
#include "framework/services/message_suppression.h"
#include "gauges/gauge_copy_data.h"
#include "logdata/logger/logger_channel.h"
#include "screens/library/dressed_page.h"
#include "screens/library/library_page_assignment.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_values.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/maths_channel.h"
#include "setup/model/item_references.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/model/unique_name.h"
#include "setup/model/unit_preferences.h"
#include "setup/sensors/sensor_items.h"
#include "support/edit_checks.h"
#include "support/modal_dialog_test.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/grid/tree_grid.h"
#include "widgets/windows/app.h"

namespace {

// Holds two setups: the inherited one, mostly the source, and "other", mostly the target. Some
// tests copy in the opposite direction or make further setups for particular displays.
class Components : public ModalDialogTest, protected WholeSetup {
  protected:
    // The dialog test changes the theme of the whole application, so it is set back here even if
    // that test fails halfway.
    ~Components() override { qwx::App::useTheme(qwx::ThemeMode::Native); }

    // Writes a model as one line for comparison, such as "Screens: Screen 1. Images: logo.png. ".
    // A model without components gives an empty text. Order counts, so a changed order of folders
    // or rows fails a test too.
    static std::string listed(const TransferModel& model) {
        std::string text;
        for (int kind = 0; kind < model.root()->childCount(); ++kind) {
            const auto& folder = *model.root()->child(kind);
            text += folder.value.text.toUtf8() + ":";
            for (int row = 0; row < folder.childCount(); ++row)
                text += " " + folder.child(row)->value.text.toUtf8();
            text += ". ";
        }
        return text;
    }
    using Texts = std::vector<std::string>;
    // Keeps just the texts of the messages, so that a whole log can be compared with a list of
    // literals.
    static Texts textsOf(const TransferLog& messages) {
        Texts texts;
        for (const TransferMessage& message : messages) texts.push_back(message.text.toUtf8());
        return texts;
    }
    // Counts the stored references that lead to no item. Tests compare the count with that of the
    // source, which may have some of its own, rather than with zero.
    static size_t brokenReferences(const ::Setup& checked) {
        return std::ranges::count(listStoredReferences(checked.getRoot()->storeItem()), nullptr,
                                  &StoredReference::target);
    }

    WholeSetup other;
};

} // namespace

// The longest way a component can go: from a setup to a file, from the file to another setup, and
// there once more over its own copy.
TEST_F(Components, LookTheSameInAnotherSetupAndGoWithOneUndo) {
    const std::shared_ptr<::Setup> source = createTestSetup(DISPLAY_JW6);
    saveComponents(*source, TransferModel(*source).checkedComponents(), pathOf("parts.jw6.qvn"));
    const std::shared_ptr<::Setup> file = ::Setup::openShared(pathOf("parts.jw6.qvn"));
    const TransferModel model(*file, setup.get());
    EXPECT_EQ(listed(model), listed(TransferModel(*source)));

    EXPECT_TRUE(isOneUndoStep(*setup, [&] { copyComponents(model.checkedComponents(), *setup); }));
    // Compares the looks of pages 1 to 15 one by one, with the id in the message of a failure.
    for (uint16_t id = 1; id < 16; ++id) EXPECT_TRUE(looks(*setup, id) == looks(*source, id)) << id;
    EXPECT_EQ(brokenReferences(*setup), brokenReferences(*source));
    EXPECT_TRUE(findMonitorGauge(*setup->findChannelItem("Test Message")));
    EXPECT_TRUE(reopensUnmodified(*setup));

    // Counted after the first copy. A second one that added channels instead of replacing them
    // would raise the number.
    const size_t channelCount = getChannelItems(*setup).size();
    copyComponents(model.checkedComponents(), *setup);
    EXPECT_EQ(getChannelItems(*setup).size(), channelCount) << "copying again replaces them";
    EXPECT_EQ(brokenReferences(*setup), brokenReferences(*source));
}

// Copying a page brings the channels and pictures it uses, also indirectly: the gauge reads
// "Doubled", which reads "Speed". A namesake in the target serves as it is, unless the channel
// itself is asked for.
TEST_F(Components, BringWhatTheyNeedAndLeaveWhatTheTargetHas) {
    const Item speed = receive("Speed"), doubled = addChannel(*setup, ChannelKind::Scalar, "Doubled");
    CanSetupSignal(speed).scaling().setMultiplier(3);
    CanSetupSignal(speed).setCanId(quor::CanId::standard(0x222));
    setSourceItem(doubled, RID_INPUT, speed);
    // Nothing on the page reads this channel, so it must not appear in the target's list.
    receive("Unused");
    addPicture("logo.png");
    setProperty(addGauge(GAUGE_BITMAP), "gauge/graphicInput", "logo.png");
    const Item gauge = addGauge(GAUGE_VALUE, "Doubled").item();
    {
        const SetupUndoScope step(*setup, "Filter");
        InputModifierChain(gauge, RID_CHANNEL).addFilter();
    }
    // The target's "Speed" has the multiplier 5 and the source's has 3, so the value tells which
    // of the two is in place.
    const CanSetupSignal own(other.receive("Speed"));
    own.scaling().setMultiplier(5);

    copyComponents({page(1).item()}, *other.setup);
    EXPECT_EQ(listed(TransferModel(*other.setup)),
              "Screens: Screen 1. Channels: Doubled. CAN Receive: Speed. Images: logo.png. ");
    EXPECT_EQ(own.scaling().multiplier(), 5);
    EXPECT_EQ(InputModifierChain(other.page(1).item()->itemAt(TID_GAUGE, 2), RID_CHANNEL).filters().size(),
              1u);

    // Now "Speed" is asked for by itself and replaces the target's: the multiplier goes from 5 to
    // 3 and the CAN id becomes 0x222.
    EXPECT_TRUE(isOneUndoStep(*other.setup, [&] { copyComponents({speed}, *other.setup); }));
    const CanSetupSignal replaced(other.setup->findChannelItem("Speed"));
    EXPECT_EQ(replaced.scaling().multiplier(), 3);
    EXPECT_EQ(replaced.canId(), quor::CanId::standard(0x222));
}

// Replacing a channel by one in other units must not change what its readers calculate. The speed
// comes in mph and replaces one in kph, which a scaled channel and a formula read, for two factors
// and two display units.
TEST_F(Components, LeaveTheResultsOfWhoReadsAReplacedChannel) {
    const auto unit = [](const char* text) { return quor::units::UnitID::fromText(text); };
    const auto receiveSpeed = [&](const WholeSetup& owner, const char* units, double factor) {
        const CanSetupSignal speed(owner.receive("Speed"));
        speed.scaling().setUnits(unit(units));
        speed.scaling().setMultiplier(factor);
        speed.unifiedChannel()->setUnitsMode(ChannelUnitsMode::PassThrough);
        return speed;
    };
    for (const double factor : {0.001, 0.002})
        for (const char* const shown : {"speed:kph", "speed:m/s"}) {
            const WholeSetup from, car;
            const CanSetupSignal imported = receiveSpeed(from, "speed:mph", factor);
            imported.timing().setInitialValueText("30");
            receiveSpeed(car, "speed:kph", 0.001).unifiedChannel()->overrideDisplayUnits(unit(shown));
            const Item line = addChannel(*car.setup, ChannelKind::Scalar, "Line"),
                       formula = addChannel(*car.setup, ChannelKind::Scalar, "Formula");
            setSourceItem(line, RID_INPUT, car.setup->findChannelItem("Speed"));
            setSensorMultiplier(*unshareSensor(*line), 3);
            unifiedChannelOfItem(formula)->changeSensorType(TID_MATHS);
            MathsChannel(*formula).apply("'Speed' * 2");
            // Sets the current value of "Speed" and returns what both readers make of it. The
            // channel is looked up anew each time because copying may have replaced its item.
            const auto resultsAt = [&](double value) {
                setCurrentValue(*unifiedChannelOfItem(car.setup->findChannelItem("Speed"))->setupChannel(),
                                value);
                const auto result = [](const Item& reader) {
                    // Ten times the value, rounded, compares to a tenth and so hides the small
                    // errors of converting units.
                    return std::lround(10 * getCurrentValue(*reader->getChannel()).toDouble());
                };
                return std::pair(result(line), result(formula));
            };
            const auto before = resultsAt(20);
            EXPECT_TRUE(isOneUndoStep(*car.setup, [&] {
                copyComponents({imported.channelItem()}, *car.setup);
                // 20 kph are about 12.43 mph. The new channel gets the same speed in its own unit,
                // so both readers must give the results they gave before.
                EXPECT_EQ(resultsAt(20 / 1.609344), before) << factor << shown;
            }));
            const Item speed = car.setup->findChannelItem("Speed");
            // The initial value belongs to the replaced channel itself and comes with the copy,
            // unlike the results of the readers.
            EXPECT_EQ(CanSetupSignal(speed).timing().initialValueText(), "30") << factor << shown;
        }
}

// A channel with texts offers its number under a name of its own, "Gear:Value". When such a
// channel replaces a plain number, the readers have to move to that name, and back when a plain
// number returns.
TEST_F(Components, LeaveANumberToItsReadersWhereTheirChannelGetsTexts) {
    const WholeSetup texts;
    const Item gear = texts.receive("Gear"), number = receive("Gear");
    unifiedChannelOfItem(gear)->changeSensorType(TID_BIT_STRING);
    const Item line = addChannel(*setup, ChannelKind::Scalar, "Line");
    setSourceItem(line, RID_INPUT, number);
    const Gauge& gauge = addGauge(GAUGE_VALUE, "Gear");
    WholeSetup numbers;
    numbers.receive("Gear");
    // The second round starts from the result of the first, so its readers stand at "Gear:Value"
    // and must come back to "Gear".
    for (const auto& [from, read] : {std::pair(&texts, "Gear:Value"), {&numbers, "Gear"}}) {
        EXPECT_TRUE(isOneUndoStep(
            *setup, [&, from = from] { copyComponents({from->setup->findChannelItem("Gear")}, *setup); }));
        for (const auto& [user, reference] : {std::pair(line, RID_INPUT), {gauge.item(), RID_CHANNEL}})
            EXPECT_EQ(user->getReference(reference), setup->findChannelItem(read)) << read << reference;
    }
}

// Here the readers are there before the channel and hold just its name. The arriving channel has
// texts, so the one that needs a number is sent to "Gear:Value", while the text gauge keeps
// "Gear".
TEST_F(Components, LeaveANumberToWhoeverWaitsForTheirTexts) {
    const Item gear = other.receive("Gear"), line = addChannel(*setup, ChannelKind::Scalar, "Line");
    unifiedChannelOfItem(gear)->changeSensorType(TID_BIT_STRING);
    const Gauge& text = addGauge(GAUGE_TEXT_INPUT);
    // Declaring the undo step in the if statement keeps it open for the loop and ends it right
    // after.
    if (const SetupUndoScope step(*setup, "Wait"); true)
        for (const auto& [user, number] : {std::pair(line, RID_INPUT), {text.item(), RID_CHANNEL}})
            setReferenceByName(*user, number, TID_OUTPUT, "Gear");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { copyComponents({gear}, *setup); }));
    EXPECT_EQ(getReferenceName(*line, RID_INPUT), "Gear:Value");
    EXPECT_EQ(getReferenceName(*text.item(), RID_CHANNEL), "Gear");
}

TEST_F(Components, ReadTheNumberWhereOnlyOneSetupHasTexts) {
    // The source has a plain number and the target texts, first in the same units and then with
    // converted ones. The last case is the reverse.
    for (const auto& [bringsTexts, isConverted] : {std::pair(false, false), {false, true}, {true, false}}) {
        const WholeSetup from, to;
        const Item gear = from.receive("Gear"), theirs = to.receive("Gear");
        if (isConverted) {
            unifiedChannelOfItem(gear)->setSensorUnits(quor::units::UnitID::fromText("speed:km/h"));
            unifiedChannelOfItem(gear)->overrideDisplayUnits(quor::units::UnitID::fromText("speed:mph"));
        }
        unifiedChannelOfItem(bringsTexts ? gear : theirs)->changeSensorType(TID_BIT_STRING);
        // The number's name in the source. The target has the other sort of channel, so the copies
        // must end up at the other name, which is "number" below.
        const Item read = from.setup->findChannelItem(bringsTexts ? "Gear:Value" : "Gear"),
                   next = addChannel(*from.setup, ChannelKind::Scalar, "Next"),
                   rule = addLedRule(*requireLedGroups(*from.setup)->itemAt(0), "High"),
                   shownRule = ledRulesOf(*from.addGauge(GAUGE_ONSCREEN_LED).item()).front();
        setSourceItem(next, RID_INPUT, read);
        // One rule belongs to the LEDs of the setup and one to a gauge on the screen, and both
        // compare the same number.
        if (const SetupUndoScope step(*from.setup, "Read"); true)
            for (const Item& each : {rule, shownRule})
                each->itemAt(TID_CONDITION, 0)->setReference(RID_INPUT, read);
        from.addGauge(GAUGE_VALUE, "Gear");
        from.addGauge(GAUGE_TEXT_INPUT)
            .item()
            ->setReference(RID_CHANNEL, from.setup->findChannelItem("Gear"));

        // Three ways lead into the target: copied components, pasted gauges and pasted LED rules.
        // Each must translate the name of the number.
        EXPECT_TRUE(isOneUndoStep(*to.setup, [&] { copyComponents({next, rule}, *to.setup); }));
        GaugeCopyData copied(from.page(1).gaugeModel().root().children());
        EXPECT_TRUE(isOneUndoStep(*to.setup, [&] { copied.paste(to.page(1).gaugeModel().root()); }));
        pasteLedRules(*to.setup, requireLedGroups(*to.setup)->itemAt(0), ledRulesToBytes({rule}));
        const char* const number = bringsTexts ? "Gear" : "Gear:Value";
        std::vector<Item> rules = ledRulesOf(*to.setup->getInfoItem());
        for (const auto& gauge : to.page(1).gaugeModel().root().children()) {
            std::ranges::copy(ledRulesOf(*gauge->item()), std::back_inserter(rules));
            if (gauge->item()->hasReference(RID_CHANNEL))
                EXPECT_EQ(getReferenceName(*gauge->item(), RID_CHANNEL),
                          gauge->item()->getInteger(VID_GAUGE) == GAUGE_VALUE ? number : "Gear");
        }
        EXPECT_EQ(getReferenceName(*to.setup->findChannelItem("Next"), RID_INPUT), number);
        // One rule was copied, one came inside the pasted LED gauge and one was pasted by itself.
        EXPECT_EQ(rules.size(), 3u);
        for (const Item& copy : rules)
            EXPECT_EQ(getReferenceName(*copy->itemAt(TID_CONDITION, 0), RID_INPUT), number);
    }
}

// A text history is used by a key event and a monitor gauge on the page of all screens. Both come
// along with the channel, and every further copy must replace them instead of adding to them.
TEST_F(Components, ReplaceTheEventsAndTheMonitorOfATextHistory) {
    UnifiedChannel& past = other.add(ChannelKind::Scalar, "Past");
    past.changeSensorType(TID_HISTORY_STRING);
    past.setSource(RID_INPUT, unifiedChannelOfItem(other.receive("Gear")));
    KeypadEvents(*other.setup)
        .findOrCreateKeypadEvent(PAGE_ALL_SCREENS, EventEffectCode::NextMessage, EventKey::Up,
                                 EventKind::Click, past.item());
    addMonitorChannel(past.item());
    const auto copiedUsers = [&] {
        copyComponents({past.item()}, *setup);
        // Counts the users that lie below the screen pages, which are the event and the gauge.
        // Users elsewhere in the setup don't count.
        return std::ranges::count_if(setup->findChannelItem("Past")->getReferrers(), [](const Item& user) {
            return user->findAncestorOfTid(TID_SCREEN_PAGES) != nullptr;
        });
    };
    for (int round = 0; round < 3; ++round) EXPECT_EQ(copiedUsers(), 2) << round;
}

TEST_F(Components, ReplaceTheTextsOfADatabaseWithTheirNumbers) {
    ImportDbcModel model;
    // The VAL_ line gives the signal texts for 0 and 1, so the import makes a channel with texts
    // and a number behind it.
    model.loadText("BO_ 1 F: 8 X\n SG_ Gear : 0|8@1+ (1,0) [0|0] \"\" X\nVAL_ 1 Gear 0 \"N\" 1 \"First\" ;\n",
                   "car.dbc");
    ImportDbc(model, 0, ImportDbcMode::Replace, {nullptr, "Import", other.setup}).run();
    addMonitorChannel(other.setup->findChannelItem("Gear"));
    const TransferModel components(*other.setup);
    EXPECT_EQ(listed(components), "CAN Receive: Gear. ");
    const SetupItem& gauges = *getPageItem(*setup, PAGE_ALL_SCREENS);
    const uint32_t before = gauges.itemCount(TID_GAUGE);
    for (int round = 0; round < 3; ++round) {
        copyComponents(components.checkedComponents(), *setup);
        // The monitor gauge adds one item in the first round. The later rounds replace it, so the
        // count stays at one more than before.
        EXPECT_EQ(gauges.itemCount(TID_GAUGE), before + 1) << round;
    }
}

TEST_F(Components, TellWhichScreensTheyReplace) {
    // The source has screens 1 and 2 and the target has screen 2 alone, so the first is new and
    // the second a replacement.
    for (const int id : {1, 2}) addGauge(GAUGE_SHAPE, nullptr, id);
    other.addGauge(GAUGE_SHAPE, nullptr, 2);
    const TransferModel model(*setup, other.setup.get());
    const auto& screens = *model.root()->child(0);
    EXPECT_EQ(screens.child(0)->value.status, "New");
    EXPECT_EQ(screens.child(1)->value.status, "Replaces existing");
}

// An output item on the page of all screens reads the channel without being one of its usual
// companions there. It must neither stop the copy nor cause a message.
TEST_F(Components, TakeAChannelThatAnotherOneOnThePageOfAllScreensReads) {
    const Item speed = receive("Speed");
    {
        const SetupUndoScope step(*setup, "Damage");
        const Item stray = getPageItem(*setup, PAGE_ALL_SCREENS)->appendItem(TID_OUTPUT);
        stray->insertValueT<uint16_t>(VID_GAUGE, GAUGE_HIDDEN);
        stray->setReference(RID_CHANNEL, speed);
    }
    EXPECT_EQ(textsOf(copyComponents({speed}, *other.setup)), Texts());
    EXPECT_TRUE(other.setup->findChannelItem("Speed"));
}

// The log rate belongs to the target. "Speed" is replaced but keeps the rate 3, while "Oil", which
// has no rate there, takes the 5 of the source.
TEST_F(Components, KeepTheLogRatesOfTheTarget) {
    // The type of the list is spelled out because "this" and "&other" are pointers to different
    // types, from which none could be deduced.
    for (const WholeSetup* const owner : std::initializer_list<const WholeSetup*>{this, &other})
        for (const char* const name : {"Speed", "Oil"}) owner->receive(name);
    const auto logged = [](const ::Setup& owner, const char* name) {
        return LoggerChannel(unifiedChannelOfItem(owner.findChannelItem(name)));
    };
    logged(*other.setup, "Speed").setRate(3);
    logged(*setup, "Oil").setRate(5);
    copyComponents(TransferModel(*setup).checkedComponents(), *other.setup);
    EXPECT_EQ(logged(*other.setup, "Speed").rate(), 3);
    EXPECT_EQ(logged(*other.setup, "Oil").rate(), 5) << "the target had no rate";
}

// Copies a page with gauges of many types to a new setup and compares the two drawn pictures. The
// export at the end shows that the copy can be stored for the display as well.
TEST_F(Components, GaugesOfEveryTypeLookTheSameOnACopiedPage) {
    DressedPage source;
    WholeSetup target(DISPLAY_JW6);
    EXPECT_TRUE(
        isOneUndoStep(*target.setup, [&] { copyComponents({source.page(2).item()}, *target.setup); }));
    EXPECT_TRUE(hasSamePixels(DressedPage::pictureOf(*target.setup->part<Screen>().page(2)),
                              DressedPage::pictureOf(source.page(2))));
    EXPECT_NO_THROW(exportSetup(target.savedCopy()));
}

// The target has another display, for which pictures are scaled. The second round must find the
// scaled pictures again, or each would be listed twice.
TEST_F(Components, BringScaledPicturesOnce) {
    addPicture("logo.png");
    addPicture("spare.png");
    setProperty(addGauge(GAUGE_BITMAP), "gauge/graphicInput", "logo.png");
    const WholeSetup small(DISPLAY_MVK35);
    const TransferModel model(*setup, small.setup.get());
    for (int time = 0; time < 2; ++time) {
        copyComponents(model.checkedComponents(), *small.setup);
        EXPECT_EQ(listed(TransferModel(*small.setup)), "Screens: Screen 1. Images: spare.png logo.png. ");
    }
}

// Both setups have a "lamp.png", but with a different picture: the red value is 10 in the source
// and 250 in the target. The selector must bring its own without changing the one that is there.
TEST_F(Components, BringASelectorWithItsOwnPictures) {
    const Item lamp = addChannel(*setup, ChannelKind::BitmapSelector, "Lamp");
    GraphicSourceInput& selector = *graphicSourceForChannel(lamp)->asInput();
    selector.setGraphic(0, &addPicture("lamp.png", 10));
    const Graphic& own = other.addPicture("lamp.png", 250);
    for (int time = 0; time < 2; ++time) {
        copyComponents({lamp}, *other.setup);
        const auto shown = graphicSourceForChannel(other.setup->findChannelItem("Lamp"))->graphicAt(0);
        ASSERT_TRUE(shown);
        EXPECT_EQ(shown->image().GetRed(0, 0), 10);
        EXPECT_EQ(own.image().GetRed(0, 0), 250);
        // One picture is the target's and one came with the selector. The second round must reuse
        // the latter, so the number stays at two.
        EXPECT_EQ(other.setup->part<GraphicModel>().rowCount(), 2);
    }
}

// A selector that was added beside its namesake would be called "Test Selector.1", so the absence
// of that name shows that it was replaced.
TEST_F(Components, BringScaledSelectorsOnce) {
    const std::shared_ptr<::Setup> source = createTestSetup(DISPLAY_JW6);
    const WholeSetup small(DISPLAY_MVK35);
    for (int time = 0; time < 2; ++time) {
        copyComponents(TransferModel(*source, small.setup.get()).checkedComponents(), *small.setup);
        EXPECT_FALSE(small.setup->findChannelItem("Test Selector.1"));
        EXPECT_TRUE(small.setup->findChannelItem("Test Selector:Value"));
        const std::string components = listed(TransferModel(*small.setup));
        // The next folder has to follow right after the two pictures, so a third picture behind
        // them would fail the comparison.
        EXPECT_NE(components.find("Images: test-0.png test-1.png. Image Selectors: "), std::string::npos)
            << components;
    }
}

// One setup converts the units of "Speed" and the other doesn't, in both directions. The page
// alone leaves the target's units, but asking for the channel brings those of the source.
TEST_F(Components, ReplaceChannelsWhoseUnitsOnlyOneSetupConverts) {
    const auto unitsOf = [](const ::Setup& owner) {
        return unifiedChannelOfItem(owner.findChannelItem("Speed"))->sensorUnits();
    };
    const auto mph = quor::units::UnitID::fromText("speed:mph"),
               kph = quor::units::UnitID::fromText("speed:kph");
    for (const bool sourceConverts : {true, false}) {
        const WholeSetup source, target;
        CanSetupSignal(source.receive("Speed")).scaling().setUnits(sourceConverts ? mph : kph);
        CanSetupSignal(target.receive("Speed")).scaling().setUnits(sourceConverts ? kph : mph);
        source.addGauge(GAUGE_VALUE, "Speed");
        // Stands on page 2, so that the copy of page 1 doesn't replace it and it can show what
        // happens to the target's own gauges.
        const Item shown = target.addGauge(GAUGE_VALUE, "Speed", 2).item();
        const quor::units::UnitID before = unitsOf(*target.setup);
        copyComponents({source.page(1).item()}, *target.setup);
        EXPECT_EQ(unitsOf(*target.setup), before) << "a page keeps the target's units";

        const TransferModel model(*source.setup, target.setup.get());
        EXPECT_EQ(listed(model), "Screens: Screen 1. CAN Receive: Speed. ");
        copyComponents(model.checkedComponents(), *target.setup);
        EXPECT_EQ(unitsOf(*target.setup), unitsOf(*source.setup));
        // Equal numbers of channels show that no helper of a conversion is left behind after the
        // replacement.
        EXPECT_EQ(getChannelItems(*target.setup).size(), getChannelItems(*source.setup).size());
        EXPECT_EQ(shown->getReference(RID_CHANNEL), target.setup->findChannelItem("Speed"));
    }
}

// Texts and pictures are chosen by comparing numbers that were written for one unit. A limit of
// 100 meant as kPa would be a hundred times too high if it were read as bar, so the copy must go
// on reading kPa although the target's "Oil" is in bar.
TEST_F(Components, KeepTheUnitsForWhichTextsWereWritten) {
    const auto kPa = quor::units::UnitID::fromText("pressure:kPa"),
               bar = quor::units::UnitID::fromText("pressure:bar");
    CanSetupSignal(receive("Oil")).scaling().setUnits(kPa);
    CanSetupSignal(other.receive("Oil")).scaling().setUnits(bar);
    for (const auto& [kind, name] : {std::pair(TID_BIT_STRING, "Alarm"), std::pair(TID_BITMAP_SEL, "Lamp")}) {
        const Item channel = addChannelWithTID(*setup, kind, name);
        channel->setReference(RID_INPUT, setup->findChannelItem("Oil"));
        EXPECT_TRUE(isOneUndoStep(*other.setup, [&] { copyComponents({channel}, *other.setup); }));
        EXPECT_EQ(inputKind(other.setup->findChannelItem(name)).unit, kPa) << name;
    }
}

// The names "CAN Tx1-1" and the like are given by number and say nothing about the content, so
// such messages are matched by their CAN id. Names that a user has chosen are matched as names.
TEST_F(Components, TellMessagesApartThatNobodyHasNamed) {
    const auto send = [](const WholeSetup& s, uint32_t id) {
        const CanTransmitMsg message = CanTransmitMsg::createOnPort(*s.setup, {}, 0);
        message.setCanId(quor::CanId::standard(id));
        return message;
    };
    const auto sent = [&] {
        std::string text;
        for (const CanTransmitMsg& message : CanTransmitMsg::listAll(*other.setup))
            text += message.name().toUtf8() + ": " + std::to_string(message.canId().number()) + ". ";
        return text;
    };
    send(other, 1);
    const CanTransmitMsg first = send(*this, 2), second = send(*this, 1);
    EXPECT_TRUE(
        isOneUndoStep(*other.setup, [&] { copyComponents({first.item(), second.item()}, *other.setup); }));
    // The message with id 1 replaces the one with id 1 in the target. The one with id 2 finds no
    // partner and is added under the next free name.
    EXPECT_EQ(sent(), "CAN Tx1-1: 1. CAN Tx1-3: 2. ");
    first.setName("Dash");
    second.setName("CAN Tx1-3");
    copyComponents({first.item(), second.item()}, *other.setup);
    // "Dash" is a real name and comes as a new message, although its id 2 is taken. The other one
    // bears a name like a generated one, so its id 1 still decides, and "CAN Tx1-3" keeps the id
    // 2.
    EXPECT_EQ(sent(), "CAN Tx1-1: 1. CAN Tx1-3: 2. Dash: 2. ");
}

TEST_F(Components, LeaveNoConversionsOfReplacedMessages) {
    CanSetupSignal(receive("Oil")).scaling().setUnits(quor::units::UnitID::fromText("pressure:bar"));
    const CanTransmitMsg message = CanTransmitMsg::createOnPort(*setup, {}, 0);
    {
        const SetupUndoScope step(*setup, "Signals");
        message.addChannelSignals(-1, std::vector{setup->findChannelItem("Oil")});
        // The channel is in bar and the signal sends psi, so a conversion is needed between them.
        // It must vanish together with the message when that is replaced.
        message.signalAt(0).setUnits(quor::units::UnitID::fromText("pressure:psi"));
    }
    const auto countChannels = [](const ::Setup& counted) { return getChannelItems(counted).size(); };
    // Hides the fixture's member of the same name, because this test needs a target with another
    // display.
    const WholeSetup other(DISPLAY_JW6);
    const TransferModel model(*setup, other.setup.get());
    copyComponents(model.checkedComponents(), *other.setup);
    const size_t count = countChannels(*other.setup);
    EXPECT_EQ(count, countChannels(*setup));
    // With the message replaced, a forgotten conversion would raise the number of channels above
    // that of the first copy.
    copyComponents(model.checkedComponents(), *other.setup);
    EXPECT_EQ(countChannels(*other.setup), count);
    EXPECT_EQ(CanTransmitMsg::listOnPort(*other.setup, 0).at(0).signalAt(0).sourceChannel(),
              other.setup->findChannelItem("Oil"));
}

// The channel is received in bar but shown in psi because the setup prefers that. A file with this
// one channel must show psi too, though it is opened apart from its source.
TEST_F(Components, AreShownInTheSameUnitsInTheirFile) {
    const auto psi = quor::units::UnitID::fromText("pressure:psi");
    setup->part<UnitPreferences>().setUnits(psi);
    CanSetupSignal(receive("Oil")).scaling().setUnits(quor::units::UnitID::fromText("pressure:bar"));
    const auto unitsIn = [](const ::Setup& shown) {
        return unifiedChannelOfItem(shown.findChannelItem("Oil"))->displayUnits();
    };
    // Makes sure that the preference works at all, since the comparison below would otherwise
    // prove nothing.
    ASSERT_EQ(unitsIn(*setup), psi);
    saveComponents(*setup, {setup->findChannelItem("Oil")}, pathOf("oil.jw6.qvn"));
    EXPECT_EQ(unitsIn(*::Setup::openShared(pathOf("oil.jw6.qvn"))), psi);
}

TEST_F(Components, IncludeLedRulesAndTellWhatADisplayCantTake) {
    const WholeSetup source(DISPLAY_WZN_510), target(DISPLAY_WZN_510), small(DISPLAY_JW24);
    // A new setup has a page and LED groups of its own, but nothing in them that is worth a
    // transfer.
    EXPECT_EQ(listed(TransferModel(*source.setup)), "");
    addLedRule(*addLedGroup(*source.setup, "Pit"), "Limiter");
    source.addGauge(GAUGE_SHAPE, nullptr, 40);
    copyComponents(TransferModel(*source.setup, target.setup.get()).checkedComponents(), *target.setup);
    EXPECT_EQ(listed(TransferModel(*target.setup)), "Screens: Screen 40. LEDs: Limiter. ");

    // Knowing the target, the model checks nothing that its display can't take. Here that is both
    // screen 40 and the LED rule.
    EXPECT_TRUE(TransferModel(*source.setup, small.setup.get()).checkedComponents().empty());
    const uint64_t before = treeHash(*small.setup);
    // A model without a target checks everything, so the copy itself has to refuse. The equal hash
    // shows that it leaves the target as it was.
    EXPECT_THROW(copyComponents(TransferModel(*source.setup).checkedComponents(), *small.setup),
                 quor::Exception);
    EXPECT_EQ(treeHash(*small.setup), before);
}

// LED rules are matched by name. "Pit" is replaced where it stands, "Regen" remains, and
// "Overspeed" is added at the end.
TEST_F(Components, LeaveTheLedRulesOfOtherNames) {
    const auto addRule = [](const WholeSetup& owner, const char* name, double limit) {
        const Item rule = addLedRule(*requireLedGroups(*owner.setup)->itemAt(0), name);
        const SetupUndoScope step(*owner.setup, "Limit");
        rule->itemAt(TID_CONDITION, 0)->changeValueT<double>(VID_DOUBLE, limit);
    };
    addRule(*this, "Overspeed", 1);
    addRule(*this, "Pit", 1);
    addRule(other, "Pit", 2);
    addRule(other, "Regen", 2);
    const TransferModel model(*setup, other.setup.get());
    EXPECT_EQ(listed(model), "LEDs: Overspeed Pit. ");
    EXPECT_EQ(model.root()->child(0)->child(0)->value.status, "New");
    EXPECT_EQ(model.root()->child(0)->child(1)->value.status, "Replaces existing");
    EXPECT_TRUE(
        isOneUndoStep(*other.setup, [&] { copyComponents(model.checkedComponents(), *other.setup); }));
    std::string rules;
    for (const Item& rule : ledRulesOf(*other.setup->getInfoItem()))
        rules += rule->getString(VID_NAME).toUtf8() + ": " +
                 std::to_string(int(rule->itemAt(TID_CONDITION, 0)->getValueOr<double>(VID_DOUBLE, 0))) +
                 ". ";
    // The number behind a name is the limit: 1 comes from the source and 2 from the target, so
    // "Pit: 1" shows that the rule was replaced.
    EXPECT_EQ(rules, "Pit: 1. Regen: 2. Overspeed: 1. ");
}

// LEDs follow either rules or the settings of an LED gauge. Bringing one sort to a setup that uses
// the other switches it over, and a message tells this only if something gets lost.
TEST_F(Components, TellWhenLedsFollowSomethingElse) {
    addLedRule(*requireLedGroups(*setup)->itemAt(0), "Overspeed");
    LEDSetup& leds = other.setup->part<LEDSetup>();
    leds.changeType(leds.layout().ledGaugeType);
    const WholeSetup fresh;
    // The first target has a rule to lose and the second has none, so the same copy gives one
    // message there and none here.
    const std::pair<const WholeSetup*, const WholeSetup*> ways[] = {{&other, this}, {&other, &fresh}};
    for (const auto& [from, to] : ways) {
        const TransferModel model(*from->setup, to->setup.get());
        EXPECT_EQ(listed(model), "LEDs: LEDs and Shift Lights. ");
        const bool hasRules = to != &fresh;
        const auto& row = model.root()->child(0)->child(0)->value;
        EXPECT_EQ(row.status, hasRules ? "Replaces existing" : "New");
        EXPECT_EQ(copyComponents({row.item}, *to->setup).size(), hasRules ? 1u : 0u);
        EXPECT_FALSE(to->setup->part<LEDSetup>().isRuleBased());
    }
    // The loop has switched this setup to settings. Switching back finds "Overspeed" again, which
    // shows that the rules were kept in the meantime.
    setup->part<LEDSetup>().changeType(leds.layout().ruleGaugeType);
    const TransferModel model(*setup, other.setup.get());
    EXPECT_EQ(listed(model), "LEDs: Overspeed. ");
    EXPECT_EQ(textsOf(copyComponents(model.checkedComponents(), *other.setup)),
              (Texts{"The LEDs follow rules now, and no longer their former settings."}));
    EXPECT_TRUE(leds.isRuleBased());
}

// What a display doesn't support is left out and named in a message, and the rest is still copied.
TEST_F(Components, TellWhatTheyNeedButTheDisplayHasNot) {
    const std::shared_ptr<::Setup> source = createTestSetup(DISPLAY_WZN_510);
    const WholeSetup target(DISPLAY_WZN_700);
    // The test depends on this display having no selectors, so it stops here if that ever changes.
    ASSERT_FALSE(target.setup->getDisplayType().supportsSensor(TID_BITMAP_SEL));
    const TransferModel model(*source, target.setup.get());
    const TransferLog messages = copyComponents(model.checkedComponents(), *target.setup);
    EXPECT_EQ(textsOf(messages), (Texts{"'Test Selector' is not supported by this display."}));
    EXPECT_GT(target.page(1).gaugeModel().allGauges().size(), 1u);
}

// What is free for a sensor on one display is an internal temperature on the other.
TEST_F(Components, WaitForTheSensorsOfTheirDisplay) {
    // The channel "A07 Raw" exists on every display used here, but it doesn't mean the same input
    // on all of them. Its name alone must therefore not connect the copy with the target's
    // channel.
    const WholeSetup wheel(DISPLAY_QHW_43);
    const Item sensor = wheel.setup->findChannelItem("A07 Raw"), rules = wheel.info->itemAt(TID_LED_GROUP, 0);
    const Item oil = addChannel(*wheel.setup, ChannelKind::Scalar, "Oil");
    setSourceItem(oil, RID_INPUT, sensor);
    Gauge& gauge = wheel.addGauge(GAUGE_VALUE, "A07 Raw");
    wheel.addGauge(GAUGE_VALUE, "Oil");
    const Item rule = addLedRule(*rules, "Hot");
    {
        const SetupUndoScope step(*wheel.setup, "Inputs");
        // The filter stands between the gauge and the channel, so the copy also has to deal with a
        // reference that isn't a direct one.
        InputModifierChain(gauge.item(), RID_CHANNEL).addFilter();
        rule->itemAt(TID_CONDITION, 0)->setReference(ledPatternReference, sensor);
    }
    // All the ways by which something that reads the input can reach another setup. They must
    // agree, so a new way belongs in this list.
    const std::pair<const char*, std::function<void(const WholeSetup&)>> ways[] = {
        {"a channel", [&](const WholeSetup& to) { copyComponents({oil}, *to.setup); }},
        {"a rule", [&](const WholeSetup& to) { copyComponents({rule}, *to.setup); }},
        {"a page", [&](const WholeSetup& to) { copyComponents({wheel.page(1).item()}, *to.setup); }},
        {"a page of the library",
         [&](const WholeSetup& to) { LibraryPageAssignment(wheel.page(1), to.page(1)).assign(); }},
        {"pasted gauges",
         [&](const WholeSetup& to) {
             GaugeCopyData(wheel.page(1).gaugeModel().allGauges()).paste(to.page(1).gaugeModel().root());
         }},
        {"pasted rules", [&](const WholeSetup& to) {
             pasteLedRules(*to.setup, to.info->itemAt(TID_LED_GROUP, 0), ledRulesToBytes({rule}));
         }}};
    for (const auto& [what, bring] : ways)
        for (const auto& [display, isSame] : {std::pair(DISPLAY_WZN_510, false), {DISPLAY_HFRW_43, true}}) {
            SCOPED_TRACE(what + std::string(isSame ? " to a display with the same input" : ""));
            const WholeSetup to(display);
            const Item own = to.setup->findChannelItem("A07 Raw");
            // Compared as a difference, since the target's own channel may have users before
            // anything is brought.
            const size_t before = own->getReferrers().size();
            bring(to);
            // On a display with the same input the copy reads the target's channel. On the other
            // one it waits for the name with the source's display added, so that it takes no wrong
            // sensor.
            EXPECT_EQ(own->getReferrers().size() > before, isSame);
            EXPECT_NE(isNameAwaited(*to.setup, "A07 Raw (QHW-43)"), isSame);
        }
}

TEST_F(Components, TellWhichPortTheyNeed) {
    const WholeSetup source(DISPLAY_JW6), small(DISPLAY_WZN_700);
    CanSetupSignal::createNamed(*source.setup, 1, "Speed");
    const TransferModel model(*source.setup, small.setup.get());
    // Ports are counted from 0 in the code and from 1 for the user, so port 1 of the source reads
    // as "CAN port 2".
    EXPECT_EQ(model.root()->child(0)->child(0)->value.status, "Needs CAN port 2");
}

// The target's display has neither a visibility input for this gauge nor latches for logic
// channels. Both are reported by name, and the channel comes without its latch.
TEST_F(Components, TellWhichAlarmsTheDisplayDoesntShow) {
    WholeSetup source(DISPLAY_JW6), target(DISPLAY_WZN8E);
    const auto low = source.add(ChannelKind::Logic, "OilLow").item();
    Gauge& text = source.addGauge(GAUGE_TEXT, nullptr, 3);
    {
        const SetupUndoScope step(*source.setup, "Alarm");
        low->insertValueT<uint8_t>(VID_LATCH, 1);
        text.item()->setReference(RID_VISIBILITY_INPUT, low);
    }
    EXPECT_EQ(textsOf(copyComponents({getPageItem(*source.setup, 3), low}, *target.setup)),
              (Texts{"Gauge Visibility Input can't be converted: " + text.name().toUtf8(),
                     "Latches of logic channels can't be converted: OilLow"}));
    EXPECT_FALSE(target.setup->findChannelItem("OilLow")->hasValue(VID_LATCH));
}

TEST_F(Components, AreCheckedInADialog) {
    // A setup without components returns at once with a message, so no dialog has to be answered
    // here. The channels must not be added before this line.
    EXPECT_EQ(exportSetupComponents(frame, setup).messages.at(0).text, "No components available to export.");
    receive("Speed");
    receive("RPM");
    other.receive("RPM");
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        // The theme is set before the colours are registered and the dialog is built, so that both
        // follow it.
        qwx::App::useTheme(mode);
        qwx::registerThemeColours();
        TransferDialog dialog(frame, *setup, other.setup.get());
        inNextDialog([&](wxDialog&) {
            settle();
            keepPicture(dialog, mode == qwx::ThemeMode::Dark ? "components_dark" : "components_light");
            const auto check = [&](const quor::ModelIndex& index, int state) {
                dialog.model.setValue(index, quor::ValueRole::CheckState, state);
            };
            const quor::ModelIndex folder = dialog.model.index(0, 0);
            // Unchecking the folder unchecks its rows as well, so the first accept has nothing to
            // work with, gives the message and leaves the dialog open.
            check(folder, 0);
            const quor::MessageSuppression quiet;
            dialog.accept();
            EXPECT_EQ(quor::MessageSuppression::lastMessage(), "Select at least one component.");
            check(dialog.model.index(1, 0, folder), 1);
            // One checked row is enough for its folder to count as checked, though "Speed" is
            // still unchecked.
            EXPECT_TRUE(dialog.model.rowAt(folder).isChecked);
            dialog.accept();
        });
        EXPECT_EQ(dialog.ShowModal(), wxID_OK);
        // The folder's own mark must not bring in "Speed": the result holds just the row that was
        // checked.
        EXPECT_EQ(dialog.model.checkedComponents(), std::vector{setup->findChannelItem("RPM")});
    }
}
