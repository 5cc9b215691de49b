/*
 * Checks that the readers of a channel go on getting the same values and results while the units
 * of this channel are renamed, converted, removed or brought back. ReadCar builds a setup in which
 * one received signal, Oil, feeds channels, gauges and events, and ComparedCar adds limits,
 * filters, a transmitted signal and a reader with input units of its own. Many tests write what
 * the readers get into a text, change units and compare the text again, often on a clone of the
 * setup too. For this, deeds sets values of Oil and reads what arrives, whereas comparisons sets
 * nothing and works with the value that is current. Both look items up in the setup that they are
 * given, so a clone can be compared with the setup it was made from.
 */
#include <functional>
#include <random>

#include "can/database/import_dbc.h"
#include "can/database/import_dbc_model.h"
#include "can/transmit/can_transmit_msg.h"
#include "checks/checked_setup.h"
#include "features/channels/editor/channel_conversion.h"
#include "features/logic/logic_condition_list.h"
#include "features/panels/event_manager_item.h"
#include "features/panels/page_select_channel.h"
#include "framework/base/numbers.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_values.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/maths_channel.h"
#include "setup/model/unit_preferences.h"
#include "setup/sensors/sensor_items.h"
#include "setup/sensors/sensor_types.h"
#include "support/ui_thread.h"

using quor::units::UnitID;
using Item = CheckedSetup::Item;

namespace {

/// One value is read in all ways in which its units count, and what the driver gets of it mustn't change.
struct ReadCar : CheckedSetup {
    // The work is split into several edits because later ones look up by name what earlier ones
    // create, such as "Text:Value" after "Text". hasPreferences goes to setAutoApply, so with
    // false the numbers are tested without preferred units being applied.
    explicit ReadCar(const char* units, bool hasPreferences = true) : CheckedSetup(DISPLAY_JW6) {
        preferences.setAutoApply(hasPreferences);
        edit([&] {
            CanSetupSignal signal = received("Oil");
            signal.scaling().setUnits(UnitID::fromText(units));
            const Item oil = item("Oil"), events = setup->getEventManagerItem();
            for (const auto& [tid, name] :
                 {std::pair(TID_INTEGRATOR, "Sum"), std::pair(TID_ETA_SSR, "Arrival"),
                  std::pair(TID_CASE, "Case"), std::pair(TID_MATHS, "Formula")})
                readers.emplace_back(channel(tid, name, oil), RID_INPUT);
            channel(TID_SCALAR, "Line", oil);
            // Line isn't listed in readers, as its result counts: three times the number it takes,
            // so 120 for 40. A reader that suddenly took converted numbers would show there at
            // once.
            setSensorMultiplier(*unshareSensor(*item("Line")), 3);
            // Events tell their inputs apart by number instead of having one RID_INPUT, which is
            // why readers holds pairs of an item and a reference number.
            for (const uint16_t number : {uint16_t(EventManagerItem::Input::Brightness), pageSelect}) {
                events->setReference(number, oil);
                readers.emplace_back(events, number);
            }
            const Item driver = gauge(GAUGE_PWM_DRIVER, "Pump", oil);
            // The gauge already gets Oil as its channel from the call above. RID_INPUT is a second
            // reference of the same item, and it is this one that goes into readers.
            driver->setReference(RID_INPUT, oil);
            readers.emplace_back(driver, RID_INPUT);
            const Item text = channel(TID_BIT_STRING, "Text", oil);
            // The limit lies between the 40 and 60 that deeds sets, so Low has to change from 1 to
            // 0. If value and limit were ever in different units, one of the two results would be
            // likely to flip.
            logic("Low", oil, Comparator::Less, 50);
        });
        MathsChannel(*item("Formula")).apply("$1 * 2");
        edit([&] { logic("Text Low", item("Text:Value"), Comparator::Less, 50); });
        // Kept in a member because tests read the maximum back: 100 is the number as entered, in
        // the units that Oil has at this moment.
        edit([&] { (bar = gauge(GAUGE_VT_BAR, "Bar", item("Oil")))->insertValueT<double>(VID_MAX, 100); });
    }

    double valueOf(const Item& channel) const { return getCurrentValue(*channel->getChannel()).toDouble(); }
    /// With a value on either side of the limits, which is sent in other units by that factor.
    std::string deeds(const ::Setup& car, double factor = 1) const {
        // For 40 and then 60 this appends what the readers take, and then the results of the named
        // channels. While Formula counts in the units as sent, 40 gives 80.000, Line gives 120.000
        // and Low gives 1.000. The last value set stays in the channel, so Oil is left at 60 times
        // the factor for whoever reads it next.
        std::string text;
        for (const int oil : {40, 60}) {
            const auto find = [&](const char* name) { return car.findChannelItem(name); };
            // The factor expresses the same physical value in the units that the signal has now:
            // 40 kPa for a signal that has come to be sent in bar needs 0.01 and is set as 0.4.
            setCurrentValue(*unifiedChannelOfItem(find("Oil"))->setupChannel(), oil * factor);
            for (const auto& [reader, number] : readers) {
                // Readers belong to the setup that was built first, while car may be a clone. So
                // just the name is taken from the reader, and the item itself is looked up in car,
                // first among the gauges of page 1 and then among the channels.
                const std::string name = reader->getUtf8String(VID_NAME);
                const Item gauge = getPageItem(car, 1)->findLocalUtf8(TID_GAUGE, VID_NAME, name);
                // What can't be found adds nothing to the text. A reader that got lost therefore
                // shows as a difference from the earlier text, not as a crash.
                if (const Item same = gauge ? gauge : find(name.c_str()))
                    text += quor::formatDouble(valueOf(same->getReference(number)), 'f', 3).toUtf8() + " ";
            }
            // "Smooth Low" exists in ComparedCar but not in ReadCar, where the lookup finds
            // nothing and the name is passed over.
            for (const char* const name : {"Formula", "Line", "Low", "Text Low", "Smooth Low"})
                if (const Item same = find(name))
                    text += quor::formatDouble(valueOf(same), 'f', 3).toUtf8() + " ";
        }
        return text;
    }

