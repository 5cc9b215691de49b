#include "checks/reference_repairs.h"

#include <algorithm>
#include <bitset>
#include <cmath>
#include <map>
#include <ranges>
#include <set>

#include "checks/channel_graph.h"
#include "features/events/keypad_events.h"
#include "features/leds/led_setup.h"
#include "features/panels/pdu_model.h"
#include "framework/base/numbers.h"
#include "framework/base/string_list.h"
#include "framework/base/translate.h"
#include "graphics/bitmaps/graphic_source_input.h"
#include "maths/setup_script.h"
#include "setup/channels/channel_filter.h"
#include "setup/channels/channel_flags.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_values.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/logic_terms.h"
#include "setup/channels/setup_channel.h"
#include "setup/channels/signal_numbers.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/sensors/bit_string_table.h"
#include "setup/sensors/sensor_items.h"
#include "setup/sensors/sensor_properties.h"
#include "setup/sensors/sensor_types.h"
#include "setup/sensors/sensor_value_names.h"
#include "setup/store/setup_item_adaptor.h"

using quor::RCPtr;
using quor::String;
using quor::translate;

namespace {

/// What one channel needs for its kind of sensor.
class SensorInputCheck {
  public:
    SensorInputCheck(SetupCheckModel& model, RCPtr<SetupItem> item)
        : model(model), setup(model.getSetup()), channel(std::move(item)) {}

    void run() {
        const RCPtr<SetupItem> sensor = channel->getReference(RID_SENSOR);
        const uint16_t tid = sensor ? sensor->getTid() : 0;
        if (tid == TID_MATHS) checkMathChannel(*sensor);
        if (tid == TID_ALARM) checkLogicChannel(*sensor);
        if (tid == TID_ON_CHANGE && model.mayRepair()) checkEventMuxChannel();
        if (tid == TID_BITMAP_SEL) checkGraphicSelector(*sensor);
        if (tid == TID_BIT_STRING) checkTexts(*sensor);
        if (tid == TID_BITMASK) checkMask(*sensor);
        if (tid == TID_USER_MODIFIER) checkLimitsOfFactor();
        if (tid == TID_PDU_CONTROL) checkPowerOutput();
        if (!channel->isValid()) return;

        // These hold also when the sensor is gone.
        const uint16_t recorded = getReferenceTid(*channel, RID_SENSOR);
        if (recorded == TID_MAX || recorded == TID_MIN || recorded == TID_AVERAGE) checkResettableFilter();
        if (recorded == TID_AUDIO_CONTROL) checkAudioControl();
        if (recorded == TID_VALUE_OUT_OF_RANGE) checkErrorText();
        if (recorded == TID_LIMIT_FILTER) checkRejectedValues();
        if (recorded == TID_TIME_FILTER_SSR) checkRollingPeriod();
        checkHasInputs(recorded);
        checkSensorSupported(recorded);
        if (recorded == TID_COMSTR) checkEcuText();
    }

  private:
    RCPtr<SetupItem> shownItem() const { return findShownItem(channel); }
    String name() const { return itemDisplayName(*shownItem()); }

    /// Many gauges have the same name.
    String nameWithPage() const {
        const RCPtr<SetupItem> shown = shownItem();
        return shown->getTid() == TID_GAUGE ? pageDisplayName(*shown->getParent()) + ": " + name() : name();
    }

    /// Nobody can complete what the program has made.
    bool isUsersOwn() const {
        return !channel->isPredefined() && !channel->getBool(VID_AUTO, false) &&
               !channel->getBool(VID_HIDDEN, false);
    }

    /// A channel without inputs raises nothing. Whether it had events, and is gone with them.
    bool removeWithItsEvents() {
        if (!model.mayRepair() || !KeypadEvents::removeEventGauges(*channel)) return false;
        channel->removeReferrers();
        channel->remove();
        return true;
    }

