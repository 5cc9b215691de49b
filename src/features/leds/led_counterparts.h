#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "framework/base/string_list.h"
#include "setup/store/setup_item_adaptor.h"

struct DisplayLED;
struct LedLayout;

/// Which LEDs of one display stand where those of another do, whatever either calls them. On some displays
/// one LED stands for a pair.
class LedCounterparts {
  public:
    /// Both must live as long.
    LedCounterparts(const LedLayout& from, const LedLayout& to);

    /// The source's LED whose settings one of the target's takes; nothing without one.
    std::optional<uint16_t> originOf(uint16_t targetLed) const { return origins.at(targetLed); }
    /// Those of the target that take an LED's settings.
    std::vector<uint16_t> heirsOf(uint16_t sourceLed) const;

    /// What one of the target's shows instead of a colour. Nothing for a colour that its display doesn't
    /// know; all others have the same numbers everywhere.
    std::optional<uint16_t> colourFor(const DisplayLED& led, uint16_t code) const;
    /// Gives a copied rule of the source the target's LEDs. Answers the names of those that it has lost.
    quor::StringList adaptRule(SetupItemAdaptor rule) const;

  private:
    bool adaptState(const SetupItemAdaptor& state, const SetupItemAdaptor& condition) const;

    const LedLayout &from, &to;
    std::vector<std::optional<uint16_t>> origins; // by LED of the target
};

/// Has all copied rules below an item, which come from one type of display, light the LEDs of another.
/// Answers in words which of them have lost which.
quor::StringList adaptLedRules(const SetupItemAdaptor& copies, uint16_t fromDisplay, uint16_t toDisplay);
