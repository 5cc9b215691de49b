#pragma once

#include <map>
#include <optional>
#include <vector>

#include "can/transmit/can_transmit_crc.h"

// What the dialogs for counters and CRCs edit. What they refuse is thrown as a quor::Exception for the user
// to read, and changes nothing.

/// Where a counter or a CRC lies.
struct CanTransmitPlace {
    int width = 8; ///< in bits
    int startBit = 0;
    quor::CanEndian byteOrder = quor::CanEndian::Little;

    static CanTransmitPlace of(const CanTransmitSignal& signal);
    quor::CanBitField bits() const { return quor::CanBitField::fromDbcStartBit(startBit, width, byteOrder); }
};

/// One undo step.
void configureCounter(const CanTransmitSignal& signal, const CanTransmitPlace& place,
                      const quor::String& name);
/// Those of the setup's shared counters, sorted.
std::vector<quor::String> listCounterNames(const Setup& setup);

/// The definitions among which a CRC signal chooses, with all that the user has done to them so far. Nothing
/// is written before `apply`, and then only what concerns the selected one.
///
/// A profile is the signal's own definition, the place of a preset, or the place behind those for a new one.
class CanTransmitCrcConfig {
  public:
    static constexpr int messageLocal = -1;

    explicit CanTransmitCrcConfig(CanTransmitSignal crcSignal);

    CanTransmitPlace place;

    int profile() const { return selected; }
    /// Edits of the former one are kept for when the user comes back.
    void selectProfile(int index) { selected = index; }
    /// Of the selected profile.
    CanTransmitCrcDefinition& definition() { return definitions.at(selected); }
    int presetCount() const { return int(presets.size()); }
    bool isStoredPreset() const { return selected >= 0 && selected < presetCount(); }
    /// As the setup has it; behind those, the name of the new one, which is empty without one.
    quor::String presetName(int index) const;

    /// Selects a new preset that is a copy of the selected profile. It replaces an earlier new one.
    void addPreset(const quor::String& name);
    /// Both are for the selected one.
    void renamePreset(const quor::String& name);
    /// The signal keeps its values as its own. Refused while another signal refers to it.
    void removePreset();
    bool hasRemovedPreset() const { return bool(removedPreset); }

    /// One undo step.
    void apply() const;

    /// The refusal of numbers, ranges and names.
    static quor::String invalidText();

  private:
    void requireFreeName(const quor::String& name, int ownIndex) const;
    bool isValid() const;
    quor::RCPtr<SetupItem> writePreset() const;

    const CanTransmitSignal signal;
    const std::vector<quor::RCPtr<SetupItem>> presets;
    std::map<int, CanTransmitCrcDefinition> definitions;
    std::map<int, quor::String> newNames; // also that of the new preset
    quor::RCPtr<SetupItem> removedPreset;
    int selected = messageLocal;
};
