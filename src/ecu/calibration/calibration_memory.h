#pragma once

#include <optional>
#include <string>

#include "ecu/calibration/characteristic_cells.h"
#include "ecu/calibration/page_store.h"
#include "ecu/calibration/region_images.h"
#include "ecu/model/i_calibration.h"

namespace quorcom {

class AddressRangeSet;

/// The bytes of a calibration with their states. Changes aren't announced. Characteristics outside the
/// regions of calibration files are in `cells`. All other bytes outside regions are in `pages`.
class CalibrationMemory {
  public:
    enum class Written { Refused, Unchanged, StatesOfPages, Changed };

    explicit CalibrationMemory(Qin* definition);
    /// Copies all bytes. The definition has to be a copy of the other memory's definition.
    CalibrationMemory(const CalibrationMemory& other, Qin* definition);
    ~CalibrationMemory();

    RegionImages regions;
    CharacteristicCells cells;
    PageStore pages;

    // These functions work like those of ICalibration.

    Reading<EcuRaw> readRaw(const DataRef& range) const;
    ICalibration::ReferenceRaw readReferenceRaw(const DataRef& range) const;
    bool readBytes(const DataRef& range, std::span<uint8_t> bytes, std::span<ByteState> states) const;
    Written writeBytes(const DataRef& range, std::span<const uint8_t> bytes, const GivenStates& given);
    /// Sets the states of all bytes in regions and cells.
    void setAllStates(ByteState state);
    /// Returns the SHA-256 of the bytes in all regions, and of the cells that have values.
    std::string dataDigest() const;

    /// Returns the bytes of all characteristics as merged ranges in ascending order. The result is cached.
    const std::vector<DataRef>& characteristicRanges() const;
    /// Returns the bytes in regions and cells that have changed since the calibration was loaded. Checksums
    /// aren't included.
    AddressRangeSet modifiedBytes() const;
    /// Returns the bytes whose state has this code, or all of these flags.
    AddressRangeSet bytesWithState(ByteState selector) const;

  private:
    bool isCharacteristic(const DataRef& range) const;
    bool mayUsePages(const DataRef& range) const;
    /// Returns a byte of a characteristic, whether it is in a region or in a cell.
    CharacteristicCell cellAt(uint64_t key) const;
    bool writeCharacteristic(uint64_t key, std::span<const uint8_t> bytes, const GivenStates& given);

    quor::GuardedPtr<Qin> definition;
    mutable std::optional<std::vector<DataRef>> knownRanges;
};

} // namespace quorcom