    /// The display goes on with the formula before. Scripts of older programs were written in other ways.
    static String findScriptProblem(const SetupItem& sensor) {
        const String script = sensor.getString(VID_MATH_FUNCTION_SRC);
        if (script.empty()) return {};
        const qtr::MathParseResult result = qtr::parseSetupScript(script, qtr::ChannelNames::Allowed).result;
        return result.ok ? String() : result.message;
    }

    void checkMathChannel(SetupItem& sensor) {
        const auto terms = std::ranges::count_if(sensor.getGroup(TID_GROUP)->items(), [](const auto& step) {
            return step->template getValueTP<uint16_t>(VID_OPERATOR) == 0;
        });
        const auto valid = std::ranges::count_if(getReferenceNumbers(*channel), [&](uint16_t number) {
            return number <= terms && channel->getReference(number);
        });
        const String problem = findScriptProblem(sensor);
        if (!problem.empty())
            model.addError(
                translate("Math channel \"%1\" has an error in its formula: %2").arg(name()).arg(problem),
                channel, false);
        const String ignored = qtr::warningOfScript(sensor.getString(VID_MATH_FUNCTION_SRC));
        if (!ignored.empty())
            model.addWarning(translate("Math channel \"%1\": %2").arg(name()).arg(ignored), channel, false);
        if (terms == 0 && problem.empty()) {
            const String former = name();
            if (removeWithItsEvents())
                model.addInfo(translate("Removed empty event mux channel \"%1\".").arg(former), {});
            else
                model.addError(
                    translate("Math channel \"%1\" does not use any inputs in its definition.").arg(former),
                    channel, false);
        } else if (valid != terms && problem.empty()) { // the page shows the inputs of the script
            model.addError(
                translate("Math channel \"%1\" has invalid inputs expected %2, got %3 consecutive inputs. "
                          "Choose a channel for each input that its formula uses.")
                    .arg(name())
                    .arg(terms)
                    .arg(valid),
                channel, false);
        }
    }

    void checkLimitsOfFactor() {
        CalibrationFactorSensorProperties factor;
        const auto value = [this](auto field) {
            field.load(*channel);
            return field.value();
        };
        const double initial = value(factor.initialValue);
        if (value(factor.appliesLimits) &&
            !(initial >= value(factor.minimum) && initial <= value(factor.maximum)))
            model.addWarning(
                translate("The initial value of \"%1\" is not between its minimum and its maximum.")
                    .arg(name()),
                shownItem(), false);
    }

    void checkLogicChannel(SetupItem& sensor) {
        const uint32_t rows = sensor.itemCount(TID_GROUP);
        if (rows == 0 && !isShiftLightChannel(channel))
            model.addWarning(translate("Logic Channel \"%1\" has no conditions.").arg(name()), channel,
                             false);
        if (model.mayRepair()) {
            repairLogicOperators(sensor);
            removeSurplusInputs(rows);
        }
        const auto valid = std::ranges::count_if(getReferenceNumbers(*channel), [&](uint16_t number) {
            return number <= rows && channel->getReference(number);
        });
        if (valid == rows) return;
        if (switchOffShiftLight())
            model.addWarning(translate("Removed invalid shift lights."), {}, true);
        else if (!isShiftLightChannel(channel))
            model.addError(translate("Logic Channel \"%1\" has invalid inputs.").arg(name()), channel, false);
    }

    /// Each condition but the last is joined to the next one.
    void repairLogicOperators(SetupItem& sensor) {
        const std::vector<RCPtr<SetupItem>> rows = sensor.getGroup(TID_GROUP)->items();
        bool isFixed = false;
        for (const RCPtr<SetupItem>& row : rows) {
            if (row == rows.back())
                isFixed |= row->changeValueT<LogicOperator>(VID_LOGIC, LogicOperator::None);
            else if (row->getValueOr<LogicOperator>(VID_LOGIC, LogicOperator::None) == LogicOperator::None)
                isFixed |= row->insertValueT<LogicOperator>(VID_LOGIC, LogicOperator::And);
        }
        if (isFixed)
            model.addWarning(translate("Fixed invalid logic operators on logic channel \"%1\".").arg(name()),
                             channel, true);
    }

