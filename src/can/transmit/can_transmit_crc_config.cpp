/*
 * Checks and writes the settings of counter and CRC signals. Both `configureCounter` and
 * `CanTransmitCrcConfig::apply` first call `requirePlace`, which throws on a bad place, and then
 * write everything within one `runAsStep`. Until `apply`, `CanTransmitCrcConfig` works on copies:
 * `definitions` and `newNames` hold the edits by profile, `selected` names the current one, and
 * `removedPreset` remembers a deletion. `selected` must have an entry in `definitions`, because
 * `at` throws otherwise.
 */
#include "can/transmit/can_transmit_crc_config.h"

#include <algorithm>
#include <set>

#include "can/transmit/can_transmit_msg.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"

using quor::CanEndian;
using quor::RCPtr;
using quor::String;
using quor::translate;

namespace {

// In bytes. The setup would cut longer names.
constexpr size_t longestPresetName = 253;

// The width is checked before `bits()` builds a field from it. `formatRefusal` is the text for a
// signal that isn't in DBC format, as the callers word it differently.
void requirePlace(const CanTransmitSignal& signal, const CanTransmitPlace& place, const char* formatRefusal) {
    if (!signal.isDbcSignal()) throw quor::Exception(translate(formatRefusal));
    if (place.width < 1 || place.width > CanTransmitSignal::mostBits)
        throw quor::Exception(translate("Signal width must be between 1 and 64 bits"));
    if (place.startBit < 0 || place.startBit > signal.lastPosition() || place.byteOrder > CanEndian::Big ||
        !place.bits().fitsIn(signal.message().payloadLength()))
        throw quor::Exception(translate("Signal does not fit within the message DLC"));
}

// Call `requirePlace` first: the casts to 16 bits rely on a width from 1 to 64 and a start bit
// that isn't negative.
void writePlace(const CanTransmitSignal& signal, const CanTransmitPlace& place) {
    // A counter may still have the data type of a float, which allows only one length.
    if (signal.isFloat() && place.width != signal.bitLength()) signal.setDbcDataType(CanDataType::Unsigned);
    signal.setBitLength(uint16_t(place.width));
    signal.setStartBit(uint16_t(place.startBit));
    signal.setByteOrder(place.byteOrder);
}

} // namespace

CanTransmitPlace CanTransmitPlace::of(const CanTransmitSignal& signal) {
    return {signal.bitLength(), signal.startBit(), signal.byteOrder()};
}

// ---- Counters

void configureCounter(const CanTransmitSignal& signal, const CanTransmitPlace& place, const String& name) {
    // Stands outside the step, so that a refused place leaves the setup untouched.
    requirePlace(signal, place, "Counter signals require DBC CAN format");
    runAsStep(signal.item()->getSetup(), translate("Configure CAN transmit counter"), [&] {
        writePlace(signal, place);
        signal.setCounterName(name);
    });
}

std::vector<String> listCounterNames(const Setup& setup) {
    // The set sorts the names and merges those of counters that share one. Counters without a name
    // add an empty string, which is taken out at the end.
    std::set<String> names;
    for (const CanTransmitMsg& message : CanTransmitMsg::listAll(setup))
        for (const CanTransmitSignal& signal : message.signals())
            if (signal.isDbcSignal() && signal.type() == CanTransmitType::Counter)
                names.insert(signal.counterName());
    names.erase(String());
    return {names.begin(), names.end()};
}

// ---- CRCs

CanTransmitCrcConfig::CanTransmitCrcConfig(CanTransmitSignal crcSignal)
    : place(CanTransmitPlace::of(crcSignal)),
      signal(std::move(crcSignal)),
      presets(listCrcPresets(signal.item()->getSetup())) {
    // Read even if the signal uses a preset, so that the user can switch to the signal's own
    // definition.
    definitions[messageLocal] = CanTransmitCrcDefinition::read(*signal.item());
    const RCPtr<SetupItem> used = signal.usesCrcPreset() ? signal.crcPreset() : nullptr;
    for (int index = 0; index < presetCount(); ++index) {
        definitions[index] = CanTransmitCrcDefinition::read(*presets[index]);
        // If no listed preset is the one in use, the selection stays at `messageLocal`.
        if (presets[index] == used) selected = index;
    }
}

// A stored preset gives its stored name even after `renamePreset`. The pending name is in
// `newNames`, and `writePreset` compares the two.
String CanTransmitCrcConfig::presetName(int index) const {
    if (index >= 0 && index < presetCount()) return presets[index]->getString(VID_NAME);
    return newNames.contains(index) ? newNames.at(index) : String();
}