    // The initialisers of these members use the setup of the base, which is complete by then, and
    // the body of the constructor already needs pageSelect, preferences and readers.
    const uint16_t pageSelect = pageSelectReference(setup->getDisplayType());
    UnitPreferences& preferences = setup->part<UnitPreferences>();
    std::vector<std::pair<Item, uint16_t>> readers;
    Item bar;
};

/// How often each number is reached that is compared with a value, drawn over it or taken from it.
std::string comparisons(const ::Setup& car) {
    // The ratio of value to limit doesn't depend on units that share their zero: 60 kPa of 100 is
    // 0.600, and so is 0.6 bar of 1. It does change between °C and °F, as 60 of 100 becomes 140 of
    // 212, which is 0.660. Texts can therefore be compared across a change of proportional units,
    // but for temperatures the scale shown has to have the same zero again.
    std::string text;
    const auto compare = [&](const ChannelLimits& limits) {
        const Item value = car.getItemOfHandle(limits.reader.getReference(limits.reference).storeItem());
        // Limits without a source, or with one that has no channel, have nothing to be compared
        // with and are left out.
        if (!value || !value->getChannel()) return;
        // A value that isn't a number counts as 0, so that it gives a ratio instead of an error.
        const double reached = getCurrentValue(*value->getChannel()).tryDouble().value_or(0);
        // A factor is no point on the scale of the value, so its ratio to the value would say
        // nothing. A limit of zero, or one that isn't stored, divides by 0 and appears in the text
        // as what formatDouble makes of an infinity or NaN.
        for (const ChannelLimits::Number& number : limits.numbers)
            if (number.kind != ChannelLimits::Kind::Factor)
                text += std::to_string(number.vid) + ":" +
                        quor::formatDouble(reached / number.holder.getValueOr<double>(number.vid, 0), 'f', 3)
                            .toUtf8() +
                        " ";
    };
    // Outputs that are predefined or marked VID_AUTO are skipped. The program may add or drop such
    // items by itself, and then the text would differ although no limit of the user has changed.
    for (const uint16_t tid : {TID_LED_GROUP, TID_SCREEN_PAGES, TID_OUTPUT})
        for (const Item& item : car.getInfoItem()->getGroup(tid)->items())
            if (tid != TID_OUTPUT || !(item->isPredefined() || item->getBool(VID_AUTO, false)))
                forEachChannelLimits(item.get(), compare);
    return text;
}

// Adds numbers that have to be converted together with Oil, in many kinds of places: limiter,
// warning, gradient, light, filter, timer, table and gauges behind filters. The second parameter
// gives the units in which Taker wants its input, whatever Oil itself is shown in.
struct ComparedCar : ReadCar {
    explicit ComparedCar(const char* units = "pressure:kPa", const char* taken = "pressure:psi")
        : ReadCar(units) {
        edit([&] {
            const Item oil = item("Oil");
            // The format with one decimal has to follow the units too, and formatIn reads it back.
            // Limiter, warning and gradient use different numbers (50, 80 and 70), so each has a
            // ratio of its own and a mix-up can be seen.
            const Item number = gauge(GAUGE_VALUE, "Number", oil);
            number->changeString(VID_FORMAT, "###.#");
            number->insertValueT<double>(VID_LIMITER_START, 50);
            number->setReference(RID_WARNING_1_SOURCE, oil);
            number->insertValueT<double>(VID_WARNING_1_THRESHOLD, 80);
            number->appendItem(TID_COLOUR_GRADIENT)->insertValueT<double>(VID_MAX, 70);
            // The condition refers to Oil by reference number 1 and lights above 55, which again
            // lies between the two values that deeds sets.
            const Item light = ledRule("Light")->itemAt(TID_CONDITION, 0);
            light->setReference(1, oil);
            light->insertValueT<Comparator>(VID_COMPARATOR, Comparator::Greater);
            light->insertValueT<double>(VID_DOUBLE, 55);
            sensorOf(channel(TID_LIMIT_FILTER, "Smooth", oil))->insertValueT<double>(VID_MAX, 90);
            channel(TID_PERFORMANCE_TIMER, "Timer", oil)->insertValueT<double>(VID_HIGH, 65);
            const Item point = unshareSensor(*channel(TID_FUNCTION, "Curve", oil))->appendItem(TID_FT_IOPAIR);
            // Input and output of the only point get the same number, 75. If one of them is
            // converted and the other isn't, they no longer agree.
            for (const uint16_t vid : {VID_FTI_DOUBLE, VID_FTO_DOUBLE}) point->insertValueT<double>(vid, 75);
            CanTransmitMsg::createOnPort(*setup, {}, 0).addSignal().setSourceChannel(oil);
        });
        // These read Oil indirectly, by way of the filter Smooth or of a filter in the input chain
        // of the gauge. Their limits have to follow Oil's units although Oil isn't what they are
        // compared with directly. The edit comes second because Smooth is looked up by name.
        edit([&] {
            logic("Smooth Low", item("Smooth"), Comparator::Less, 50);
            gauge(GAUGE_VS_BAR, "Smooth Bar", item("Smooth"))->insertValueT<double>(VID_MAX, 85);
            const Item filtered = gauge(GAUGE_VS_BAR, "Filtered Bar", item("Oil"));
            filtered->insertValueT<double>(VID_MAX, 95);
            changeSensorType(*InputModifierChain(filtered, RID_CHANNEL).addFilter(), TID_AVERAGE);
        });
        // Taker is given its source before its input units, since the units describe how that
        // source is taken. It joins readers last, so its number ends the part of the text that
        // lists what readers take.
        UnifiedChannel& taker = add(ChannelKind::Scalar, "Taker");
        taker.setSource(RID_INPUT, channels.findByName("Oil"));
        taker.setInputUnits(UnitID::fromText(taken));
        edit([&] { setSensorMultiplier(*unshareSensor(*item("Taker")), 2); });
        readers.emplace_back(item("Taker"), RID_INPUT);
    }
    std::string all(const ::Setup& car) const {
        // Relies on the transmit message made in the constructor being the first one of the setup
        // and having a signal; at(0) throws otherwise. What is sent on the bus has to keep its
        // meaning as well, hence the number at the end.
        const CanTransmitSignal sent = CanTransmitMsg::listAll(car).at(0).signals().at(0);
        return deeds(car) + comparisons(car) +
               quor::formatDouble(valueOf(sent.item()->getReference(RID_INPUT)), 'f', 3).toUtf8();
    }
};

// Takes the value gauge found on page 1 and dereferences it unchecked, so the setup needs one.
// ComparedCar has "Number" for this.
quor::String formatIn(const ::Setup& car) {
    return getPageItem(car, 1)->findLocal<uint16_t>(TID_GAUGE, VID_GAUGE, GAUGE_VALUE)->getString(VID_FORMAT);
}

/// What a reader of its own that keeps a label is called; empty without one.
std::string labelledReader(const SetupItem& item) {
    // Searches depth first and stops at the first reference that stores units. One with number 2
    // below an item called "Both" gives "Both#2". Even a parent without a name gives "#2", so an
    // empty result can only mean that nothing was found.
    if (item.getTid() == TID_REFERENCE && (item.hasValue(VID_UNITS) || item.hasValue(VID_UNITS_OVERRIDE)))
        return item.getParent()->getUtf8String(VID_NAME) + "#" + std::to_string(item.getInteger(VID_RID));
    for (uint32_t at = 0; at < item.groupCount(); ++at)
        for (const Item& child : item.groupAt(at)->items())
            if (std::string found = labelledReader(*child); !found.empty()) return found;
    return {};
}

class InputsInOtherUnits : public UiThread {};

} // namespace