    void removeSurplusInputs(uint32_t rows) {
        std::bitset<RID_LAST_INPUT + 1> seen;
        bool isFixed = false;
        for (const RCPtr<SetupItem>& reference : channel->getGroup(TID_REFERENCE)->items()) {
            const auto number = reference->getValueOr<uint16_t>(VID_RID, 0);
            if (!isInputNumber(number)) continue;
            if (seen[number] || (number > rows && channel->getReference(number))) {
                reference->remove();
                isFixed = true;
            }
            seen.set(number);
        }
        if (isFixed)
            model.addWarning(translate("Fixed input references on logic channel \"%1\".").arg(name()),
                             channel, true);
    }

    /// Whether the channel was that of a shift light, and is gone. One that waits for a missing channel keeps
    /// its limit.
    bool switchOffShiftLight() {
        const std::string stored = channel->getUtf8String(VID_NAME);
        const std::shared_ptr<LEDSetup> leds = setup.findPart<LEDSetup>();
        if (!leds || !model.mayRepair() || !stored.starts_with("Auto_Shift_Light_") ||
            findLostChannel(*channel, RID_INPUT))
            return false;
        for (const DisplayLED& led : leds->layout().items)
            if (led.channel == stored) leds->setShiftLightAlarm(led, 0, nullptr);
        return !channel->isValid();
    }

    void checkEventMuxChannel() {
        // Inputs that lead back here would be cut as loops, and copied again, for ever.
        const RCPtr<SetupItem> source = getXref(*channel, RID_SENSOR_OUTPUT);
        if (source && !isReachable(*source, *channel) && copyReferencesFrom(*channel, *source))
            model.addInfo(translate("Updated source references for \"%1\" to match \"%2\".")
                              .arg(name())
                              .arg(itemDisplayName(*source)),
                          {});

        // One that was replaced, such as by a filter, stands behind the others and keeps its number.
        const auto numberOf = [](const auto& reference) {
            return reference->template getValueOr<uint16_t>(VID_RID, 0);
        };
        std::vector<RCPtr<SetupItem>> references = channel->getGroup(TID_REFERENCE)->items();
        std::ranges::stable_sort(references, {}, numberOf);
        bool isChanged = false;
        uint16_t inputs = 0;
        for (const RCPtr<SetupItem>& reference : references)
            if (isInputNumber(numberOf(reference)))
                isChanged |= reference->changeValueT<uint16_t>(VID_RID, ++inputs);
        if (isChanged) model.addInfo(translate("Cleaned up source references for \"%1\".").arg(name()), {});
    }

    /// Masks may well overlap, but each has one text.
    void checkTexts(const SetupItem& sensor) {
        BitStringTable table;
        if (!table.load(sensor.storeItem())) {
            if (isUsersOwn())
                model.addWarning(translate("Text channel \"%1\" has no texts.").arg(name()), shownItem(),
                                 false);
            return;
        }
        std::ranges::stable_sort(table.items, {}, &BitStringEntry::priority);
        std::map<uint64_t, std::vector<String>> texts;
        for (const BitStringEntry& entry : table.items) texts[entry.mask].push_back(entry.string);
        for (const auto& [value, all] : texts)
            if (std::ranges::count(all, all.front()) != std::ssize(all))
                model.addWarning(
                    translate("Text channel \"%1\" has several texts for the value %2. Only \"%3\" is shown.")
                        .arg(name())
                        .arg(value)
                        .arg(all.front()),
                    shownItem(), false);
    }

    void checkMask(const SetupItem& sensor) {
        if (getSensorBitmask(sensor) == 0 && isUsersOwn())
            model.addWarning(translate("Bitmask channel \"%1\" has no mask.").arg(name()), shownItem(),
                             false);
    }

