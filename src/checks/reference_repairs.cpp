/*
 * Checks what feeds a channel, repairs some of it, and puts the findings into a SetupCheckModel.
 * checkInputsOfSensor() handles one channel: the type of its sensor decides which checks run, and
 * its repairs are made only if the model allows them. Where a check both repairs and counts
 * inputs, the repairs come first. linkAudioVolumeText() searches the whole setup instead, to give
 * the volume text an input. New links that would let a channel depend on itself are avoided with
 * isReachable().
 */
#include "checks/reference_repairs.h"

#include <algorithm>
#include <bitset>

#include "checks/channel_graph.h"
#include "features/leds/led_setup.h"
#include "features/panels/pdu_model.h"
#include "framework/base/translate.h"
#include "maths/setup_script.h"
#include "setup/channels/channel_filter.h"
#include "setup/channels/channel_flags.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/logic_terms.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/sensors/sensor_value_names.h"
#include "setup/store/setup_item_adaptor.h"

using quor::RCPtr;
using quor::String;
using quor::translate;

namespace {

/// Checks the inputs that a channel needs for its kind of sensor.
class SensorInputCheck {
  public:
    SensorInputCheck(SetupCheckModel& model, RCPtr<SetupItem> item)
        : model(model), setup(model.getSetup()), channel(std::move(item)) {}

    void run() {
        const RCPtr<SetupItem> sensor = channel->getReference(RID_SENSOR);
        // 0 stands for a missing sensor, so none of the checks that need the sensor item run.
        const uint16_t tid = sensor ? sensor->getTid() : 0;
        if (tid == TID_MATHS) checkMathChannel(*sensor);
        if (tid == TID_ALARM) checkLogicChannel(*sensor);
        if (tid == TID_ON_CHANGE && model.mayRepair()) checkEventMuxChannel();
        if (tid == TID_BITMAP_SEL) checkGraphicSelector();
        if (tid == TID_PDU_CONTROL) checkPowerOutput();
        // checkLogicChannel() may have removed the channel by switching off its shift light, and
        // the checks below would then read a removed item.
        if (!channel->isValid()) return;

        // These checks also apply if the sensor is missing.
        const uint16_t recorded = getReferenceTid(*channel, RID_SENSOR);
        if (recorded == TID_MAX || recorded == TID_MIN || recorded == TID_AVERAGE) checkResettableFilter();
        if (recorded == TID_AUDIO_CONTROL) checkAudioControl();
        checkSensorSupported(recorded);
        if (recorded == TID_COMSTR) checkEcuText();
    }

  private:
    RCPtr<SetupItem> shownItem() const { return findShownItem(channel); }
    String name() const { return itemDisplayName(*shownItem()); }

    /// Returns the error in a script. Scripts of older programs aren't checked, as they had another syntax.
    static String findScriptProblem(const SetupItem& sensor) {
        const String script = sensor.getString(VID_MATH_FUNCTION_SRC);
        if (script.empty()) return {};
        const qtr::MathParseResult result = qtr::parseSetupScript(script, qtr::ChannelNames::Allowed).result;
        return result.ok ? String() : result.message;
    }

    void checkMathChannel(SetupItem& sensor) {
        // Steps whose operator is 0 count as inputs. The channel's references have to be numbered
        // from 1 up to this count.
        const auto terms = std::ranges::count_if(sensor.getGroup(TID_GROUP)->items(), [](const auto& step) {
            return step->template getValueTP<uint16_t>(VID_OPERATOR) == 0;
        });
        // With 3 terms and references 1, 2 and 4, number 4 is beyond the terms, so valid is 2 and
        // the message says expected 3, got 2. A reference whose channel is missing doesn't count
        // either.
        const auto valid = std::ranges::count_if(getReferenceNumbers(*channel), [&](uint16_t number) {
            return number <= terms && channel->getReference(number);
        });
        const String problem = findScriptProblem(sensor);
        if (!problem.empty())
            model.addError(
                translate("Math channel \"%1\" has an error in its formula: %2").arg(name()).arg(problem),
                channel, false);
        // If the script has an error, the sensor still has its former formula, whose inputs aren't reported.
        if (terms == 0 && problem.empty()) {
            model.addError(
                translate("Math channel \"%1\" does not use any inputs in its definition.").arg(name()),
                channel, false);
        } else if (valid != terms && problem.empty()) {
            model.addError(
                translate("Math channel \"%1\" has invalid inputs expected %2, got %3 consecutive inputs.")
                    .arg(name())
                    .arg(terms)
                    .arg(valid),
                channel, false);
        }
    }