TEST_F(InputsInOtherUnits, AreTakenAsBefore) {
    // With 60 °C shown as 140 °F, Formula still has to give 120 and not 280, and the limit 50 of
    // Low has to become 122 for the same answer.
    ReadCar car("temperature:C");
    const std::string before = car.deeds(*car.setup);
    const Texts messages = messagesOf(*car.setup);
    for (const char* const units : {"temperature:F", "temperature:K", "temperature:C"}) {
        SCOPED_TRACE(units);
        EXPECT_TRUE(isOneUndoStep(*car.setup, [&] { car.preferences.setUnits(UnitID::fromText(units)); }));
        EXPECT_EQ(car.deeds(*car.setup), before);
        // The clone shows whether what keeps the readers right is part of the stored setup or
        // lives in memory alone.
        EXPECT_EQ(car.deeds(*car.setup->clone()), before) << "reopened";
        // Text goes on taking Oil in °C, so the value derived from it stays in °C, and so does the
        // limit of "Text Low", whatever is preferred for Oil.
        EXPECT_EQ(limitKind(car.item("Text:Value")).unit, UnitID::fromText("temperature:C"));
    }
    // The loop ends with °C, the units of the signal, so no message may be left over from the
    // detour.
    EXPECT_EQ(messagesOf(*car.setup), messages);
}

TEST_F(InputsInOtherUnits, AreTakenAsBeforeAfterAnyEdits) {
    // A fixed seed makes the sequence the same in each run, so a failure can be repeated. The
    // generator lives outside the loop, and so the five walks differ from one another.
    std::mt19937 random(1);
    const auto pick = [&] {
        const char* const all[] = {"temperature:C", "temperature:F", "temperature:K"};
        return UnitID::fromText(all[random() % std::size(all)]);
    };
    // Stops at the first failure, as later steps would only repeat it and make the trail longer.
    for (int walk = 0; walk < 5 && !HasFailure(); ++walk) {
        ReadCar car("temperature:C");
        const std::string before = car.deeds(*car.setup);
        const auto find = [&](const char* name) -> UnifiedChannel& { return *car.channels.findByName(name); };
        // Edits that may follow each other in any order without changing what the driver gets.
        // None of them changes what a raw number of the signal means: the sensor units are either
        // °C or none.
        const std::pair<const char*, std::function<void()>> edits[] = {
            {"preferred", [&] { car.preferences.setUnits(pick()); }},
            {"display units",
             [&] {
                 // Display units are chosen only while Oil has units of its own to convert from.
                 if (!find("Oil").sensorUnits().isEmpty()) find("Oil").overrideDisplayUnits(pick());
             }},
            {"no units",
             [&] {
                 // The counterpart to the guard above: the units aren't taken away while an
                 // override is in force.
                 if (find("Oil").unitsMode() != ChannelUnitsMode::Override) find("Oil").setSensorUnits({});
             }},
            {"units", [&] { find("Oil").setSensorUnits(UnitID::fromText("temperature:C")); }},
            {"pass through", [&] { find("Oil").setUnitsMode(ChannelUnitsMode::PassThrough); }},
            {"match", [&] { find("Oil").setUnitsMode(ChannelUnitsMode::Convert); }},
            {"kind",
             [&] {
                 const std::pair<const char*, ScalingKind> kinds[] = {{"Formula", ScalingKind::Maths},
                                                                      {"Line", ScalingKind::Linear},
                                                                      {"Text", ScalingKind::Text}};
                 const auto& [name, kind] = kinds[random() % std::size(kinds)];
                 // The detour by way of a function makes sure that a real conversion happens even
                 // if the channel already has the kind it is given next. Each name is paired with
                 // one fixed kind, so the channel always ends up as that.
                 convertChannel(find(name), ScalingKind::Function);
                 convertChannel(find(name), kind);
             }},
            {"undo", [&] { car.history.undo(), car.history.redo(); }},
        };
        std::string trail;
        for (int step = 0; step < 30 && !HasFailure(); ++step) {
            const auto& [name, run] = edits[random() % std::size(edits)];
            trail += std::string(" > ") + name;
            run();
            // Compared after every step and not just at the end, so the trail ends with the edit
            // that broke something.
            EXPECT_EQ(car.deeds(*car.setup), before) << trail;
        }
    }
}

TEST_F(InputsInOtherUnits, OfAScriptComeBackWithIt) {
    ReadCar car("pressure:kPa");
    car.preferences.setUnits(UnitID::fromText("pressure:bar"));
    UnifiedChannel &formula = *car.channels.findByName("Formula"),
                   &other = car.add(ChannelKind::Scalar, "Other");
    other.setSource(RID_INPUT, car.channels.findByName("Oil"));
    const std::string before = car.deeds(*car.setup);
    // Formula counts in kPa while Oil is shown in bar. The script goes away with the first
    // conversion and returns with the second, and the kPa have to return with it: at 60 kPa it
    // gives 120, but 1.2 if it took bar.
    for (const ScalingKind kind : {ScalingKind::Linear, ScalingKind::Maths})
        EXPECT_TRUE(isOneUndoStep(*car.setup, [&] { convertChannel(formula, kind); }));
    EXPECT_EQ(car.deeds(*car.setup), before);
    EXPECT_TRUE(formula.sensorUnits().isEmpty());
    // Other was given its source while Oil was shown in bar. With the conversion of Formula it has
    // to take over the units in which that conversion counts, or the two results would differ by a
    // factor of 100.
    EXPECT_TRUE(isOneUndoStep(*car.setup, [&] { shareConversion(other, formula); }));
    EXPECT_EQ(car.valueOf(other.item()), car.valueOf(formula.item()));
    EXPECT_EQ(car.deeds(*car.setup), before);
}

TEST_F(InputsInOtherUnits, KeepTheirNumbersUntilTheseHaveUnits) {
    // An empty string switches the preferences off altogether; the other two convert what is shown
    // once Oil has units.
    for (const char* const preferred : {"", "pressure:kPa", "pressure:psi"}) {
        SCOPED_TRACE(preferred);
        ReadCar car("", *preferred != 0);
        if (*preferred) car.preferences.setUnits(UnitID::fromText(preferred));
        const std::string before = car.deeds(*car.setup);
        const auto name = [&](const char* units) {
            // Naming the units also converts limits and inputs that depend on them. All of this
            // has to be undone together, so it must be a single step.
            EXPECT_TRUE(isOneUndoStep(*car.setup, [&] {
                car.channels.findByName("Oil")->setSensorUnits(UnitID::fromText(units));
            }));
        };
        // The limits were typed while Oil had no units, so they now count as bar. With kPa
        // preferred, the maximum of 100 becomes 10000, and the readers notice nothing.
        name("pressure:bar");
        EXPECT_EQ(car.deeds(*car.setup), before);
        EXPECT_EQ(car.deeds(*car.setup->clone()), before) << "reopened";
        const Texts messages = messagesOf(*car.setup);
        const double full = car.bar->getValueOr<double>(VID_MAX, 0);
        // A slip, and back.
        name("pressure:kPa");
        // With preferences the limits stay in the preferred units. Without them they follow the
        // channel's own units, here kPa.
        EXPECT_EQ(limitKind(car.item("Oil")).unit.toText().toUtf8(), *preferred ? preferred : "pressure:kPa");
        if (*preferred)
            EXPECT_EQ(car.bar->getValueOr<double>(VID_MAX, 0), full) << "what has units keeps them";
        EXPECT_NE(messagesOf(*car.setup), messages) << "the same numbers are other values now";
        name("pressure:bar");
        EXPECT_EQ(car.deeds(*car.setup), before);
        EXPECT_EQ(messagesOf(*car.setup), messages);
        EXPECT_EQ(car.bar->getValueOr<double>(VID_MAX, 0), full);
        name("");
        EXPECT_EQ(car.deeds(*car.setup), before) << "without units again";
        // Without preferences nothing had been converted, so the messages are the same as with
        // units. Otherwise the limits go back from the preferred units to those of the signal, and
        // that is told.
        EXPECT_EQ(messagesOf(*car.setup) == messages, !*preferred) << "converted limits are told";
        // 100 again, the number that was typed, because 10000 kPa are 100 bar.
        EXPECT_EQ(car.bar->getValueOr<double>(VID_MAX, 0), 100);
    }
}

