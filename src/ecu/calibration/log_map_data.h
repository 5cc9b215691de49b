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
class Qin;

/// What a calibration keeps for each cell of one log map. The second axis varies fastest.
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

    /// Gives it as many cells as the log map has, and the type of its targets, which has two bytes at least.
    void fitTo(const LogMap& logMap, const ICalibration& calibration);
    size_t targetSize() const { return targetType & quor::TaggedNumber::sizeMask; }
    quor::TaggedNumber targetAt(size_t cell) const;
    /// Takes the low bytes of the number as they are.
    void setTarget(size_t cell, const quor::TaggedNumber& number);
};

/// The data of all log maps of a calibration: of its definition's, of those that its file has brought along,
/// and of any other that is asked for.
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

    /// Of log maps that are still there: the definition's in their order, the others in that of their first
    /// use.
    std::vector<Record*> all();
    /// The data of a log map that had none are those of one from the file, which has its identifier, or else
    /// its name, if their shapes are the same. If their settings are too, that one gives them up.
    LogMapData& dataOf(const LogMap& logMap);
    std::optional<CellPlace> findCell(const LogMap& logMap, int first, int second);
    /// Keeps one that a file has defined, and gives it data.
    LogMapData& adopt(std::unique_ptr<LogMap> logMap);
    /// Takes the data of a calibration of whose definition this one has a copy.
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
