#pragma once

#include <map>
#include <optional>
#include <vector>

#include "can/transmit/can_transmit_crc.h"

// The settings that the dialogs for counters and CRCs edit. If a function refuses a change, it changes
// nothing, and throws a quor::Exception with the reason for the user.

/// The place of a counter or a CRC in its frame.
struct CanTransmitPlace {
    int width = 8; ///< in bits
    int startBit = 0;
    quor::CanEndian byteOrder = quor::CanEndian::Little;

    static CanTransmitPlace of(const CanTransmitSignal& signal);
    quor::CanBitField bits() const { return quor::CanBitField::fromDbcStartBit(startBit, width, byteOrder); }
};

/// Writes the settings of a counter in one undo step.
void configureCounter(const CanTransmitSignal& signal, const CanTransmitPlace& place,
                      const quor::String& name);
/// Returns the names of all shared counters of the setup, sorted.
std::vector<quor::String> listCounterNames(const Setup& setup);

/// The definitions among which the user can choose for a CRC signal, with the user's changes. Only `apply`
/// writes to the setup, and only the selected definition.
///
/// A profile is a number that stands for a definition: `messageLocal` for the signal's own one, or the index
/// of a preset. A new preset has the index after the last one.
class CanTransmitCrcConfig {
  public:
    static constexpr int messageLocal = -1;

    explicit CanTransmitCrcConfig(CanTransmitSignal crcSignal);

    CanTransmitPlace place;

    int profile() const { return selected; }
    /// Selects another profile. The former profile keeps its changes.
    void selectProfile(int index) { selected = index; }
    /// Returns the definition of the selected profile.
    CanTransmitCrcDefinition& definition() { return definitions.at(selected); }
    int presetCount() const { return int(presets.size()); }
    bool isStoredPreset() const { return selected >= 0 && selected < presetCount(); }
    /// Returns the stored name of a preset, or the name of the new preset.
    quor::String presetName(int index) const;

    /// Adds a preset as a copy of the selected profile, and selects it. Replaces an earlier new preset.
    void addPreset(const quor::String& name);
    /// Renames the selected preset.
    void renamePreset(const quor::String& name);
    /// Removes the selected preset. The signal keeps the preset's values as its own definition. Throws if
    /// another signal uses the preset.
    void removePreset();
    bool hasRemovedPreset() const { return bool(removedPreset); }

    /// Writes the place and the selected definition, and deletes a removed preset, in one undo step.
    void apply() const;

    /// Returns the text for wrong numbers, ranges or names.
    static quor::String invalidText();

  private:
    void requireFreeName(const quor::String& name, int ownIndex) const;
    bool isValid() const;
    quor::RCPtr<SetupItem> writePreset() const;

    const CanTransmitSignal signal;
    const std::vector<quor::RCPtr<SetupItem>> presets;
    std::map<int, CanTransmitCrcDefinition> definitions;
    std::map<int, quor::String> newNames; // by profile, including the new preset
    quor::RCPtr<SetupItem> removedPreset;
    int selected = messageLocal;
};