TEST_F(InputsInOtherUnits, AreTakenAsBeforeWithoutUnitsAndWithTheSameAgain) {
    ReadCar car("pressure:kPa");
    car.preferences.setUnits(UnitID::fromText("pressure:bar"));
    // Direct is connected while Oil is shown in bar, and so takes 0.4 and 0.6, whereas Formula
    // from the constructor goes on with 40 and 60. Both kinds of reader have to survive the loss
    // of the units.
    car.edit([&] { car.readers.emplace_back(car.channel(TID_MATHS, "Direct", car.item("Oil")), RID_INPUT); });
    const std::string before = car.deeds(*car.setup);
    const double full = car.bar->getValueOr<double>(VID_MAX, 0);
    for (const char* const units : {"", "pressure:kPa"}) {
        car.channels.findByName("Oil")->setSensorUnits(UnitID::fromText(units));
        EXPECT_EQ(car.deeds(*car.setup), before) << units;
    }
    // Direct may have needed a note of its units while Oil had none. Now that Oil is shown in bar
    // again, none may be left.
    EXPECT_EQ(keptInputUnits(car.item("Direct"), RID_INPUT), UnitID());
    EXPECT_EQ(car.bar->getValueOr<double>(VID_MAX, 0), full);
    for (const std::string& message : messagesOf(*car.setup))
        EXPECT_EQ(message.find("has no units now"), message.npos);
}

TEST_F(InputsInOtherUnits, AreToldInOneLine) {
    ReadCar car("pressure:kPa");
    car.preferences.setUnits(UnitID::fromText("pressure:kPa"));
    const auto told = [&] {
        // Cuts 20 characters from "'Oil'" on, which is just enough for 'Oil' comes in "bar" and
        // stops after the n of "now" in the other message. A message with "no units" has to name
        // 'Oil', as substr throws otherwise.
        std::string lines;
        for (const std::string& message : messagesOf(*car.setup))
            if (message.find("'Oil' comes in \"") != message.npos || message.find("no units") != message.npos)
                lines += message.substr(message.find("'Oil'"), 20) + "|";
        return lines;
    };
    // A slip, no units for a moment, and back.
    for (const auto& [units, line] : {std::pair("pressure:bar", "'Oil' comes in \"bar\"|"),
                                      {"", "'Oil' has no units n|"},
                                      {"pressure:bar", "'Oil' comes in \"bar\"|"},
                                      {"", "'Oil' has no units n|"},
                                      {"pressure:kPa", ""}}) {
        car.channels.findByName("Oil")->setSensorUnits(UnitID::fromText(units));
        EXPECT_EQ(told(), line) << units;
    }
    // Undo passes through the same states backwards: first no units, then bar. The messages have
    // to follow the setup and not just the edits.
    for (const char* const line : {"'Oil' has no units n|", "'Oil' comes in \"bar\"|"}) {
        car.history.undo();
        EXPECT_EQ(told(), line);
    }
}

TEST_F(InputsInOtherUnits, ThatAreChosenAnewAreTakenAsTheyAreShown) {
    ReadCar car("pressure:kPa");
    car.edit([&] { car.channel(TID_MATHS, "Both"); });
    // The script uses Oil twice, by name and as $1, which gives Both two inputs, numbers 1 and 2.
    MathsChannel(*car.item("Both")).apply("'Oil' * $1");
    MathsChannel(*car.item("Both")).setInput("'Oil' * $1", 0, car.item("Oil"));
    const UnitID kPa = UnitID::fromText("pressure:kPa");
    car.preferences.setUnits(UnitID::fromText("pressure:bar"));
    const EventManagerItem events(*car.setup);
    const auto brightness = EventManagerItem::Input::Brightness;
    const auto kept = [&](const Item& reader, uint16_t number) { return keptInputUnits(reader, number); };
    EXPECT_EQ(kept(events.item(), uint16_t(brightness)), kPa);
    // Clearing the input and choosing Oil again is a new choice by the user, who sees bar at that
    // moment. So the kPa kept from before are dropped, for this input alone.
    for (const Item& oil : {Item(), car.item("Oil")}) car.edit([&] { events.setInput(brightness, oil); });
    EXPECT_EQ(kept(events.item(), uint16_t(brightness)), UnitID());
    EXPECT_EQ(kept(events.item(), car.pageSelect), kPa) << "which nobody has touched";

    // Here the same new choice doesn't drop the kPa. The other input of the script still counts in
    // them, and one formula must not mix 60 kPa with 0.6 bar of the same channel.
    for (const Item& oil : {Item(), car.item("Oil")})
        MathsChannel(*car.item("Both")).setInput("'Oil' * $1", 0, oil);
    for (const uint16_t number : {1, 2}) EXPECT_EQ(kept(car.item("Both"), number), kPa) << "in one script";
}

TEST_F(InputsInOtherUnits, StayTheSameForASignalThatIsToldInOtherUnits) {
    // Factor and units together say that the signal comes in bar instead of kPa. Between the two
    // calls the setup describes neither, for example 40 bar where 40 kPa were meant, and yet both
    // orders have to lead to the same result.
    for (const bool isFactorFirst : {true, false}) {
        ReadCar car("pressure:kPa");
        const std::string before = car.deeds(*car.setup);
        const CanSetupSignal signal(car.item("Oil"));
        const auto tellFactor = [&] { signal.scaling().setMultiplier(0.01); };
        if (isFactorFirst) tellFactor();
        signal.scaling().setUnits(UnitID::fromText("pressure:bar"));
        if (!isFactorFirst) tellFactor();
        EXPECT_EQ(car.bar->getValueOr<double>(VID_MAX, 0), 100);
        // The values are the same pressures as before: 40 kPa are now set as 0.4.
        EXPECT_EQ(car.deeds(*car.setup, 0.01), before);
    }
}

