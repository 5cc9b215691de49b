#pragma once

#include <cstdint>

#include "setup/channels/lap_speeds.h"
#include "setup/model/setup_item.h"

/// The settings of a setup's lap timing. Most are stored in a hidden channel, the collator. If lap timing
/// isn't available, getters return defaults and setters do nothing.
///
/// Setters write as a part of the caller's undo step.
class LapTimingSetup {
  public:
    /// The inputs, with the numbers of the collator's references as values.
    enum class Input : uint16_t { Speed = 1, Longitude, Latitude, Course };
    /// Setups store these numbers. `Unset` stands for the beacon, too.
    enum class Mode : uint8_t { Unset = 0, Beacon = 1, Gps = 3 };

    explicit LapTimingSetup(Setup& setup) : setup(setup) {}

    bool isAvailable() const;
    /// True if the setup's display can store tracks, which lap timing by GPS needs.
    bool canKeepTracks() const;

    /// Makes the items of lap timing that are missing, and repairs the outputs.
    void ensureItems() const;
    /// Connects the display's own speed and GPS channels, unless an input is connected already.
    void applyDefaultInputs() const;

    /// Returns null if there is none.
    quor::RCPtr<SetupItem> collator() const;

    /// Returns null if the input isn't connected.
    quor::RCPtr<SetupItem> input(Input which) const;
    void setInput(Input which, const quor::RCPtr<SetupItem>& channel) const;

    /// In metres.
    uint32_t trackWidth() const;
    void setTrackWidth(uint32_t metres) const;
    Mode lapPredictMode() const;
    void setLapPredictMode(Mode mode) const;
    bool useAimBeacon() const;
    void setUseAimBeacon(bool isAim) const;
    /// In milliseconds.
    uint32_t beaconTimeout() const;
    void setBeaconTimeout(uint32_t milliseconds) const;

  private:
    quor::RCPtr<SetupItem> findChannel(const char* name) const;
    quor::RCPtr<SetupItem> findOrAddLapTimeItem() const;
    quor::RCPtr<SetupItem> addLapChannel(const char* name, LapValue value) const;
    void ensureOutput(const char* name, LapValue value) const;

    Setup& setup;
};

/// Adds the items of lap timing to all setups that are opened from then on.
void plugInLapTiming();
