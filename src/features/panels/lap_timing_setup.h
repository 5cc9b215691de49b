#pragma once

#include <cstdint>

#include "setup/model/setup_item.h"

/// How a setup's laps are timed. The settings lie on a hidden channel, the collator, whose inputs feed the
/// predicted times and the average speeds. It is a view of the setup: without lap timing, in a locked setup
/// and in a package of screens it answers defaults and takes no edits.
///
/// Reading never writes. Edits write only what differs, and belong to the caller's undo step.
class LapTimingSetup {
  public:
    /// By the numbers of the collator's references.
    enum class Input : uint16_t { Speed = 1, Longitude, Latitude, Course };
    /// Setups store these numbers. All but that of GPS mean the beacon.
    enum class Mode : uint8_t { Unset = 0, Beacon = 1, Gps = 3 };

    explicit LapTimingSetup(Setup& setup) : setup(setup) {}

    bool isAvailable() const;
    /// Whether displays of the setup's type keep tracks: GPS counts a lap where it crosses a track's start.
    bool canKeepTracks() const;

    /// Makes the collator, its monitor entry and the five predefined outputs, where they are missing or
    /// wrong. A user's channel that has the name of an output gets another one.
    void ensureItems() const;
    /// Binds the display's own speed and GPS channels, unless any input is bound.
    void applyDefaultInputs() const;

    /// Null while there is none.
    quor::RCPtr<SetupItem> collator() const;

    /// Null while it isn't bound.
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
    quor::RCPtr<SetupItem> lapTimeItem() const;
    quor::RCPtr<SetupItem> addLapChannel(const char* name, uint8_t type) const;
    void ensureOutput(const char* name, uint8_t type) const;

    Setup& setup;
};

/// Gives the setups that are opened from now on the items of lap timing. Called once, at program start.
void plugInLapTiming();
