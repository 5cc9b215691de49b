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

/// Describes how a channel's raw samples are converted to physical values. The functions in
/// sensor_conversion.h do the conversion. Threads may share a sensor, so it must not change once it is built.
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
    /// The bookmark of the item from which the sensor was loaded. A copy has no bookmark.
    struct Bookmark {
        Bookmark() = default;
        Bookmark(const Bookmark&) {}
        Bookmark& operator=(const Bookmark&) { return *this; }
        int32_t number = -1;
    };
    static constexpr int8_t noGain = 10;

    LogSensorInfo() = default;
    explicit LogSensorInfo(const quorcom::EcuObject& object);
    /// For samples that hold bytes of the ECU's memory.
    LogSensorInfo(const LogMapEntry& entry, const quorcom::EcuObject& object);
    quor::RCPtr<LogSensorInfo> clone() const { return new LogSensorInfo(*this); }

    quor::String name, comment;
    quor::units::UnitID units;
    double minimum = 0, maximum = 0;
    quor::String format;
    FormatKind formatKind = FormatKind::V1;
    quor::RCPtr<const Formatter> formatter;

    uint16_t tid = 0;        ///< the item type in stores, which determines `kind`
    int32_t groupIndex = -1; ///< the item's place among those of type `tid`, or -1
    Bookmark bookmark;

    quor::TaggedNumber::Tag dataType = quor::TaggedNumber::None;
    int32_t sampleSize = 2;
    bool isSigned = false;
    bool hasByteOrder = false, isLittleEndian = false;
    /// If this is 1 to 9, only eight bits of a 16-bit sample are used, beginning with bit `gain` - 1.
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
    /// The value of the lowest bit that is used.
    double gainWeight() const { return hasGain() ? 1 << (gain - 1) : 1; }
    /// Sets `isSigned`, and adapts `dataType`. Floating types are never signed.
    void setSigned(bool hasSign);
    /// Makes the formatter for `format`.
    void updateFormatter();

    /// Returns false if the item isn't a sensor that logs can have.
    bool load(const SetupItemAdaptor& item);
    /// Writes the sensor to an item. Throws a quor::Exception if the item can't hold the scaling.
    void save(SetupItemAdaptor item) const;

  private:
    void loadSampleType(const SetupItemAdaptor& item);
    void loadBitmask(const SetupItemAdaptor& item);
    bool loadTables(const SetupItemAdaptor& item);
    void saveTables(SetupItemAdaptor& item) const;
};

} // namespace qtr