    // A channel with n conditions needs working references 1 to n. Repairs come before the count,
    // so only what they leave wrong is reported as invalid.
    void checkLogicChannel(SetupItem& sensor) {
        const uint32_t rows = sensor.itemCount(TID_GROUP);
        // Shift light channels of the display may have no conditions, so they cause no warning.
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
        // Tried only after the inputs were found invalid. It returns true only if the channel is
        // gone, so the warning has no item to point to.
        if (switchOffShiftLight())
            model.addWarning(translate("Removed invalid shift lights."), {}, true);
        else if (!isShiftLightChannel(channel))
            model.addError(translate("Logic Channel \"%1\" has invalid inputs.").arg(name()), channel, false);
    }

    /// Ensures that each condition except the last one is joined to the next one.
    void repairLogicOperators(SetupItem& sensor) {
        // Operators that already join two rows are kept. For example, None, Or, And in three rows
        // become And, Or, None.
        const std::vector<RCPtr<SetupItem>> rows = sensor.getGroup(TID_GROUP)->items();
        // Updated with |= below, as a short-circuiting || would skip the remaining changes after
        // the first one.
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
            // isInputNumber() has to reject numbers above RID_LAST_INPUT, as seen[number] has no
            // range check.
            if (!isInputNumber(number)) continue;
            // With 2 rows and the numbers 1, 2, 2, 3, the second 2 goes as a duplicate and 3 as
            // surplus. A surplus reference whose channel is missing stays, unless it is a
            // duplicate.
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

    /// Turns off the shift light that the channel belongs to. True if the channel was removed.
    bool switchOffShiftLight() {
        // Taken as a copy, because the channel may be removed while the loop below still compares
        // names with it.
        const std::string stored = channel->getUtf8String(VID_NAME);
        const std::shared_ptr<LEDSetup> leds = setup.findPart<LEDSetup>();
        // Needs permission to repair, and leaves a channel alone if its input was lost. The caller
        // then reports an error, unless the channel is one of the display's own shift lights.
        if (!leds || !model.mayRepair() || !stored.starts_with("Auto_Shift_Light_") ||
            findLostChannel(*channel, RID_INPUT))
            return false;
        for (const DisplayLED& led : leds->layout().items)
            if (led.channel == stored) leds->setShiftLightAlarm(led, 0, nullptr);
        return !channel->isValid();
    }

    void checkEventMuxChannel() {
        // If the source depends on this channel, copied references would form a loop.
        const RCPtr<SetupItem> source = getXref(*channel, RID_SENSOR_OUTPUT);
        if (source && !isReachable(*source, *channel) && copyReferencesFrom(*channel, *source))
            model.addInfo(translate("Updated source references for \"%1\" to match \"%2\".")
                              .arg(name())
                              .arg(itemDisplayName(*source)),
                          {});

        // Replaced references are at the end of the list, but keep their numbers.
        const auto numberOf = [](const auto& reference) {
            return reference->template getValueOr<uint16_t>(VID_RID, 0);
        };
        // Sorts a copy of the list, in which equal numbers keep their order. Renumbering from 1
        // then closes gaps and separates duplicates: 2, 5, 5 become 1, 2, 3. References that
        // aren't inputs keep their numbers.
        std::vector<RCPtr<SetupItem>> references = channel->getGroup(TID_REFERENCE)->items();
        std::ranges::stable_sort(references, {}, numberOf);
        bool isChanged = false;
        uint16_t inputs = 0;
        for (const RCPtr<SetupItem>& reference : references)
            if (isInputNumber(numberOf(reference)))
                isChanged |= reference->changeValueT<uint16_t>(VID_RID, ++inputs);
        if (isChanged) model.addInfo(translate("Cleaned up source references for \"%1\".").arg(name()), {});
    }

    void checkPowerOutput() {
        const PduOutput output(channel);
        if (!output.isEnabled()) return;
        const auto warn = [&](const char* text) {
            model.addWarning(translate(text).arg(name()), channel, false);
        };
        // An input whose channel is lost still counts as assigned, so it isn't called missing
        // here. The limit is looked at only if there is an input.
        if (!output.controlInput() && !output.lostControlInput())
            warn("Power Distribution: \"%0\" is enabled, but has no input.");
        else if (output.currentLimit() == 0)
            warn("Power Distribution: \"%0\" is enabled, but its limit is 0 A.");
    }

    void checkGraphicSelector() {
        if (channel->getReference(RID_INPUT)) return;
        model.addError(
            translate("Graphic selector \"%1\" does not have an input channel assigned to it.").arg(name()),
            channel, false);
    }

    /// Returns the button that resets this filter by default; null if the display has no suitable one.
    RCPtr<SetupItem> defaultResetSource() const {
        if (setup.getDisplayType().id != DISPLAY_KLX_JW7) return nullptr;
        const RCPtr<SetupItem> button = setup.findChannelItem("Reset Button Hold");
        // The button has to be numeric and must not depend on this filter, as the reset link would
        // then close a loop.
        const bool serves = button && passesFilter(ChannelFlag::Numeric, computeChannelFlags(*button)) &&
                            !isReachable(*button, *channel);
        return serves ? button : nullptr;
    }

    void checkResettableFilter() {
        if (channel->getReference(RID_RESET_SOURCE)) return;
        // Checked before the default is looked up, so such a filter gets neither a button nor a
        // warning.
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
        // A filter that the user has just created isn't reported as a repair.
        if (!setup.isInitialized())
            model.addInfo(translate("Added default reset source to resettable filter \"%1\".").arg(name()),
                          shownItem());
    }

    /// True if this filter belongs to the raw companion of a text channel.
    bool isOfNumberBehindText() const {
        // Follows the links from the filter to its first reader, from there to the text channel,
        // and back: the text's raw companion has to be this same reader. A filter without readers
        // fails the test.
        if (!InputModifierChain::isModifier(*channel)) return false;
        const std::vector<RCPtr<SetupItem>> readers = getConsumers(*channel);
        const RCPtr<SetupItem> reader = readers.empty() ? nullptr : readers.front();
        const RCPtr<SetupItem> text = reader ? getXref(*reader, RID_SENSOR_OUTPUT) : nullptr;
        return text && getXref(*text, RID_RAW_COMPANION) == reader;
    }

    void checkAudioControl() {
        if (channel->getReference(RID_INPUT)) return;
        model.addWarning(
            translate("Audio volume control \"%1\" does not have source assigned to it.").arg(name()),
            channel, false);
    }

    void checkSensorSupported(uint16_t sensorTid) {
        // A channel without a sensor reference has nothing to check, while one whose sensor item
        // is missing is still judged by the recorded type.
        if (setup.getDisplayType().supportsSensor(sensorTid) || !channel->hasReference(RID_SENSOR)) return;
        const ChannelFilter::Type* const filter =
            InputModifierChain::isModifier(*channel) ? ChannelFilter::typeOf(channel) : nullptr;
        model.addWarning(
            translate("%0: Sensor \"%1\" is not supported by the current display type / application version.")
                .arg(shownItem()->getString(VID_NAME))
                .arg(filter ? filter->name() : getReferenceName(*channel, RID_SENSOR)),
            shownItem(), false);
    }

    // A missing source is only a warning, a source that isn't raw CAN an error.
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
    // Also read after the item was removed from the setup, so this pointer has to keep the object
    // alive until run() returns.
    const RCPtr<SetupItem> channel;
};

} // namespace

// Compares names: the channel has to be predefined and named like the own channel of an editable
// LED. grid_editable holds indexes into the items of the layout. Without an LEDSetup the answer is
// false.
bool isShiftLightChannel(const RCPtr<SetupItem>& channel) {
    const std::shared_ptr<LEDSetup> leds = channel->getSetup().findPart<LEDSetup>();
    return leds && channel->isPredefined() &&
           std::ranges::any_of(leds->layout().grid_editable, [&](uint8_t led) {
               return LEDSetup::ownChannelName(leds->layout().items[led]) == channel->getString(VID_NAME);
           });
}

// If repairs are allowed, the channel may be gone from the setup afterwards, so callers have to
// test isValid() before they use it again.
void checkInputsOfSensor(SetupCheckModel& model, const RCPtr<SetupItem>& channel) {
    SensorInputCheck(model, channel).run();
}

// Keeps an input that already leads to an output channel or an input source. Otherwise the first
// numeric channel with an audio control sensor becomes the source, and the search ends there.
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
        // A channel that depends on the text is passed over, as the new link would close a loop.
        if (!sensor || sensor->getTid() != TID_AUDIO_CONTROL ||
            !passesFilter(ChannelFlag::Numeric, computeChannelFlags(*channel)) ||
            isReachable(*channel, *text))
            continue;
        input.setSource(channel);
        model.addInfo(translate("Set \"Audio Volume Text\" source to \"%1\".").arg(itemDisplayName(*channel)),
                      text);
        return;
    }
    // Without a volume control, the text gets the input that it has in a new setup.
    if (!text->getReference(RID_INPUT))
        text->setReference(RID_INPUT, setup.getInfoItem()->itemAt(TID_AUDIO_CONTROL, 0));
}
