/*
 * Builds the buttons, analogue inputs and beacons of a simulated display, and turns a button's
 * state into the raw value at its input. The constructor takes the buttons from the display type.
 * `apply` then reads the host's JSON, and may use those earlier buttons to fill in names and input
 * numbers that the host has left out. Numbers in the JSON pass through `numberIn`, which tells a
 * missing number, for which callers have a fallback, from an impossible one, which throws.
 */
#include "sim/feed/input_layout.h"

#include <algorithm>

#include "framework/base/narrow_cast.h"
#include "framework/base/numbers.h"
#include "framework/models/variant.h"
#include "framework/serial/json/json_value.h"
#include "setup/displaytypes/display_type_info.h"

using quor::JsonArray;
using quor::JsonObject;
using quor::JsonValue;

namespace {

constexpr uint16_t changePageInput = 1002;
constexpr uint16_t resetValuesInput = 1000;

/// Returns the number that a value contains; empty if there is none.
template <class Number>
std::optional<Number> numberIn(const JsonValue* value) {
    if (!value) return std::nullopt;
    // A boolean counts as 1 or 0, and text is parsed, so a host may write true, "1" or 1.
    if (const bool* truth = value->boolean()) return *truth;
    if (const std::string* text = value->string()) return quor::parseNumber<Number>(*text);
    if (!value->number()) return std::nullopt;
    const std::optional<Number> number = value->number()->to<Number>();
    if (!number || std::isnan(double(*number)))
        throw quor::narrow_cast_error(("Converting " + value->toString()).c_str());
    return number;
}

uint16_t wordIn(const JsonObject& object, std::string_view key, uint16_t fallback) {
    const auto number = numberIn<double>(object.find(key));
    // The cast keeps the lowest 16 bits, so -1 becomes 65535, which is `noSimInput`.
    return number ? uint16_t(quor::Variant(*number).toInt()) : fallback;
}

std::string nameIn(const JsonObject& object) {
    const JsonValue* const name = object.find("name");
    return name && name->string() ? *name->string() : std::string();
}

const JsonArray* arrayIn(const JsonObject* object, std::string_view key) {
    const JsonValue* const value = object ? object->find(key) : nullptr;
    return value ? value->array() : nullptr;
}

template <class Input, class Read>
void appendInputs(std::vector<Input>& inputs, const JsonArray& listed, Read read) {
    // Elements that aren't objects are skipped and leave no gap. Later inputs move up, which
    // matters to `wireLike`, because it pairs buttons by index.
    for (const JsonValue& each : listed)
        if (each.object()) inputs.push_back(read(*each.object()));
}

SimButton readButton(const JsonObject& object) {
    SimButton button{.name = nameIn(object),
                     .rect = {wordIn(object, "x", 0), wordIn(object, "y", 0), wordIn(object, "w", 0),
                              wordIn(object, "h", 0)},
                     .a2d = wordIn(object, "a2d", noSimInput),
                     .states = wordIn(object, "states", 2)};
    // An element without a number counts as 0 but keeps its place, because `SimButton::value` uses
    // the state as an index into this list.
    if (const JsonArray* breakpoints = arrayIn(&object, "rotary_breakpoints"))
        for (const JsonValue& each : *breakpoints)
            button.breakpoints.push_back(numberIn<uint32_t>(&each).value_or(0));
    return button;
}

void appendAnalogs(std::vector<SimAnalogInput>& analogs, const JsonArray* listed) {
    // An empty list means that there are no analogue inputs. Only a missing one brings the 16
    // defaults below.
    if (listed) {
        return appendInputs(analogs, *listed, [](const JsonObject& object) {
            return SimAnalogInput{nameIn(object), wordIn(object, "id", noSimInput)};
        });
    }
    for (uint16_t id = 0; id < 16; ++id)
        analogs.push_back({(id < 9 ? "Analog 0" : "Analog ") + std::to_string(id + 1), id});
}

void appendBeacons(std::vector<SimBeacon>& beacons, const JsonArray* listed) {
    if (!listed) return beacons.push_back({"Beacon", 1});
    appendInputs(beacons, *listed, [](const JsonObject& object) {
        return SimBeacon{nameIn(object), wordIn(object, "msgid", noSimInput)};
    });
}

/// Gives buttons the inputs of the previous buttons.
void wireLike(std::vector<SimButton>& buttons, const std::vector<SimButton>& previous) {
    // Buttons beyond the shorter of the two lists keep what the host told. Names from the host
    // take precedence over the previous ones.
    for (size_t index = 0; index < std::min(buttons.size(), previous.size()); ++index) {
        buttons[index].a2d = previous[index].a2d;
        if (buttons[index].name.empty()) buttons[index].name = previous[index].name;
    }
    // A pair of buttons that still lacks inputs is taken for the usual two: the first changes the
    // page, the second resets the values.
    if (buttons.size() != 2) return;
    if (buttons[0].a2d == noSimInput) buttons[0].a2d = changePageInput;
    if (buttons[1].a2d == noSimInput) buttons[1].a2d = resetValuesInput;
}

} // namespace

void SimButton::setPressed(bool isPressed) {
    // With fewer than three states, this is a key that follows the finger. Otherwise releases are
    // ignored, and presses turn a switch of three states through 0, 1, 2 and back to 0.
    if (states < 3)
        state = isPressed;
    else if (isPressed)
        state = (state + 1) % states;
}

uint16_t SimButton::value() const {
    if (states < 3 || breakpoints.empty()) return state;
    // A position is measured in the middle between its breakpoint and the next one; the last has
    // no next one and uses its own. Breakpoints 0, 100 and 300 give 50, 200 and 300. States beyond
    // the list also give the last breakpoint.
    const bool isLast = state + 1u >= breakpoints.size();
    const double raw = isLast ? breakpoints.back() : (breakpoints[state] + breakpoints[state + 1]) / 2;
    return uint16_t(quor::Variant(raw).toUInt());
}

InputLayout::InputLayout(const DisplayTypeInfo& display) {
    for (const DisplayButton& button : display.buttons)
        buttons.push_back({.name = button.name, .a2d = button.id});
}

void InputLayout::apply(const JsonObject& configuration) {
    const JsonValue* const member = configuration.find("layout");
    const JsonObject* const layout = member ? member->object() : nullptr;
    const JsonArray* const listed = arrayIn(layout, "buttons");
    // Read into a separate list, because `wireLike` still needs the previous buttons.
    std::vector<SimButton> told;
    if (listed) appendInputs(told, *listed, readButton);
    if (layout) {
        appendAnalogs(analogs, arrayIn(layout, "analogs"));
        appendBeacons(beacons, arrayIn(layout, "beacons"));
    }

    if (!told.empty()) {
        // A single input number from the host is enough for its wiring to be used as it is.
        if (std::ranges::all_of(told, [](const SimButton& button) { return button.a2d == noSimInput; }))
            wireLike(told, buttons);
        buttons = std::move(told);
    } else if (buttons.empty() && !listed) {
        // An empty "buttons" list therefore leaves a display without buttons, while a missing one
        // brings these two.
        buttons = {{.name = "Change Page", .a2d = changePageInput},
                   {.name = "Reset Min/Max Values", .a2d = resetValuesInput}};
    }
}