    void checkPowerOutput() {
        const PduOutput output(channel);
        if (!output.isEnabled()) return;
        const auto warn = [&](const char* text) {
            model.addWarning(translate(text).arg(name()), channel, false);
        };
        if (!output.controlInput() && !output.lostControlInput())
            warn("Power Distribution: \"%0\" is enabled, but has no input.");
        if (output.currentLimit() == 0) warn("Power Distribution: \"%0\" is enabled, but its limit is 0 A.");
    }

    void checkGraphicSelector(const SetupItem& sensor) {
        if (!channel->getReference(RID_INPUT))
            model.addError(translate("Graphic selector \"%1\" does not have an input channel assigned to it.")
                               .arg(name()),
                           channel, false);
        // The first entry is shown for all values that no other has.
        std::set<double> values;
        for (uint32_t entry = 1; entry < sensor.itemCount(TID_GROUP); ++entry) {
            const double value =
                std::trunc(sensor.itemAt(TID_GROUP, entry)->getValueOr<double>(VID_DOUBLE, 0));
            if (!std::isnan(value) && !values.insert(value).second)
                model.addWarning(translate("Graphic selector \"%1\" has several graphics for the value %2. "
                                           "Only the first one is shown.")
                                     .arg(name())
                                     .arg(value),
                                 channel, false);
        }
        checkGraphics(sensor);
        checkSelfTest(sensor);
    }

    void checkSelfTest(const SetupItem& sensor) {
        const RCPtr<SetupItem> first = sensor.itemAt(TID_GROUP, 0);
        if (!first || first->getValueOr<double>(VID_SELF_TEST_DELAY, 0) == 0) return;
        const int64_t shown = first->getValueOr<int32_t>(VID_SELF_TEST_ICON_INDEX, 0);
        if (shown < sensor.itemCount(TID_GROUP)) return;
        model.addWarning(
            translate("Graphic selector \"%1\" has no graphic %2, which its self test is to show.")
                .arg(name())
                .arg(shown),
            channel, false);
    }

    /// An entry without one may hide the default graphic. Where there is none either, it has been forgotten.
    void checkGraphics(const SetupItem& sensor) {
        const auto hasGraphic = [&](uint32_t entry) {
            return channel->hasReference(GraphicSourceInput::graphicReferenceNumber(int(entry))) ||
                   channel->hasReference(GraphicSourceInput::altGraphicReferenceNumber(int(entry)));
        };
        const auto entries = std::views::iota(0U, sensor.itemCount(TID_GROUP));
        if (hasGraphic(0) || std::ranges::none_of(entries, hasGraphic)) return;
        quor::StringList values;
        for (const uint32_t entry : entries | std::views::drop(1))
            if (!hasGraphic(entry))
                values.push_back(
                    quor::toString(sensor.itemAt(TID_GROUP, entry)->getValueOr<double>(VID_DOUBLE, 0)));
        if (values.empty()) return;
        model.addWarning(
            translate(values.size() == 1 ? "Graphic selector \"%1\" has no graphic for the value %2."
                                         : "Graphic selector \"%1\" has no graphic for the values %2.")
                .arg(name())
                .arg(quor::join(values, ", ")),
            channel, false);
    }

    /// Null where the display has none that could serve this filter.
    RCPtr<SetupItem> defaultResetSource() const {
        if (setup.getDisplayType().id != DISPLAY_KLX_JW7) return nullptr;
        const RCPtr<SetupItem> button = setup.findChannelItem("Reset Button Hold");
        const bool serves = button && passesFilter(ChannelFlag::Numeric, computeChannelFlags(*button)) &&
                            !isReachable(*button, *channel);
        return serves ? button : nullptr;
    }

    void checkResettableFilter() {
        if (channel->getReference(RID_RESET_SOURCE)) return;
        if (isOfNumberBehindText()) return;
        const RCPtr<SetupItem> button = defaultResetSource();
        if (!button || !model.mayRepair()) {
            model.addWarning(
                translate("Resettable filter \"%1\" does not have a reset source assigned to it.")
                    .arg(name()),
                shownItem(), false);
            return;
        }
        channel->setReference(RID_RESET_SOURCE, button);
        // For a filter that the user has just made, it is no repair.
        if (!setup.isInitialized())
            model.addInfo(translate("Added default reset source to resettable filter \"%1\".").arg(name()),
                          shownItem());
    }

