/*
 * Reads and edits two settings kept on a signal's source: the initial value and the message's
 * rate. The initial value is stored unconverted, and scaling() converts it in both directions
 * between the stored number and the one that users see. A new rate passes checkRate first and is
 * then written to each source with the same message key, in a single undo step.
 */
#include "can/receive/can_signal_timing.h"

#include "can/receive/can_setup_signal.h"
#include "framework/base/exception.h"
#include "framework/base/shortest_text.h"
#include "framework/base/translate.h"
#include "framework/base/written_number.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/signal_numbers.h"
#include "setup/model/setup_undo_scope.h"

using quor::String;
using quor::translate;

std::optional<double> CanSignalTiming::initialValue() const {
    return source ? source->getValueTP<double>(VID_INITIAL_VALUE_DOUBLE) : std::nullopt;
}

void CanSignalTiming::setInitialValue(double value) const {
    if (!*this) return;
    const SetupUndoScope scope(*source, stepName("Set Initial Value on %0"));
    source->changeValueT<double>(VID_INITIAL_VALUE_DOUBLE, value);
}

void CanSignalTiming::clearInitialValue() const {
    if (!*this) return;
    const SetupUndoScope scope(*source, stepName("Clear Initial Value on %0"));
    source->deleteValue(VID_INITIAL_VALUE_DOUBLE);
}

std::optional<double> CanSignalTiming::shownInitialValue() const {
    const std::optional<double> value = initialValue();
    return value ? std::optional(scaling().valueOf(*value)) : std::nullopt;
}

SignalScaling CanSignalTiming::scaling() const {
    return channel ? shownSignalScaling(channel) : SignalScaling();
}

quor::units::NumberKind CanSignalTiming::initialValueKind() const {
    return channel && signalScaling(*channel) ? limitKind(channel) : quor::units::NumberKind();
}

String CanSignalTiming::initialValueText() const {
    const std::optional<double> value = shownInitialValue();
    return value ? quor::typedNumberText(*value) : String("-");
}

bool CanSignalTiming::setInitialValueText(const String& text) const {
    // The "-" is what initialValueText gives for a missing value, so typing it back clears the
    // value just as an empty text does.
    if (text.empty() || text == "-") {
        clearInitialValue();
        return true;
    }
    // An unchanged text keeps the value, which may have more digits than the text.
    if (text == initialValueText()) return true;
    if (!*this) return false;
    const std::optional<double> value = quor::writtenNumber(text);
    // Goes the opposite way to shownInitialValue: the typed number is turned back into the
    // unconverted one. A text that isn't a number changes nothing and gives false.
    if (value) setInitialValue(scaling().numberFor(*value));
    return value.has_value();
}

uint64_t CanSignalTiming::rate() const {
    return sourceValue<uint64_t>(VID_RATE_64, 0);
}

uint32_t CanSignalTiming::ensureRate(uint64_t milliseconds) const {
    // The limit itself is allowed: 2147483647 passes and 2147483648 throws. The cast loses
    // nothing, as the limit is below the largest uint32_t.
    if (milliseconds <= largestRate) return uint32_t(milliseconds);
    throw quor::Exception(translate("CAN Rx signal '%0' (CAN ID %1) has Rate [ms] %2. Enter a whole number "
                                    "from 0 to 2147483647 milliseconds; use 0 for an unspecified rate.")
                              .arg(name())
                              .arg(formatCanIdText(canId()))
                              .arg(milliseconds));
}

void CanSignalTiming::checkRate(uint64_t milliseconds) const {
    ensureRate(milliseconds);
    if (!*this) return;
    for (const Item& each : sourcesOf(messageKey())) {
        const CanSetupSignal member(each);
        // A read-only signal blocks the change only if its own rate would differ. If it has 100,
        // then setting 100 passes and setting 50 throws.
        if (CanSignalTiming(member).rate() == milliseconds || !member.isReadOnly()) continue;
        throw quor::Exception(
            translate("Cannot change Rate [ms] for CAN ID %0 because signal '%1' is "
                      "read-only. Choose a different CAN ID or edit an unprotected message.")
                .arg(formatCanIdText(canId()))
                .arg(member.name()));
    }
}

void CanSignalTiming::setRate(uint64_t milliseconds) const {
    if (!*this) return;
    // The check covers all sources before the first write, so an exception leaves no undo step and
    // no message with mixed rates.
    checkRate(milliseconds);
    const SetupUndoScope scope(*source,
                               translate("Set CAN Rx Message Rate on %0").arg(formatCanIdText(canId())));
    for (const Item& each : sourcesOf(messageKey())) writeRate(*each, milliseconds);
}

void CanSignalTiming::writeRate(SetupItem& source, uint64_t milliseconds) {
    // Zero is stored by removing the value, which rate() then reads back as 0.
    if (milliseconds == 0)
        source.deleteValue(VID_RATE_64);
    else
        source.changeValueT<uint64_t>(VID_RATE_64, milliseconds);
}
