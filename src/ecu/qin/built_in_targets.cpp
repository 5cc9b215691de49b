/*
 * Fills in what the definitions of two known ECUs leave out, and does nothing for other names or
 * for definitions that came from A2L. One table gives names and pull-up resistors to the analogue
 * inputs, another gives a default to options that select an input. Values that are already there
 * stay, except for the target of the Lambda log map, which is overwritten.
 */
#include "ecu/qin/built_in_targets.h"

#include <algorithm>

#include "ecu/model/log_map.h"
#include "ecu/model/option.h"
#include "ecu/model/parameter.h"
#include "ecu/model/qin.h"
#include "framework/base/tagged_number_text.h"

namespace quorcom {

namespace {

constexpr const char* builtInTargets[] = {"ZRN94", "ZRN-MA-9"};

struct BuiltInInput {
    int number;
    const char* name;
    int pullUp; ///< in ohms
};
constexpr BuiltInInput builtInInputs[] = {
    {1, "Knock 2", 0},
    {2, "Knock", 0},
    {3, "Oxygen 2", 47000},
    {4, "Oxygen 1", 47000},
    {5, "MAP", 47000},
    {6, "Pedal 2", 47000},
    {7, "Pedal 1", 47000},
    {8, "Air Intake Temperature", 4700},
    {9, "Active Throttle 2", 47000},
    {10, "Active Throttle 1", 47000},
    {11, "Coolant Temperature", 2200},
    {12, "MAF", 47000},
    {13, "IGSWT", 0},
    {14, "PWR", 0},
    {15, nullptr, 4700},
    {16, nullptr, 4700},
    {17, nullptr, 4700},
    {18, "Active Throttle 3", 47000},
    {19, "Active Throttle 4", 47000},
};

/// An option that selects an analogue input.
struct BuiltInSource {
    const char* option;
    uint8_t defaultInput;
};
constexpr BuiltInSource builtInSources[] = {
    {"AIT source", 8}, {"Coolant source", 11}, {"MAP source", 5}, {"MAP2 source", 5}};

void addMissingAttribute(QinItem& item, const String& name, const String& value) {
    if (!item.hasAttribute(name)) item.setAttribute(name, value);
}

// Stores the input number in the option's low byte, the last one in big-endian order and the first
// one otherwise. Input 8 in two bytes becomes 00 08 or 08 00. Options that have defaults, or a
// size other than 1 or 2, stay as they are.
void addMissingDefault(Option& option, uint8_t input) {
    const uint32_t size = option.storage().dataRef.size;
    if (!option.defaultValues.empty() || size < 1 || size > 2) return;
    option.defaultValues.resize(size);
    const bool isBig = option.resolvedEndianMode() == quor::ByteOrder::Big;
    (isBig ? option.defaultValues.back() : option.defaultValues.front()) = input;
}

} // namespace

void completeBuiltInTarget(Qin& definition) {
    // `Qin` pads its name, so a short one would not compare equal without the trimming.
    const String name = String::fromTrimmed(definition.name);
    if (definition.fromA2l ||
        std::ranges::none_of(builtInTargets, [&](const char* known) { return name == known; }))
        return;
    if (LogMap* const lambda = definition.find<LogMap>("Lambda"))
        lambda->setAttribute("target_map", "Lambda Target");
    for (const BuiltInInput& input : builtInInputs) {
        Parameter* const parameter = definition.analogInput(input.number);
        if (!parameter) continue;
        // Inputs 15 to 17 have no name in the table and get only their pull-up.
        if (input.name) addMissingAttribute(*parameter, "input_name", input.name);
        addMissingAttribute(*parameter, "pullup", quor::toString(input.pullUp));
    }
    for (const BuiltInSource& source : builtInSources) {
        Option* const option = definition.find<Option>(source.option);
        if (!option || option->isComCode(nullptr)) continue;
        addMissingDefault(*option, source.defaultInput);
        addMissingAttribute(*option, "a2d_in", "1");
    }
}

} // namespace quorcom