TEST_F(InputsInOtherUnits, AreTheSameByWayOfNoUnitsAsDirectly) {
    const std::pair<const char*, std::function<void(ComparedCar&)>> displays[] = {
        {"as they come", [](ComparedCar& car) { car.preferences.setAutoApply(false); }},
        {"preferred kPa",
         [](ComparedCar& car) { car.preferences.setUnits(UnitID::fromText("pressure:kPa")); }},
        {"preferred bar",
         [](ComparedCar& car) { car.preferences.setUnits(UnitID::fromText("pressure:bar")); }},
        {"overridden",
         [](ComparedCar& car) {
             car.channels.findByName("Oil")->overrideDisplayUnits(UnitID::fromText("pressure:psi"));
         }},
        {"passed through",
         [](ComparedCar& car) {
             car.channels.findByName("Oil")->setUnitsMode(ChannelUnitsMode::PassThrough);
         }},
    };
    // Goes through the model of the setup that it is given, so the same edit can be made in the
    // clone.
    const auto name = [](::Setup& car, const char* units) {
        const Item oil = car.part<UnifiedChannelModel>().findByName("Oil")->item();
        CanSetupSignal(oil).scaling().setUnits(UnitID::fromText(units));
    };
    for (const auto& [display, show] : displays) {
        // One car is led straight from one unit to the next, the other loses its units in between.
        // In the end they mustn't differ.
        ComparedCar direct, other;
        for (ComparedCar* const car : {&direct, &other}) {
            show(*car);
            // Connected after the display has been chosen, so Direct takes Oil as it is shown
            // then, unlike the readers from the constructor.
            car->edit([&] {
                car->readers.emplace_back(car->channel(TID_MATHS, "Direct", car->item("Oil")), RID_INPUT);
            });
        }
        std::string sent = "pressure:kPa";
        for (const char* const units : {"pressure:kPa", "pressure:bar", "pressure:kPa"}) {
            SCOPED_TRACE(std::string(display) + ": " + sent + " > none > " + units);
            const std::string before = other.all(*other.setup);
            EXPECT_TRUE(isOneUndoStep(*other.setup, [&] { name(*other.setup, ""); }));
            const std::shared_ptr<::Setup> reopened = other.setup->clone();
            // Opening a setup whose units are missing must not itself count as a change, or the
            // user would be asked to save something untouched.
            EXPECT_FALSE(reopened->isModified());
            for (const ::Setup* const car : {other.setup.get(), reopened.get()}) {
                EXPECT_EQ(other.all(*car), before) << "without units";
                // Without units Oil shows the number as it is sent, whatever was preferred. The
                // format has to fit that: 123.4 in kPa is 1.234 in bar, so the decimal point moves
                // by two places.
                EXPECT_EQ(formatIn(*car), sent == "pressure:bar" ? "#.###" : "###.#");
            }
            // In the first round the units don't change, so the direct car is left alone; naming
            // the same units again could hide a difference.
            if (units != sent) name(*direct.setup, units);
            sent = units;
            EXPECT_TRUE(isOneUndoStep(*other.setup, [&] { name(*other.setup, units); }));
            name(*reopened, units);
            for (const ::Setup* const car : {other.setup.get(), reopened.get()}) {
                EXPECT_EQ(other.all(*car), direct.all(*direct.setup));
                EXPECT_EQ(formatIn(*car), formatIn(*direct.setup));
            }
            // With the units back, references no longer need to store any of their own.
            EXPECT_EQ(labelledReader(*other.info), "");
        }
    }
}

// Numbers in °F go back into the °C that the channel gives, before these are called "Δ°C".
TEST_F(InputsInOtherUnits, StayTheSameWhenTheChannelsOwnUnitsAreOfAnotherQuantity) {
    const UnitID celsius = UnitID::fromText("temperature:C"), fahrenheit = UnitID::fromText("temperature:F");
    const UnitID difference = UnitID::fromText("temperature_diff:dC");
    for (const bool isPreferred : {true, false})
        for (const UnitID& shown : {difference, UnitID::fromText("temperature_diff:dF")}) {
            SCOPED_TRACE(shown.toText() + (isPreferred ? ", preferred" : ", chosen"));
            ComparedCar car("temperature:C", "temperature:C");
            UnifiedChannel& oil = *car.channels.findByName("Oil");
            const auto show = [&](const UnitID& units) {
                isPreferred ? car.preferences.setUnits(units) : oil.overrideDisplayUnits(units);
            };
            // Sets what is preferred for differences before anything is compared; the units for
            // temperatures are chosen separately by show.
            car.preferences.setUnits(shown);
            const std::string before = car.all(*car.setup);
            const auto expectTheSame = [&] {
                EXPECT_EQ(car.all(*car.setup), before);
                EXPECT_EQ(car.all(*car.setup->clone()), before) << "reopened";
                EXPECT_EQ(labelledReader(*car.info), "");
            };
            show(fahrenheit);
            // The limit 50 °C is shown as 122 °F by now. It has to become 50 again, while 122
            // taken as Δ°F would be about 67.8 Δ°C.
            EXPECT_TRUE(isOneUndoStep(*car.setup, [&] { oil.setSensorUnits(difference); }));
            expectTheSame();
            EXPECT_TRUE(isOneUndoStep(*car.setup,
                                      [&] { CanSetupSignal(car.item("Oil")).scaling().setUnits(celsius); }));
            // The text was first taken in °C, and the ratios of comparisons depend on the zero of
            // the scale, so °C has to be shown again before they can match.
            show(celsius);
            expectTheSame();
        }
}

// Somebody chose the wrong ones for a moment, while the value is shown in others.
TEST_F(InputsInOtherUnits, AreTheFirstOnesAgainWhenTheChannelIsCalledAsBefore) {
    const UnitID celsius = UnitID::fromText("temperature:C");
    for (const bool isReopened : {false, true}) {
        SCOPED_TRACE(isReopened);
        CheckedSetup car(DISPLAY_JW6);
        car.edit([&] { car.received("Oil").scaling().setUnits(celsius); });
        car.channels.findByName("Oil")->overrideDisplayUnits(UnitID::fromText("temperature:F"));
        car.edit([&] {
            const Item oil = car.item("Oil");
            car.channel(TID_MATHS, "Formula", oil);
            car.channel(TID_CASE, "Case", oil);
            setSensorMultiplier(*unshareSensor(*car.channel(TID_SCALAR, "Line", oil)), 3);
            CheckedSetup::sensorOf(car.channel(TID_LIMIT_FILTER, "Smooth", oil))
                ->insertValueT<double>(VID_MAX, 90);
            const Item bar = car.gauge(GAUGE_VT_BAR, "Bar", oil);
            bar->insertValueT<double>(VID_MIN, 0); // 100 / -0 is another value
            bar->insertValueT<double>(VID_MAX, 120);
        });
        // Formula is connected while Oil is shown in °F. At 100 °C it takes 212 and gives 0; if it
        // got °C it would give -112.
        MathsChannel(*car.item("Formula")).apply("$1 - 212");
        const auto values = [](const ::Setup& setup) {
            // Sets the value first, since comparisons uses the one that is current.
            setCurrentValue(*unifiedChannelOfItem(setup.findChannelItem("Oil"))->setupChannel(), 100);
            std::string text = comparisons(setup);
            for (const char* const name : {"Formula", "Line", "Smooth"})
                text += quor::formatDouble(
                            getCurrentValue(*setup.findChannelItem(name)->getChannel()).toDouble(), 'f', 3)
                            .toUtf8() +
                        " ";
            return text +
                   getCurrentValue(*setup.findChannelItem("Case")->getReference(RID_INPUT)->getChannel())
                       .toString()
                       .toUtf8();
        };
        const std::string before = values(*car.setup);
        const Texts messages = messagesOf(*car.setup);
        const auto call = [](::Setup& setup, const UnitID& units) {
            CanSetupSignal(setup.findChannelItem("Oil")).scaling().setUnits(units);
        };
        call(*car.setup, UnitID::fromText("temperature_diff:dC"));
        EXPECT_NE(messagesOf(*car.setup), messages);
        // The clone is taken while the wrong units are in place. What is needed to find the way
        // back therefore has to be stored in the setup and not only in its history.
        const std::shared_ptr<::Setup> setup = isReopened ? car.setup->clone() : car.setup;
        call(*setup, celsius);
        EXPECT_EQ(values(*setup), before);
        if (!isReopened) EXPECT_EQ(messagesOf(*setup), messages);
    }
}

