#pragma once

#include "can/receive/can_signal_items.h"

/// How often the display asks for an OBD-II value.
enum class ObdiiRate : uint8_t { Fast, Medium, Slow, VerySlow };

/// Tells which OBD-II request the display sends for a signal, and how often.
class CanSignalObdii final : public CanSignalItems {
  public:
    explicit CanSignalObdii(const CanSignalItems& signal) : CanSignalItems(signal) {}

    uint8_t mode() const;
    uint16_t pid() const;
    /// Returns the length of the answer to an extended parameter.
    uint8_t size() const;
    ObdiiRate rate() const;
    void setRate(ObdiiRate newRate) const;
};
