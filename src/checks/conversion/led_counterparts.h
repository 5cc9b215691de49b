#pragma once

#include <cstdint>
#include <optional>
#include <vector>

struct LedLayout;

/// Which LEDs of one display stand where those of another do, whatever either calls them. On some displays
/// one LED stands for a pair.
class LedCounterparts {
  public:
    LedCounterparts(const LedLayout& from, const LedLayout& to);

    /// The source's LED whose settings one of the target's takes; nothing without one.
    std::optional<uint16_t> originOf(uint16_t targetLed) const { return origins.at(targetLed); }
    /// Those of the target that take an LED's settings.
    std::vector<uint16_t> heirsOf(uint16_t sourceLed) const;

  private:
    std::vector<std::optional<uint16_t>> origins; // by LED of the target
};
