#pragma once

#include <cstdint>

#include "ecu/model/rational_function.h"
#include "framework/units/unit_id.h"
#include "logdata/channels/formatter.h"
#include "maths/math_operator_list.h"
#include "setup/sensors/bit_string_table.h"
#include "setup/sensors/function_string.h"
#include "setup/sensors/function_table.h"

namespace quorcom {
class EcuObject;
}

namespace qtr {

/// The bytes of an ECU's memory that a channel has recorded.
struct LogMapEntry {
    int32_t position = 0;
    int32_t width = 0;
};

/// How the raw samples of a channel become physical values; sensor_conversion.h does that. Once it is built
/// nobody changes it, and threads may share it.
class LogSensorInfo : public quor::RCObject {
  public:
    enum class Kind {
        None,
        Scalar,
        Rational,
        Integrate,
        Bitmask,
        FunctionTable,
        FunctionString,
        ComString,
        BitString,
        Maths,
    };
    enum class FormatKind { V1 = 2, V2 = 3 };
    /// Leads to the item that it was loaded from. A copy has none.
    struct Bookmark {
        Bookmark() = default;
        Bookmark(const Bookmark&) {}
        Bookmark& operator=(const Bookmark&) { return *this; }
        int32_t number = -1;
    };
    static constexpr int8_t noGain = 10;

    LogSensorInfo() = default;
    explicit LogSensorInfo(const quorcom::EcuObject& object);
    /// For samples that are the object's bytes as they lie in memory, or just one of them.
    LogSensorInfo(const LogMapEntry& entry, const quorcom::EcuObject& object);
    quor::RCPtr<LogSensorInfo> clone() const { return new LogSensorInfo(*this); }

    quor::String name, comment;
    quor::units::UnitID units;
    double minimum = 0, maximum = 0;
    quor::String format;
    FormatKind formatKind = FormatKind::V1;
    quor::RCPtr<const Formatter> formatter;

    uint16_t tid = 0;        ///< its kind, as stores tell it
    int32_t groupIndex = -1; ///< among the items of that TID; -1 where an item of another one holds it
    Bookmark bookmark;

    quor::TaggedNumber::Tag dataType = quor::TaggedNumber::None;
    int32_t sampleSize = 2;
    bool isSigned = false;
    bool hasByteOrder = false, isLittleEndian = false;
    /// 1 to 9: of a sample of 16 bits, the eight from bit `gain` - 1 on count. 0: all of them do.
    int8_t gain = noGain;
    uint64_t bitmask = 0; ///< 0 for all bits

    quorcom::RationalFunction scaling;
    bool isReciprocal = false;
    FunctionTable functionTable;
    FunctionString functionString;
    BitStringTable bitString;
    int16_t count = 0; ///< characters of an ECU's text
    quor::String mathFunction;
    MathOperatorList mathsOperators;

    Kind kind() const;
    bool hasGain() const { return gain >= 1 && gain < noGain; }
    /// What the lowest bit that counts is worth.
    double gainWeight() const { return hasGain() ? 1 << (gain - 1) : 1; }
    /// The data type follows; a floating one is never signed.
    void setSigned(bool hasSign);
    /// Makes the formatter for `format`.
    void updateFormatter();

    /// False for an item that is no sensor, or one that logs can't have.
    bool load(const SetupItemAdaptor& item);
    /// Throws a quor::Exception for a scaling that only rational sensors can hold; what was written stays.
    void save(SetupItemAdaptor item) const;

  private:
    void loadSampleType(const SetupItemAdaptor& item);
    void loadBitmask(const SetupItemAdaptor& item);
    bool loadTables(const SetupItemAdaptor& item);
    void saveTables(SetupItemAdaptor& item) const;
};

} // namespace qtr
