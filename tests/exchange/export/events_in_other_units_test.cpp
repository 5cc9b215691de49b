/*
 * Builds a car whose events act on channels of many kinds, and checks that those events do the
 * same after display units change, after an export and after a setup, page or channel is copied,
 * converted or replaced. TriggeredCar makes the channels and events, and actionsIn turns the
 * events stored in a session into texts that name kinds of channels instead of the channels
 * themselves. The tests take such texts before a change and compare them with those read
 * afterwards. Both sides list the events in stored order, so a change of order fails as well.
 */
#include "checks/conversion/setup_converter.h"
#include "exchange/components/component_copy.h"
#include "exchange/export/device_image.h"
#include "exchange/export/export_setup.h"
#include "exchange/whole_setup.h"
#include "exchange/xml/display_setup_xml.h"
#include "features/events/event_effect_model.h"
#include "features/events/trigger_summary.h"
#include "screens/library/library_page_assignment.h"
#include "screens/library/screen_reduction.h"
#include "setup/channels/channel_units.h"
#include "setup/model/event_keys.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_file.h"
#include "setup/model/unit_preferences.h"
#include "setup/sensors/sensor_types.h"
#include "support/ui_thread.h"

// What resets, starts or freezes a channel must go on doing so, whatever the units in which it is shown. So
// must a channel that reports changes.

namespace {

using quor::String;
using quor::units::UnitID;
using Item = WholeSetup::Item;
using Texts = std::vector<std::string>;

const UnitID celsius = UnitID::fromText("temperature:C"), fahrenheit = UnitID::fromText("temperature:F");
// The order matters: actionsIn looks for the gauges that send channel events on the page given by
// the first entry, even while it reads the events of page 1.
constexpr uint16_t triggeredPages[] = {PAGE_ALL_SCREENS, 1};

/// Returns texts such as "Freeze : start" for what Up click and channels do, with the kinds of the channels.
Texts actionsIn(const Velmora5::Session& store) {
    const SetupItemAdaptor contents = Velmora5::getItemAt(store.root(), findInfoItemTid(store.root()), 0);
    // The gauges that raise events of channels are looked up on this page alone, whichever page
    // holds the event.
    const SetupItemAdaptor shared =
        VM5_findShallow(contents.storeItem(), TID_SCREEN_PAGES, VID_IDNUM, &triggeredPages[0]);
    // Two references lead from an item to the kind: first to its channel, then to the sensor of
    // that channel. The kind stays comparable between setups in which the channel has another name
    // or a separate item for its display units.
    const auto kindOfChannel = [](const SetupItemAdaptor& item, uint16_t number) {
        return std::string(sensorTypeInfoOf(item.getReference(number).getReference(RID_SENSOR)).name);
    };
    Texts actions;
    for (const uint16_t number : triggeredPages) {
        const SetupItemAdaptor page =
            VM5_findShallow(contents.storeItem(), TID_SCREEN_PAGES, VID_IDNUM, &number);
        for (const SetupItemAdaptor event : page.childRange(TID_KEYPAD_EVENT)) {
            const auto key = event.getValueOr<uint8_t>(VID_KEY_ID, EventKey::None);
            const SetupItemAdaptor gauge = VM5_findShallow(shared.storeItem(), TID_GAUGE, VID_KEY_ID, &key);
            // An event counts if it belongs to Up, or if a gauge on the shared page has the same
            // key and so raises it for a channel. Events of other keys are left out, so they can't
            // disturb the comparison.
            if (key != EventKey::Up && !gauge) continue;
            const auto effect = event.getValueOr<EventEffectCode>(VID_EVENT_TYPE, EventEffectCode::None);
            // The text starts with the kind of channel that raises the event, followed by the
            // effect and the kind it acts on. For Up there need not be a gauge, so the first
            // lookup can start from an empty item.
            actions.push_back(kindOfChannel(gauge, RID_INPUT) +
                              effectText(effect, kindOfChannel(event, RID_CHANNEL)).toUtf8());
        }
    }
    return actions;
}

/// A car with a channel of each kind on which events can act. Up click does all that there is to do, and a
/// channel that reports changes freezes another one.
struct TriggeredCar : WholeSetup {
    explicit TriggeredCar(const UnitID& shown = celsius) {
        {
            // The inner block ends this undo step before show() opens its own.
            const SetupUndoScope scope(*setup, "Build");
            CanSetupSignal::createNamed(*setup, 0, "Heat").scaling().setUnits(celsius);
            // Types without effects get no channel, as no event could act on them. The loop has to
            // run before the events of "Change" are made, because those look up "My Freeze", which
            // exists only once the type named "Freeze" has been added.
            for (const SensorTypeInfo& type : sensorTypeTable())
                if (!effectsOfChannel(type.tid, "").empty()) addTriggered(type);
            const Item change = add(TID_ON_CHANGE, "Change");
            setSensorUnits(*change, celsius);
            KeypadEvents events(*setup);
            // These events come after the Up clicks on both pages, so the event of "Change" is the
            // last one on its page. The test of the renamed channel relies on that.
            for (const uint16_t page : triggeredPages)
                events.findOrCreateKeypadEvent(page, EventEffectCode::Start,
                                               events.userEventForChannel(change), EventKind::OutputEvent,
                                               setup->findChannelItem("My Freeze"));
            // Names are kept rather than items, so that show() and items() also find channels that
            // were removed and added again.
            triggered.push_back("Change");
        }
        show(shown);
    }