// A database calls them as it likes, and the user names them.
TEST_F(InputsInOtherUnits, StayTheSameWhenUnitsThatNobodyKnowsAreNamed) {
    ComparedCar car("hPa abs.", "hPa abs.");
    const std::string before = car.all(*car.setup);
    EXPECT_TRUE(isOneUndoStep(*car.setup, [&] {
        CanSetupSignal(car.item("Oil")).scaling().setUnits(UnitID::fromText("pressure:mbar"));
    }));
    // Once the units are known, they can be converted to the preferred ones: 60 mbar are shown as
    // 6 kPa and the limit 100 as 10, so the ratio stays 0.600.
    EXPECT_EQ(car.channels.findByName("Oil")->displayUnits(), UnitID::fromText("pressure:kPa"));
    EXPECT_EQ(car.all(*car.setup), before);
    EXPECT_EQ(car.all(*car.setup->clone()), before) << "reopened";
    EXPECT_EQ(labelledReader(*car.info), "");
}

// By mistake, one after another, until the first ones are back.
TEST_F(InputsInOtherUnits, AreTheSameWhenTheFirstOutputUnitsComeBackByAnyWay) {
    const UnitID celsius = UnitID::fromText("temperature:C"), fahrenheit = UnitID::fromText("temperature:F");
    const UnitID difference = UnitID::fromText("temperature_diff:dC"), kPa = UnitID::fromText("pressure:kPa");
    // The ways mix scales of one quantity with other quantities, and put them in different orders,
    // because the numbers are converted in some steps and merely called something else in others.
    for (const std::vector<UnitID>& way : std::vector<std::vector<UnitID>>{{fahrenheit},
                                                                           {difference},
                                                                           {fahrenheit, difference},
                                                                           {difference, fahrenheit},
                                                                           {fahrenheit, kPa},
                                                                           {kPa, difference, fahrenheit}}) {
        quor::String trail = "C";
        ComparedCar car("temperature:C", "temperature:C");
        car.preferences.setUnits(celsius);
        const std::string before = car.all(*car.setup);
        const auto name = [&](const UnitID& units) {
            trail += " > " + units.toText();
            // After some steps the signal is found under "Oil:Sensor" and no longer under "Oil"
            // itself, so it has to be looked up anew each time.
            const Item sent = car.setup->findChannelItem("Oil:Sensor");
            const CanSetupSignal signal(sent ? sent : car.item("Oil"));
            EXPECT_TRUE(isOneUndoStep(*car.setup, [&] { signal.scaling().setUnits(units); }));
        };
        std::ranges::for_each(way, name);
        name(celsius);
        EXPECT_EQ(car.all(*car.setup), before) << trail;
        EXPECT_EQ(car.all(*car.setup->clone()), before) << "reopened, " << trail;
        // Messages about a change contain " now". With the first units back there is no change
        // left to tell.
        EXPECT_THAT(messagesOf(*car.setup), testing::Not(testing::Contains(testing::HasSubstr(" now"))))
            << trail;
    }
}

// The program has converted the numbers meanwhile.
TEST_F(InputsInOtherUnits, AreTheSameAfterSeveralOutputUnitsOfAnotherQuantity) {
    for (const std::vector<const char*>& way : std::vector<std::vector<const char*>>{
             {"distance:m", "distance:km"},
             {"distance:m", "temperature:F"},
             {"temperature:F", "distance:km", "distance:m", "pressure:kPa"}}) {
        ComparedCar car("temperature:C", "temperature:C");
        car.preferences.setUnits(UnitID::fromText("temperature:C"));
        // Unlike ComparedCar::all this includes the format of the gauge and leaves out the
        // transmitted number.
        const auto all = [&] {
            return car.deeds(*car.setup) + comparisons(*car.setup) + formatIn(*car.setup).toUtf8();
        };
        const std::string before = all();
        const auto name = [&](const char* units) {
            const Item sent = car.setup->findChannelItem("Oil:Sensor");
            CanSetupSignal(sent ? sent : car.item("Oil")).scaling().setUnits(UnitID::fromText(units));
        };
        std::ranges::for_each(way, name);
        name("temperature:C");
        EXPECT_EQ(all(), before) << way.front();
    }
}

TEST_F(InputsInOtherUnits, AreTheTypedOnesWhenTheFirstOutputUnitsComeBack) {
    ReadCar car("temperature:C");
    car.preferences.setUnits(UnitID::fromText("temperature:C"));
    const auto call = [&](const char* units) {
        const Item sent = car.setup->findChannelItem("Oil:Sensor");
        CanSetupSignal(sent ? sent : car.item("Oil")).scaling().setUnits(UnitID::fromText(units));
    };
    const LogicConditionList low(car.item("Low"));
    // The limit 50 °C first stays the same temperature, and is then turned into the 122 °F that
    // the channel claims to give before these are called Δ°C. Hence 122 below.
    for (const char* const units : {"temperature:F", "temperature_diff:dC"}) call(units);
    EXPECT_EQ(low.limit(0), 122);
    // Typed while the wrong units are in place. When °C comes back, this number has to stay 45, as
    // restoring the former 50 would throw away what the user entered. "Text Low", which nobody has
    // touched, does get its 50 back.
    low.setLimit(0, 45);
    call("temperature:C");
    EXPECT_EQ(low.limit(0), 45);
    EXPECT_EQ(LogicConditionList(car.item("Text Low")).limit(0), 50);
}

