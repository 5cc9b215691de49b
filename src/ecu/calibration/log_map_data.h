#pragma once

#include <cstdint>
#include <list>
#include <memory>
#include <optional>
#include <vector>

#include "ecu/model/ecu_raw.h"
#include "framework/base/guarded_object.h"
#include "framework/base/tagged_number.h"

namespace quorcom {

class ICalibration;
class LogMap;

/// The data that a calibration has for the cells of one log map. The second axis varies fastest.
struct LogMapData {
    struct Cell {
        float value = 0;
        int32_t weight = 0;
    };

    std::vector<Cell> cells;
    std::vector<ByteState> states;
    quor::TaggedNumber::Tag targetType = quor::TaggedNumber::Int16;
    std::vector<uint8_t> target; ///< little-endian
    std::vector<uint32_t> mod;

    /// Sets the number of cells and the type of the targets to those of the log map.
    void fitTo(const LogMap& logMap, const ICalibration& calibration);
    size_t targetSize() const { return targetType & quor::TaggedNumber::sizeMask; }
    quor::TaggedNumber targetAt(size_t cell) const;
    /// Stores the low bytes of the number without a conversion.
    void setTarget(size_t cell, const quor::TaggedNumber& number);
};

/// The data of all log maps of a calibration, including those that only its file contains.
class LogMapRecords {
  public:
    struct Record {
        quor::GuardedPtr<const LogMap> logMap;
        LogMapData data;
    };
    struct CellPlace {
        LogMapData& data;
        size_t index;
    };

    explicit LogMapRecords(const ICalibration& calibration);
    ~LogMapRecords();

    /// Returns the data of all log maps that still exist, beginning with those of the definition.
    std::vector<Record*> all();
    /// Returns the data of a log map. New data is copied from a log map of the file with the same UUID or
    /// name, if both have the same shape.
    LogMapData& dataOf(const LogMap& logMap);
    std::optional<CellPlace> findCell(const LogMap& logMap, int first, int second);
    /// Takes over a log map that was created from a file, and creates its data.
    LogMapData& adopt(std::unique_ptr<LogMap> logMap);
    /// Copies all data of another calibration. The definition has to be a copy of the other calibration's
    /// definition.
    void copyFrom(LogMapRecords& other);

  private:
    std::list<Record>::iterator find(const LogMap* logMap);
    const LogMap* findDonor(const LogMap& logMap) const;
    LogMapData& add(const LogMap& logMap);

    const ICalibration& calibration;
    std::list<Record> records;
    std::vector<std::unique_ptr<LogMap>> ownedLogMaps;
};

} // namespace quorcom