void CanTransmitCrcConfig::requireFreeName(const String& name, int ownIndex) const {
    // Runs up to and including `presetCount()`, the index of the new preset. A pending name counts
    // in place of the stored one.
    for (int index = 0; index <= presetCount(); ++index)
        if (index != ownIndex && name == (newNames.contains(index) ? newNames.at(index) : presetName(index)))
            throw quor::Exception(translate("A CRC preset with that name already exists"));
}

void CanTransmitCrcConfig::addPreset(const String& name) {
    requireFreeName(name, presetCount());
    newNames[presetCount()] = name;
    // Copies the selected definition, so the selection may change only after this line.
    definitions[presetCount()] = definition();
    selected = presetCount();
}

void CanTransmitCrcConfig::renamePreset(const String& name) {
    if (selected == messageLocal) return;
    requireFreeName(name, selected);
    newNames[selected] = name;
}

void CanTransmitCrcConfig::removePreset() {
    // Does nothing for the signal's own definition or for a new preset that isn't stored yet.
    if (!isStoredPreset()) return;
    // A reference from this signal itself doesn't count, as the signal gives up the preset anyway.
    if (presets[selected]->hasReferrer(
            [this](SetupItem& reference) { return reference.getParent() != signal.item(); }))
        throw quor::Exception(
            translate("This preset is used by another signal. Remove those references before deleting it."));
    // The preset is only marked here and deleted in `apply`. It also stays in `presets`, so the
    // indexes of the other profiles don't shift.
    removedPreset = presets[selected];
    definitions[messageLocal] = definition();
    selected = messageLocal;
}

String CanTransmitCrcConfig::invalidText() {
    return translate("CRC configuration is invalid. Check the width, values, preset name, and byte ranges.");
}

bool CanTransmitCrcConfig::isValid() const {
    const CanTransmitCrcDefinition& chosen = definitions.at(selected);
    // `liesIn` accepts an empty range such as {3, 3}, so the second test is needed to refuse it. A
    // definition without ranges passes.
    const auto coversBytes = [dlc = signal.message().payloadLength()](const CanTransmitCrcRange& range) {
        return range.liesIn(dlc) && !crcRangeBytes(range, dlc).empty();
    };
    // Compares with the edited width in `place`, not with the width that the signal still has in
    // the setup.
    if (!chosen.fitsWidth(place.width) || !std::ranges::all_of(chosen.ranges, coversBytes)) return false;
    // The preset may have been deleted from the setup since it was listed.
    if (isStoredPreset() && !presets[selected]->isValid()) return false;
    if (!newNames.contains(selected)) return true;

    // The other presets keep their stored names, as only the selected preset is written.
    const String& name = newNames.at(selected);
    // The name of the removed preset is free again, as `apply` deletes that preset before it
    // writes the name.
    for (int index = 0; index < presetCount(); ++index)
        if (index != selected && presets[index] != removedPreset && presetName(index) == name) return false;
    // Counts bytes in UTF-8, not characters: 127 letters of two bytes each make 254 and are
    // refused.
    return !name.empty() && name.toUtf8().size() <= longestPresetName;
}

// Returns the item that is to hold the definition, or null if that is the signal's own item. Must
// run within the step of `apply`, as it may add or rename a preset.
RCPtr<SetupItem> CanTransmitCrcConfig::writePreset() const {
    if (selected == messageLocal) return nullptr;
    if (!isStoredPreset()) return addCrcPreset(signal.item()->getSetup(), newNames.at(selected));
    if (newNames.contains(selected) && newNames.at(selected) != presetName(selected))
        presets[selected]->setName(newNames.at(selected));
    return presets[selected];
}

void CanTransmitCrcConfig::apply() const {
    requirePlace(signal, place, "Counter and CRC signals require DBC CAN format");
    // Both checks come before the step, so that nothing is half written when one of them throws.
    if (!isValid()) throw quor::Exception(invalidText());
    runAsStep(signal.item()->getSetup(), translate("Configure CAN transmit CRC"), [this] {
        writePlace(signal, place);
        // Skips a preset that has already gone from the setup in the meantime.
        if (removedPreset && removedPreset->isValid()) removedPreset->remove();
        const RCPtr<SetupItem> preset = writePreset();
        // Null detaches the signal from its former preset, so that its own definition counts.
        signal.setCrcPreset(preset);
        // Writing to a preset changes the CRC of every signal that uses it.
        definitions.at(selected).write(preset ? *preset : *signal.item());
    });
}
