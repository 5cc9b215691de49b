/*
 * Turns the settings of an adjustment into the text of a script expression. The text grows from
 * the inside out: the quoted base channel, the offset, the declick call, and last the filter call
 * around the rest. Copying settings to another channel rebuilds its script too, so that the two
 * agree.
 */
#include "logdata/channels/adjustment_script.h"

#include "maths/setup_script.h"

namespace qtr {

namespace {

struct FilterCall {
    FilterKind kind;
    const char* function;
    int frequencies;
};
// A kind without an entry here leaves the input unfiltered.
constexpr FilterCall filterCalls[] = {
    {FilterKind::Average, "filter_avg", 0}, {FilterKind::Lowpass, "filter_lp", 1},
    {FilterKind::Highpass, "filter_hp", 1}, {FilterKind::Bandpass, "filter_bp", 2},
    {FilterKind::Bandstop, "filter_bs", 2}, {FilterKind::Gaussian, "filter_gaussian", 0},
};

// Integers don't pass through a double, which would turn 9007199254740993 into 9007199254740992.
std::string scriptOfTyped(const quor::TaggedNumber& number) {
    if (number.isFloating()) return scriptOfNumber(number.toDouble());
    return number.isSigned() ? std::to_string(number.toInt64()) : std::to_string(number.payload);
}

std::string filteredScript(const std::string& input, const Adjustment& adjustment) {
    for (const FilterCall& call : filterCalls) {
        if (call.kind != adjustment.filter) continue;
        std::string script = call.function + ("(" + input);
        if (call.frequencies > 0) script += "," + scriptOfNumber(adjustment.filterHz1);
        if (call.frequencies > 1) script += "," + scriptOfNumber(adjustment.filterHz2);
        // An average with 31 taps gives `filter_avg(input,31)`; with 0 taps the argument is left
        // out.
        if (adjustment.filterTaps != 0) script += "," + std::to_string(adjustment.filterTaps);
        return script + ")";
    }
    return input;
}

} // namespace

quor::String scriptOfAdjustment(const Adjustment& adjustment) {
    if (adjustment.base.empty()) return {};
    std::string script = quoteChannelName(adjustment.base).toUtf8();
    // The sum needs no brackets, since it becomes either a function's first argument or the whole
    // script.
    if (adjustment.offset.tag != quor::TaggedNumber::None) script += " + " + scriptOfTyped(adjustment.offset);
    if (adjustment.declick == DeclickKind::Declick)
        script = "declick(" + script + "," + scriptOfTyped(adjustment.declickThreshold) + "," +
                 std::to_string(adjustment.declickMaxWidth) + ")";
    return filteredScript(script, adjustment);
}

void buildAdjustmentScript(LogChannelFields& info) {
    if (info.isAdjustment) info.script = scriptOfAdjustment(info.adjustment);
}

bool copyAdjustmentSettings(const LogChannelFields& from, LogChannelFields& to) {
    if (!from.isAdjustment) return false;
    // Must be worked out before the next lines overwrite `to`.
    const bool differs = !to.isAdjustment || to.adjustment != from.adjustment;
    to.isAdjustment = true;
    to.adjustment = from.adjustment;
    buildAdjustmentScript(to);
    return differs;
}

} // namespace qtr