// As a database that calls its signals otherwise leaves them, until the user gives them the former names.
TEST_F(InputsInOtherUnits, AreTakenAsBeforeFromAChannelThatWasMissing) {
    const auto addSignal = [](::Setup& setup, const char* name) {
        {
            // The scope ends before the units are set, so the signal exists by itself first and
            // gets its units in a later edit, as with a user who does one after the other.
            const SetupUndoScope scope(setup, "Add signal");
            CanSetupSignal::createNamed(setup, 0, name);
        }
        CanSetupSignal(setup.findChannelItem(name)).scaling().setUnits(UnitID::fromText("pressure:kPa"));
    };
    const std::pair<const char*, std::function<void(::Setup&)>> ways[] = {
        {"another is renamed",
         [&](::Setup& setup) {
             addSignal(setup, "pOil");
             setup.part<UnifiedChannelModel>().findByName("pOil")->rename("Oil");
         }},
        {"a new one is added", [&](::Setup& setup) { addSignal(setup, "Oil"); }},
        {"a database has it",
         [](::Setup& setup) {
             ImportDbcModel model;
             // With factor 1 and offset 0 the raw number is the pressure in kPa, as in the other
             // two ways.
             model.loadText("BO_ 1 F: 8 X\n SG_ Oil : 0|16@1+ (1,0) [0|0] \"kPa\" X\n", "car.dbc");
             ImportDbc(model, 0, ImportDbcMode::Import, {nullptr, "Import", setup.shared_from_this()}).run();
         }},
    };
    for (const bool isReopened : {false, true})
        for (const auto& [way, bringBack] : ways) {
            SCOPED_TRACE(std::string(isReopened ? "reopened, " : "at once, ") + way);
            ComparedCar car("pressure:bar");
            car.edit(
                [&] { car.gauge(GAUGE_VALUE, "Plain", car.item("Oil"))->changeString(VID_FORMAT, "###"); });
            car.channels.findByName("Oil")->overrideDisplayUnits(UnitID::fromText("pressure:psi"));
            const std::string before = car.deeds(*car.setup);
            car.channels.findByName("Oil")->remove();
            // The clone is made while Oil is missing, so the readers have to find it again by what
            // the setup has stored about it.
            const std::shared_ptr<::Setup> setup = isReopened ? car.setup->clone() : car.setup;
            bringBack(*setup);
            // Oil was sent in bar and comes back in kPa, so 40 bar are set as 4000.
            EXPECT_EQ(car.deeds(*setup, 100), before);
            // The chosen psi went away with the channel, so the readers are told about the units
            // in which Oil is shown now.
            EXPECT_THAT(messagesOf(*setup), testing::Contains(testing::HasSubstr(
                                                "takes 'Oil' in \"kPa\" now, and no longer in \"psi\".")));
        }
}

TEST_F(InputsInOtherUnits, OfADifferenceAreToldAsItsOwnUnits) {
    for (const ScalingKind kind : {ScalingKind::Maths, ScalingKind::Linear}) {
        CheckedSetup car(DISPLAY_JW6);
        auto& preferences = car.setup->part<UnitPreferences>();
        UnifiedChannel& difference = car.add(ChannelKind::Scalar, "dT");
        difference.setSource(RID_INPUT, car.channels.findByName("Supply Voltage"));
        convertChannel(difference, kind);
        difference.setSensorUnits(UnitID::fromText("temperature:C"));
        Item bar;
        car.edit([&] {
            car.logic("High", car.item("dT"), Comparator::Greater, 10);
            bar = car.gauge(GAUGE_VT_BAR, "VT Bar: dT", car.item("dT"));
            bar->insertValueT<double>(VID_MAX, 150);
            bar->setReference(RID_WARNING_1_SOURCE, car.item("dT"));
            bar->insertValueT<Comparator>(VID_WARNING_1_COMPARATOR, Comparator::Greater);
            bar->insertValueT<double>(VID_WARNING_1_THRESHOLD, 100);
        });
        const Texts before = car.newMessages(*car.setup);
        // Going to the other preset and back must leave no message, even though limits were
        // converted twice.
        preferences.applyPreset(UnitPreferences::Preset::US);
        preferences.applyPreset(UnitPreferences::Preset::SI);
        EXPECT_EQ(car.newMessages(*car.setup), before);
        preferences.applyPreset(UnitPreferences::Preset::US);
        // If the preset shows °F, the limit 10 has become 50 by now. It has to be 10 again before
        // the units are called a difference, and likewise 150 and 100 on the bar.
        difference.setSensorUnits(UnitID::fromText("temperature_diff:dC"));
        EXPECT_EQ(CheckedSetup::conditionOf(car.item("High"))->getValueOr<double>(VID_DOUBLE, 0), 10);
        EXPECT_EQ(bar->getValueOr<double>(VID_MAX, 0), 150);
        EXPECT_EQ(bar->getValueOr<double>(VID_WARNING_1_THRESHOLD, 0), 100);
        Texts told = before;
        // The bar reads dT twice, as its channel and as the source of its warning, but gets one
        // line. The comparison below is exact apart from the order, so a second line would fail.
        for (const char* const reader : {"W: 'High'", "W+ 'Screen 1: VT Bar: dT'"})
            told.push_back(std::string(reader) + " takes 'dT' in \"Δ°C\" now, and no longer in \"°C\".");
        EXPECT_THAT(car.newMessages(*car.setup), testing::UnorderedElementsAreArray(told));
    }
}

TEST_F(InputsInOtherUnits, StayTheSameForAConversionThatFollowsItsUnits) {
    // Both limits are the same pressure: 0.5 V times 3 is 1.5 bar or 150 kPa.
    for (const auto& [preferred, limit] : {std::pair("pressure:kPa", 150.0), {"pressure:bar", 1.5}}) {
        SCOPED_TRACE(preferred);
        CheckedSetup car;
        car.setup->part<UnitPreferences>().setUnits(UnitID::fromText(preferred));
        car.edit([&] { car.channel(TID_SCALAR, "Oil", car.received("Volts").channelItem()); });
        UnifiedChannel& oil = *car.channels.findByName("Oil");
        oil.setSensorUnits(UnitID::fromText("pressure:bar"));
        car.edit([&] { setSensorMultiplier(*unshareSensor(*oil.item()), 3); });
        car.edit([&] { car.logic("Low", car.item("Oil"), Comparator::Less, limit); });
        const auto isLow = [&](double volts) {
            setCurrentValue(*unifiedChannelOfItem(car.item("Volts"))->setupChannel(), volts);
            return getCurrentValue(*car.item("Low")->getChannel()).toDouble();
        };
        // The factor 3 was set for bar, so it has to follow when the units change, to 300 for kPa.
        // At 0.4 V there are 1.2 bar, below the limit, and at 0.6 V there are 1.8, above it, in
        // whichever units they are expressed.
        for (const char* const units :
             {"pressure:bar", "", "pressure:kPa", "", "pressure:bar", "pressure:kPa"}) {
            oil.setSensorUnits(UnitID::fromText(units));
            EXPECT_EQ(isLow(0.4), 1) << units;
            EXPECT_EQ(isLow(0.6), 0) << units;
        }
    }
}

TEST_F(InputsInOtherUnits, StayTheSameForADatabaseThatForgetsUnits) {
    for (const char* const first : {"pressure:kPa", ""}) {
        ReadCar car(first);
        car.preferences.setUnits(UnitID::fromText("pressure:bar"));
        const std::string before = car.deeds(*car.setup);
        // The same database is imported with and without the unit in turn, so that each import
        // takes away or gives back what the one before left.
        for (const char* const unit : {"", "kPa", "", "kPa"}) {
            ImportDbcModel model;
            model.loadText("BO_ 1 F: 8 X\n SG_ Oil : 0|8@1+ (1,0) [0|0] \"" + std::string(unit) + "\" X\n",
                           "car.dbc");
            const UserTask task{nullptr, "Import", car.setup->shared_from_this()};
            EXPECT_TRUE(
                isOneUndoStep(*car.setup, [&] { ImportDbc(model, 0, ImportDbcMode::Replace, task).run(); }));
            EXPECT_EQ(car.deeds(*car.setup), before) << first << " > " << unit;
            EXPECT_EQ(car.deeds(*car.setup->clone()), before) << first << " > " << unit << ", reopened";
        }
    }
}

