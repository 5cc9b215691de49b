#pragma once

#include "can/receive/can_signal_items.h"

/// How often the display asks for a value of OBD-II.
enum class ObdiiRate : uint8_t { Fast, Medium, Slow, VerySlow };

/// By which request the display gets a signal of OBD-II.
class CanSignalObdii final : public CanSignalItems {
  public:
    explicit CanSignalObdii(const CanSignalItems& signal) : CanSignalItems(signal) {}

    uint8_t mode() const;
    uint16_t pid() const;
    /// Of the answer to an extended parameter.
    uint8_t size() const;
    ObdiiRate rate() const;
    void setRate(ObdiiRate newRate) const;
};
