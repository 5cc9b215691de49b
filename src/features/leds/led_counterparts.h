#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "framework/base/string_list.h"
#include "setup/store/setup_item_adaptor.h"

struct DisplayLED;
struct LedLayout;

/// Finds the LEDs that are in the same places on two displays. On some displays, one LED stands for a pair.
class LedCounterparts {
  public:
    /// Both layouts must outlive this object.
    LedCounterparts(const LedLayout& from, const LedLayout& to);

    /// Returns the source's LED in the place of a target's LED.
    std::optional<uint16_t> originOf(uint16_t targetLed) const { return origins.at(targetLed); }
    /// Returns the target's LEDs in the place of a source's LED.
    std::vector<uint16_t> heirsOf(uint16_t sourceLed) const;

    /// Converts a colour for one of the target's LEDs. Returns nothing if the target's display doesn't
    /// support the colour.
    std::optional<uint16_t> colourFor(const DisplayLED& led, uint16_t code) const;
    /// Changes a copied rule from the source's LEDs to the target's. Returns messages about what the rule no
    /// longer does.
    quor::StringList adaptRule(SetupItemAdaptor rule) const;

  private:
    enum class Fate : uint8_t { Kept, OtherColour, Lost };

    Fate adaptState(const SetupItemAdaptor& state, const SetupItemAdaptor& condition) const;
    bool adaptInterpolation(SetupItemAdaptor condition, std::vector<uint16_t> before) const;
    std::span<const uint16_t> adaptBits(SetupItemAdaptor condition,
                                        const std::vector<uint16_t>& before) const;

    const LedLayout &from, &to;
    std::vector<std::optional<uint16_t>> origins; // the source's LEDs, by the indices of the target's
};

/// Changes all copied rules below an item from the LEDs and inputs of one display to those of another.
/// Returns messages about what the rules no longer do.
quor::StringList adaptLedRules(const SetupItemAdaptor& copies, uint16_t fromDisplay, uint16_t toDisplay);