    void addTriggered(const SensorTypeInfo& type) {
        const Item item = add(type.tid, "My " + std::string(type.name));
        triggered.push_back(item->getString(VID_NAME));
        // Each effect of the type is set on both pages, so a type with three effects gives six
        // events.
        for (const uint16_t page : triggeredPages)
            for (const EventEffectCode effect : effectsOfChannel(type.tid, ""))
                KeypadEvents(*setup).findOrCreateKeypadEvent(page, effect, EventKey::Up, EventKind::Click,
                                                             item);
    }
    // Makes a channel fed by "Heat", which therefore has to exist already. Callers hold an open
    // undo scope.
    Item add(uint16_t sensorTid, const String& name) const {
        const Item item = addChannelWithTID(*setup, sensorTid, name);
        item->setReference(RID_INPUT, setup->findChannelItem("Heat"));
        // Celsius is stored only for kinds that have units of their own. Kinds without units, or
        // that pass on those of their input, are left as they are.
        if (hasUnits(*item) && !isUnitsTransparent(*item)) setSensorUnits(*item, celsius);
        return item;
    }
    // One scope around all channels makes this a single undo step, which isOneUndoStep checks
    // later.
    void show(const UnitID& units) const {
        const SetupUndoScope scope(*setup, "Show");
        for (const String& name : triggered) channels.findByName(name)->overrideDisplayUnits(units);
    }
    std::vector<Item> items() const {
        std::vector<Item> found;
        for (const String& name : triggered) found.push_back(channels.findByName(name)->item());
        return found;
    }

    std::vector<String> triggered;
};

class EventsInOtherUnits : public UiThread {};

} // namespace