    /// A new filter takes nearly every value away.
    void checkErrorText() {
        if (isOfNumberBehindText()) return;
        const ChannelFilter::Params filter(channel);
        const auto& [value, comparator, text] =
            std::tie(filter.errorText.value, filter.errorText.comparator, filter.errorText.errorText);
        const RCPtr<SetupItem> input = InputModifierChain(channel, RID_INPUT).source();
        if (input && !filter.errorInput && comparator.value() == Comparator::Greater && value.value() == 0)
            model.addWarning(translate("\"%0\" shows its Error Text whenever '%1' is above 0, until you set "
                                       "another Comparison Value.")
                                 .arg(nameWithPage())
                                 .arg(itemDisplayName(*input)),
                             shownItem(), false);
        else if (text.value().empty())
            model.addWarning(
                translate("The Error Text of \"%0\" is empty: in case of an error, nothing is shown.")
                    .arg(nameWithPage()),
                shownItem(), false);
    }

    /// The ends of a new filter fit few values.
    void checkRejectedValues() {
        constexpr double firstEnd = 100;
        const ChannelFilter::Params filter(channel);
        if (isOfNumberBehindText() || filter.limit.minimum.value() != 0 ||
            filter.limit.maximum.value() != firstEnd)
            return;
        const RCPtr<SetupItem> source = InputModifierChain(channel, RID_INPUT).source();
        const RCPtr<SetupItem> reader = readerOfFilter(channel);
        const bool isOfSignal = reader && reader != channel && isReceivedDirectly(*reader);
        const RCPtr<SetupItem>& input = isOfSignal ? reader : source;
        SetupChannel* const value = input ? channelOfItem(input) : nullptr;
        const quor::units::UnitID unit = numberKind(filter).unit;
        if (!value || unit.isEmpty()) return;
        const ValueRange range = isOfSignal ? inputRawRange(source) : getValueRange(*value);
        const auto [lowest, highest] = std::minmax(
            {filter.scaling.apply(range.low.toDouble()), filter.scaling.apply(range.high.toDouble())});
        const bool isShare = unit.unit == "%" && lowest >= 0; // which ends at 100
        if ((lowest >= 0 && highest <= firstEnd) || isShare) return;
        model.addWarning(translate("\"%0\" rejects all values below 0 and above 100 until you set another "
                                   "Minimum or Maximum in its filter, and '%1' can go from %2 to %3.")
                             .arg(nameWithPage())
                             .arg(itemDisplayName(*input))
                             .arg(lowest)
                             .arg(highest),
                         shownItem(), false);
    }

    /// Setups have it from times when new filters began with 0.
    void checkRollingPeriod() {
        const ChannelFilter::Params filter(channel);
        const ChannelFilter::Type* const type = ChannelFilter::typeOf(filter);
        if (!type || type->modifier == RollingModifier::Hold || filter.rolling.rollingPeriod.value() != 0 ||
            isOfNumberBehindText())
            return;
        model.addWarning(translate("The filter %0 of \"%1\" covers 0 ms. Set its Rolling Period.")
                             .arg(type->name())
                             .arg(nameWithPage()),
                         shownItem(), false);
    }

    /// It has copies of the text's filters.
    bool isOfNumberBehindText() const {
        if (!InputModifierChain::isModifier(*channel)) return false;
        const std::vector<RCPtr<SetupItem>> readers = getConsumers(*channel);
        const RCPtr<SetupItem> reader = readers.empty() ? nullptr : readers.front();
        const RCPtr<SetupItem> text = reader ? getXref(*reader, RID_SENSOR_OUTPUT) : nullptr;
        return text && getXref(*text, RID_RAW_COMPANION) == reader;
    }

