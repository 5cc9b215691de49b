#pragma once

#include <optional>
#include <string>

#include "ecu/calibration/characteristic_cells.h"
#include "ecu/calibration/page_store.h"
#include "ecu/calibration/region_images.h"
#include "ecu/model/i_calibration.h"

namespace quorcom {

class AddressRangeSet;

/// The bytes of a calibration with their states. A range within the characteristics of an A2L definition is
/// served byte by byte, by a region that files hold or else by cells. Any other is served by the active
/// region in which it begins, beyond whose end it is missing, or else by the pages. It tells nobody of
/// changes.
class CalibrationMemory {
  public:
    enum class Written { Refused, Unchanged, StatesOfPages, Changed };

    explicit CalibrationMemory(Qin* definition);
    /// For a copy of the other's definition.
    CalibrationMemory(const CalibrationMemory& other, Qin* definition);
    ~CalibrationMemory();

    RegionImages regions;
    CharacteristicCells cells;
    PageStore pages;

    // As those of ICalibration.

    Reading<EcuRaw> readRaw(const DataRef& range) const;
    ICalibration::ReferenceRaw readReferenceRaw(const DataRef& range) const;
    bool readBytes(const DataRef& range, std::span<uint8_t> bytes, std::span<ByteState> states) const;
    Written writeBytes(const DataRef& range, std::span<const uint8_t> bytes, const GivenStates& given);
    /// Of regions and cells. Cells stay as missing as they are.
    void setAllStates(ByteState state);
    /// Of all regions, and of the cells that have values.
    std::string dataDigest() const;

    /// Ascending and merged. They are found once.
    const std::vector<DataRef>& characteristicRanges() const;
    /// The data of regions and the cells that aren't as they were loaded.
    AddressRangeSet modifiedBytes() const;
    /// Those that have a code below 32, or else all of these flags.
    AddressRangeSet bytesWithState(ByteState selector) const;

  private:
    bool isCharacteristic(const DataRef& range) const;
    bool mayUsePages(const DataRef& range) const;
    /// What a byte of a characteristic is, wherever it is kept.
    CharacteristicCell cellAt(uint64_t key) const;
    bool writeCharacteristic(uint64_t key, std::span<const uint8_t> bytes, const GivenStates& given);

    quor::GuardedPtr<Qin> definition;
    mutable std::optional<std::vector<DataRef>> knownRanges;
};

} // namespace quorcom