TEST_F(InputsInOtherUnits, AreTakenAsBeforeByEachKindOfSensorThatComputesWithThem) {
    std::vector<std::string> others;
    for (const SensorTypeInfo& type : sensorTypeTable()) {
        // Types without scaling, and filters, are left out.
        if (type.scalingKind == ScalingKind::None || type.isFilter) continue;
        CheckedSetup car(DISPLAY_JW6);
        car.edit([&] { car.received("Oil").scaling().setUnits(UnitID::fromText("temperature:C")); });
        const Item oil = car.item("Oil");
        Item reader;
        car.edit([&] {
            reader = car.channel(type.tid, "Reader", oil);
            // Number 2 is set even for types that have no such input, so that the loop below can
            // read both alike. These types are listed as exceptions.
            reader->setReference(2, oil);
        });
        car.channels.findByName("Oil")->overrideDisplayUnits(UnitID::fromText("temperature:F"));
        setCurrentValue(*oil->getChannel(), 40);
        // 40 °C would arrive as 104 if the reader took Oil as it is shown. What isn't exactly 40
        // is noted with the name of the type and the number of the input.
        for (const uint16_t number : {1, 2})
            if (getCurrentValue(*reader->getReference(number)->getChannel()).toDouble() != 40)
                others.push_back(std::string(type.name) + " " + std::to_string(number));
    }
    const std::vector<std::string> expected{
        // They go on in the units of their first input, or their table or factor is converted.
        "Scalar 1", "FunctionTable 1", "Text 1", "Freeze 1", "Distance 1", "If 1",
        // Only the change counts.
        "OnChange 1", "OnChange 2",
        // They have no such input.
        "Scalar 2", "FunctionTable 2", "BitString 2", "Text 2", "Freeze 2", "Distance 2", "ComString 1",
        "ComString 2", "CalibrationFactor 1", "CalibrationFactor 2", "Time 1", "Time 2", "CDTimer 1",
        "CDTimer 2", "Toggle 1", "Toggle 2", "TextHistory 1", "TextHistory 2"};
    // Works in one direction: a type that isn't listed makes the test fail, but a listed one that
    // does get 40 goes unnoticed.
    std::erase_if(others, [&](const std::string& input) { return std::ranges::count(expected, input) != 0; });
    EXPECT_THAT(others, testing::IsEmpty())
        << "A new kind that computes with the numbers of its inputs has the trait PlainInputs.";
}

// A tank of 60 L stays one, and a trip that begins at 10 km.
TEST_F(InputsInOtherUnits, FitTheNumbersFromWhichTripsCount) {
    const UnitID kilometres = UnitID::fromText("distance:km"), miles = UnitID::fromText("distance:mi");
    CheckedSetup car(DISPLAY_JW6);
    car.edit([&] { car.received("Way").scaling().setUnits(kilometres); });
    const Item way = car.item("Way");
    car.edit([&] {
        for (const auto& [tid, name] :
             {std::pair(TID_DIST_COUNTDOWN, "Left"), {TID_JW99_DISTANCE, "Trip"}, {TID_FUEL, "Tank"}}) {
            const Item trip = car.channel(tid, name, way);
            trip->insertValueT<double>(VID_RESET_VALUE, 10);
            trip->insertValueT<double>(VID_RESOLUTION, 1);
        }
        // The display's own ones
        for (const char* const name : {"CDTripRaw", "TotalTripRaw", "FuelTotal"}) {
            car.item(name)->setReference(RID_INPUT, way);
            car.item(name)->changeValueT<double>(VID_RESET_VALUE, 10);
            car.item(name)->changeValueT<double>(VID_RESOLUTION, 1);
        }
    });
    // Divides the numbers of a trip by what it takes as input. At 5 km, a reset value of 10 gives
    // 2.000 and a resolution of 1 gives 0.200; in miles all of them shrink by the same factor, so
    // the quotients stay.
    const auto comparable = [&](const ::Setup& setup) {
        std::string text;
        setCurrentValue(*unifiedChannelOfItem(setup.findChannelItem("Way"))->setupChannel(), 5);
        for (const char* const name : {"Left", "Trip", "Tank", "CDTripRaw", "TotalTripRaw", "FuelTotal"}) {
            const Item trip = primaryChannelItem(setup.findChannelItem(name));
            const double taken = getCurrentValue(*trip->getReference(RID_INPUT)->getChannel()).toDouble();
            for (const uint16_t vid : {VID_RESET_VALUE, VID_RESOLUTION})
                text += quor::formatDouble(trip->getValueOr<double>(vid, 0) / taken, 'f', 3).toUtf8() + " ";
        }
        return text;
    };
    const std::string before = comparable(*car.setup);
    EXPECT_EQ(before, "2.000 0.200 2.000 0.200 2.000 0.200 2.000 0.200 2.000 0.200 2.000 0.200 ");
    for (const UnitID& units : {miles, kilometres}) {
        EXPECT_TRUE(
            isOneUndoStep(*car.setup, [&] { car.channels.findByName("Way")->overrideDisplayUnits(units); }));
        EXPECT_EQ(comparable(*car.setup), before);
        EXPECT_EQ(comparable(*car.setup->clone()), before) << "reopened";
    }
    // Now the units of Way stay and those of Trip itself change. The quotients hold as long as the
    // numbers of Trip and its input are still in the same units.
    for (const UnitID& units : {miles, kilometres}) {
        EXPECT_TRUE(
            isOneUndoStep(*car.setup, [&] { car.channels.findByName("Trip")->setSensorUnits(units); }));
        EXPECT_EQ(comparable(*car.setup), before) << "in units of its own";
    }
}

TEST_F(InputsInOtherUnits, LeaveNoMoreGaugesBehindThatKeepFiltersRunning) {
    for (const bool isUsersOwn : {false, true}) {
        CheckedSetup car(DISPLAY_JW6);
        car.edit([&] { car.received("Oil").scaling().setUnits(UnitID::fromText("temperature:C")); });
        car.edit([&] {
            // A filter needs something that reads it in order to run, and a monitor gauge on the
            // page for all screens does that. The user can add it, or the program does so by
            // itself.
            const Item limit = car.channel(TID_LIMIT_FILTER, "Limit", car.item("Oil"));
            if (isUsersOwn) addMonitorChannel(limit);
        });
        const auto gauges = getPageItem(*car.setup, PAGE_ALL_SCREENS)->getGroup(TID_GAUGE);
        // Counted after the edit has ended, so a gauge that the program adds by itself is
        // included. Four changes of units must neither add to it nor leave old ones behind.
        const size_t before = gauges->items().size();
        for (const char* const units : {"temperature:F", "temperature:C", "temperature:F", "temperature:C"})
            EXPECT_TRUE(isOneUndoStep(*car.setup, [&] {
                car.channels.findByName("Oil")->overrideDisplayUnits(UnitID::fromText(units));
            }));
        EXPECT_EQ(gauges->items().size(), before);
        const Item gauge = findMonitorGauge(*car.item("Limit"));
        ASSERT_TRUE(gauge);
        // A gauge that the user added must not be turned into an automatic one, nor the other way
        // round, when the units change.
        EXPECT_EQ(gauge->getBool(VID_AUTO, false), !isUsersOwn);
    }
}