    /// Without one, the display shows what it started with. Other kinds have a text of their own for this, or
    /// need no input.
    void checkHasInputs(uint16_t sensorTid) {
        const uint8_t needed = sensorTypeInfo(sensorTid).neededInputs;
        if (needed == 0) return;
        if (!isUsersOwn()) return;
        const bool isComplete =
            channel->hasReference(RID_INPUT) && (needed < 2 || channel->hasReference(RID_INPUT + 1));
        if (!isComplete)
            model.addWarning(translate("Channel \"%0\" lacks an input.").arg(name()), shownItem(), false);
        else if (sensorTid == TID_CASE && channel->itemCount(TID_GROUP) == 0)
            model.addWarning(translate("Case channel \"%0\" has no conditions.").arg(name()), channel, false);
    }

    void checkAudioControl() {
        if (channel->getReference(RID_INPUT)) return;
        model.addWarning(
            translate("Audio volume control \"%1\" does not have source assigned to it.").arg(name()),
            channel, false);
    }

    void checkSensorSupported(uint16_t sensorTid) {
        if (setup.getDisplayType().supportsSensor(sensorTid) || !channel->hasReference(RID_SENSOR)) return;
        const ChannelFilter::Type* const filter =
            InputModifierChain::isModifier(*channel) ? ChannelFilter::typeOf(channel) : nullptr;
        model.addWarning(
            translate("%0: Sensor \"%1\" is not supported by the current display type / application version.")
                .arg(shownItem()->getString(VID_NAME))
                .arg(filter ? filter->name() : getReferenceName(*channel, RID_SENSOR)),
            shownItem(), false);
    }

    void checkEcuText() {
        const RCPtr<SetupItem> input = channel->getReference(RID_INPUT);
        if (!input)
            model.addWarning(translate("ECU Text \"%1\" does not have source assigned to it.").arg(name()),
                             channel, false);
        else if (!isCanInput(computeChannelFlags(*input)))
            model.addError(translate("ECU Text \"%1\" source is not a raw CAN source.").arg(name()), channel,
                           false);
    }

    SetupCheckModel& model;
    Setup& setup;
    const RCPtr<SetupItem> channel;
};

} // namespace

bool isShiftLightChannel(const RCPtr<SetupItem>& channel) {
    const std::shared_ptr<LEDSetup> leds = channel->getSetup().findPart<LEDSetup>();
    return leds && std::ranges::any_of(leds->layout().shift_lights,
                                       [&](uint8_t led) { return leds->ledAlarmChannel(led) == channel; });
}

void checkInputsOfSensor(SetupCheckModel& model, const RCPtr<SetupItem>& channel) {
    SensorInputCheck(model, channel).run();
}

void linkAudioVolumeText(SetupCheckModel& model) {
    Setup& setup = model.getSetup();
    if (!setup.getDisplayType().hasAudioControl) return;
    const RCPtr<SetupItem> text = setup.findChannelItem("Audio Volume Text");
    if (!text || !passesFilter(ChannelFlag::Predefined | ChannelFlag::Text, computeChannelFlags(*text)))
        return;
    InputModifierChain input(text, RID_INPUT);
    const RCPtr<SetupItem> shown = input.source();
    if (shown && (shown->getTid() == TID_OUTPUT || isInputSourceTid(shown->getTid()))) return;

    for (const RCPtr<SetupItem>& channel : setup.getInfoItem()->getGroup(TID_OUTPUT)->items()) {
        const RCPtr<SetupItem> sensor = channel->getReference(RID_SENSOR);
        if (!sensor || sensor->getTid() != TID_AUDIO_CONTROL ||
            !passesFilter(ChannelFlag::Numeric, computeChannelFlags(*channel)) ||
            isReachable(*channel, *text))
            continue;
        input.setSource(channel);
        model.addInfo(translate("Set \"Audio Volume Text\" source to \"%1\".").arg(itemDisplayName(*channel)),
                      text);
        return;
    }
    // Without such a channel it reads what it does in a new setup.
    if (!text->getReference(RID_INPUT))
        text->setReference(RID_INPUT, setup.getInfoItem()->itemAt(TID_AUDIO_CONTROL, 0));
}