// Changes how the channels and their input are shown, and compares what events do in the open
// setup, in the exported image and in the texts for the user.
TEST_F(EventsInOtherUnits, ActOnTheChannelThatCountsOrFreezes) {
    TriggeredCar car;
    const auto showHeat = [&](const UnitID& units) {
        car.channels.findByName("Heat")->overrideDisplayUnits(units);
    };
    // The rows build on each other, as each edit stays in place for the next. After the fourth,
    // both the channels and "Heat" are in °F; the fifth puts only "Heat" back to °C.
    const struct {
        const char* name;
        std::function<void()> run;
    } edits[] = {
        {"the channels are shown in °F", [&] { car.show(fahrenheit); }},
        {"they are shown in °C again", [&] { car.show(celsius); }},
        {"their input is shown in °F", [&] { showHeat(fahrenheit); }},
        {"both are", [&] { car.show(fahrenheit); }},
        {"their input is shown in °C again", [&] { showHeat(celsius); }},
        {"other units are preferred",
         [&] {
             // Without this scope, each channel's change of mode and the preset would be steps of
             // their own, and the check for one undo step would fail.
             const SetupUndoScope scope(*car.setup, "Prefer");
             for (const Item& item : car.items()) setUnitsMode(*item, ChannelUnitsMode::Convert);
             car.setup->part<UnitPreferences>().applyPreset(UnitPreferences::Preset::US);
         }},
    };
    // Collects what a user reads, from both ends: from each event, and from the summary of each
    // effect on a channel.
    const auto tellEffects = [&] {
        Texts texts;
        for (const uint16_t page : triggeredPages)
            for (const Item& event : KeypadEvents(*car.setup).keypadEvents(page))
                texts.push_back(EventEffectEntry::ofEvent(event)->displayText(*car.setup).toUtf8());
        for (const Item& item : car.items())
            for (const EventEffectCode effect :
                 effectsOfChannel(item->getReference(RID_SENSOR)->getTid(), ""))
                texts.push_back(TriggerSummary(item, effect).summaryText().toUtf8());
        return texts;
    };
    // The reference is taken while everything is shown in °C, before the first edit.
    const Texts actions = actionsIn(car.setup->getSession()), effects = tellEffects();
    // Guards against comparing lists that are equal only because they are empty or nearly so.
    EXPECT_GT(actions.size(), 80u);
    for (const auto& edit : edits) {
        SCOPED_TRACE(edit.name);
        EXPECT_TRUE(isOneUndoStep(*car.setup, edit.run));
        EXPECT_EQ(actionsIn(car.setup->getSession()), actions);
        EXPECT_EQ(actionsIn(openDeviceImage(exportSetup(car.savedCopy()).image)), actions);
        EXPECT_EQ(tellEffects(), effects);
        // Undoing must leave the texts alone too. The redo then restores the edit, on which the
        // next row builds.
        car.history.undo();
        EXPECT_EQ(tellEffects(), effects);
        car.history.redo();
    }
}

