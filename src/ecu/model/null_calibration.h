/*
 * Answers the calls of a calibration without storing any bytes: raw reads return
 * default-constructed results, writes return false, and `readBytes` succeeds with zeros.
 */
#pragma once

#include <algorithm>

#include "ecu/model/i_calibration.h"

namespace quorcom {

/// A calibration that has no data and can't be written. The definition may be null.
class NullCalibration final : public ICalibration {
  public:
    explicit NullCalibration(Qin* definition) : qin(definition) {}

    Qin* definition() const override { return qin; }
    Reading<EcuRaw> readRaw(const DataRef&) const override { return {}; }
    ReferenceRaw readReferenceRaw(const DataRef&) const override { return {}; }
    bool writeRawMasked(const DataRef&, const EcuRaw&, const EcuRaw&, ByteState) override { return false; }
    // Fills both spans over their whole length, whatever range is asked for, so the caller's
    // buffers keep no old contents.
    bool readBytes(const DataRef&, std::span<uint8_t> bytes, std::span<ByteState> states) const override {
        std::ranges::fill(bytes, 0);
        std::ranges::fill(states, 0);
        return true;
    }
    bool writeBytes(const DataRef&, std::span<const uint8_t>, ByteState) override { return false; }
    bool writeBytes(const DataRef&, std::span<const uint8_t>, std::span<const ByteState>) override {
        return false;
    }

  private:
    // Not owned: this class doesn't delete it.
    Qin* qin;
};

} // namespace quorcom
