#include "setup/displaytypes/inputs_elsewhere.h"

#include <algorithm>
#include <set>
#include <string>

#include "setup/displaytypes/display_type_info.h"
#include "setup/store/ids.h"
#include "setup/store/setup_item_adaptor.h"
#include "setup/store/store_tree_cursor.h"

namespace {

/// Returns what the display measures with an analogue input. Empty for an input that is free for a sensor.
std::string measuredBy(const DisplayTypeInfo& type, uint16_t input) {
    const auto& known = type.scaledAnalogues;
    const auto found = std::ranges::find(known, input, &ScaledAnalogue::analogue_channel);
    if (found != known.end()) return found->name;
    return input == type.thermocoupleAnalogue   ? "Thermocouple"
           : input == type.internalTempAnalogue ? "Internal Temp."
           : input == type.batteryAnalogue      ? "Battery Volts"
                                                : "";
}

/// Returns the names of the inputs with which `to` measures something else. `from` may lack them: its setups
/// may wait for an input of a third display.
std::set<std::string> namesOfOtherInputs(const DisplayTypeInfo& from, const DisplayTypeInfo& to) {
    std::set<std::string> names;
    for (const uint16_t input : to.analogues) {
        if (isSameInput(from, to, input)) continue;
        const std::string name = std::to_string(input) + " Raw";
        names.insert("A" + name);
        if (input < 10) names.insert("A0" + name);
    }
    return names;
}

bool isFound(const SetupItemAdaptor& reference) {
    return bool(reference.getParent().getReference(reference.getValueOr<uint16_t>(VID_RID, 0)));
}

} // namespace

bool isSameInput(const DisplayTypeInfo& one, const DisplayTypeInfo& other, uint16_t input) {
    return measuredBy(one, input) == measuredBy(other, input);
}

quor::String nameElsewhere(const DisplayTypeInfo& origin, const quor::String& input) {
    return input + " (" + quor::String(origin.name) + ")";
}

void leaveOtherInputs(const SetupItemAdaptor& copies, const DisplayTypeInfo& from,
                      const DisplayTypeInfo& to) {
    if (from.id == to.id) return;
    const std::set<std::string> others = namesOfOtherInputs(from, to);
    for (Velmora5::StoreTreeCursor cursor(copies.storeItem()); cursor.item(); cursor.next()) {
        SetupItemAdaptor reference(cursor.item());
        if (reference.getTid() == TID_REFERENCE && reference.getInteger(VID_REF) == TID_OUTPUT &&
            others.contains(reference.getUtf8String(VID_NAME)) && !isFound(reference))
            reference.changeString(VID_NAME, nameElsewhere(from, reference.getString(VID_NAME)));
    }
}