// Runs each way in both directions of units. The car that receives something has the same names as
// the source but shows the other units, so an event that ends up at the wrong item gives another
// text.
TEST_F(EventsInOtherUnits, FindTheirChannelsOnAllWaysIntoASetup) {
    using Result = std::shared_ptr<::Setup>;
    const struct {
        const char* name;
        std::function<Result(TriggeredCar& from, TriggeredCar& to)> run;
    } ways[] = {
        {"in a file of an earlier version, where they act on the channels in other units",
         [](TriggeredCar& from, TriggeredCar&) {
             // The live check is off while the references are bent, so that the damage reaches the
             // saved file.
             from.setup->getSetupCheck().setLive(false);
             {
                 const SetupUndoScope scope(*from.setup, "Damage");
                 // Points each event that has a target at the channel item used for display. The
                 // texts can only match again if opening the file leads the references back.
                 for (const uint16_t page : triggeredPages)
                     for (const Item& event : KeypadEvents(*from.setup).keypadEvents(page))
                         if (const Item target = event->getReference(RID_CHANNEL))
                             event->setReference(RID_CHANNEL,
                                                 unifiedChannelOfItem(target)->displayChannel()->item());
             }
             return ::Setup::openShared(from.savedCopy());
         }},
        {"with copied channels",
         [](TriggeredCar& from, TriggeredCar& to) {
             // The target already has channels with these names, so the copies meet existing ones.
             copyComponents(from.items(), *to.setup);
             return to.setup;
         }},
        {"with a copied page",
         [](TriggeredCar& from, TriggeredCar& to) {
             LibraryPageAssignment(from.page(1), to.page(1)).assign();
             return to.setup;
         }},
        {"with a page from the library",
         [](TriggeredCar& from, TriggeredCar& to) {
             const Result package = makeScreenPackage(*from.setup, 1);
             LibraryPageAssignment(*package->part<Screen>().page(1), to.page(1)).assign();
             return to.setup;
         }},
        {"in an XML file",
         [](TriggeredCar& from, TriggeredCar&) {
             writeDisplaySetupXml(*from.setup, from.pathOf("setup.xml"));
             return readDisplaySetupXml(from.pathOf("setup.xml")).setup;
         }},
        {"in a setup that is converted for another display",
         [](TriggeredCar& from, TriggeredCar&) {
             std::string told;
             // The converter's messages are gathered, as a loss of events could also show up
             // there: none may mention "Events".
             SetupConverter converter(*from.setup, DISPLAY_JW32, true,
                                      [&](auto, const String& text) { told += text.toUtf8(); });
             converter.convert({});
             EXPECT_EQ(told.find("Events"), told.npos) << told;
             return converter.openResult();
         }},
        {"as the channels are removed, and come back",
         [](TriggeredCar& from, TriggeredCar&) {
             // Removal and return share one undo scope, and each channel comes back under its old
             // name before the next one goes.
             const SetupUndoScope scope(*from.setup, "Replace");
             for (const Item& item : from.items()) {
                 UnifiedChannel& channel = *unifiedChannelOfItem(item);
                 // Name, units and sensor type are read before remove(), after which the channel
                 // can't be asked any more.
                 const String name = channel.name();
                 const UnitID units = channel.displayUnits();
                 const uint16_t sensorTid = channel.sensorItem()->getTid();
                 channel.remove();
                 unifiedChannelOfItem(from.add(sensorTid, name))->overrideDisplayUnits(units);
             }
             return from.setup;
         }},
        {"as a channel shows texts for a while",
         [](TriggeredCar& from, TriggeredCar&) {
             // "My Freeze" is both a target of Up and the channel frozen by "Change", so both
             // sorts of events have to survive the change of type. It is looked up again for the
             // second change instead of keeping a reference across the first.
             from.channels.findByName("My Freeze")->changeSensorType(TID_COMSTR);
             from.channels.findByName("My Freeze")->changeSensorType(TID_FREEZE);
             return from.setup;
         }},
    };
    // The first element is a full std::pair so that the type of the list can be deduced; the
    // second may then be plain braces.
    for (const auto& [shownFrom, shownTo] : {std::pair(celsius, fahrenheit), {fahrenheit, celsius}})
        for (const auto& way : ways) {
            SCOPED_TRACE(way.name + (" from °" + shownFrom.unit.toUtf8()));
            TriggeredCar from(shownFrom), to(shownTo);
            // Read before the way runs, as some of the ways alter the source itself.
            const Texts expected = actionsIn(from.setup->getSession());
            EXPECT_EQ(actionsIn(way.run(from, to)->getSession()), expected);
        }
}

// The events on page 2 are a copy made before the renaming, so they must take up the new name as
// well. Copying that page into another car then has to bring the event of the channel as "Shift",
// although that car has its own "Change".
TEST_F(EventsInOtherUnits, FollowARenamedChannelAlsoOnACopyOfTheirPage) {
    const TriggeredCar car, other;
    LibraryPageAssignment(car.page(1), car.page(2)).assign();
    car.channels.findByName("Change")->rename("Shift");
    LibraryPageAssignment(car.page(2), other.page(1)).assign();
    // The last event is the one raised by the channel, as TriggeredCar adds it after the Up
    // clicks.
    const Item event = KeypadEvents(*other.setup).keypadEvents(1).back();
    EXPECT_EQ(channelOfEventKey(*other.setup, keyOf(*event)), "Shift");
}
