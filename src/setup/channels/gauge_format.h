#pragma once

#include <cstdint>

#include "framework/base/string.h"

class Setup;
struct DisplayLabel;

/// A time of day or a duration, split as displays store it.
struct TimeFields {
    bool isNegative = false;
    uint8_t hours = 0;
    uint8_t minutes = 0;
    uint8_t seconds = 0;
    uint16_t milliseconds = 0;
    uint16_t day = 0;
    uint8_t month = 0;
    uint8_t year = 0; ///< the last two digits

    static TimeFields ofSeconds(double seconds);
};

/// The format in which a gauge shows a value, read from a short text. "9.9" is a number with one decimal,
/// "90" a number rounded to tens, "HMs" a time such as 12:05:09, "X" a hexadecimal number, and "vs" the
/// display's serial number.
class GaugeFormat {
  public:
    /// Reads the text. If `setup` is null, the setup's name and version are shown as "?".
    explicit GaugeFormat(const quor::String& text, const Setup* setup = nullptr);

    bool isValid() const { return valid; }
    /// Returns the reason why the text isn't a valid format. Some errors have no message.
    const quor::String& errorMessage() const { return error; }
    bool isTime() const { return kind == Kind::Time; }

    /// Formats a number, or a time in seconds. If the format is invalid, returns the plain number.
    quor::String format(double value) const;
    quor::String formatSeconds(double value) const;
    /// Formats a time. Returns "ERR" if the format isn't one for times.
    quor::String formatTime(const TimeFields& time) const;
    /// Returns an example of a formatted value, for measuring and for previews.
    quor::String sampleText() const;

  private:
    friend class GaugeFormatParser;

    enum class Kind : uint8_t { Number, Hexadecimal, Binary, Time };
    enum TimeFlag : uint16_t {
        Hours24 = 0x1,
        Hours12 = 0x2,
        Minutes = 0x4, ///< within the hour
        Seconds = 0x8, ///< within the minute
        Tenths = 0x10,
        Hundredths = 0x20,
        Date = 0x40,
        DateWithName = 0x80,
        Thousandths = 0x100,
        TotalSeconds = 0x200,
        TotalMinutes = 0x400
    };

    bool has(unsigned timeFlags) const { return timeFormat & timeFlags; }
    quor::String labelText() const;
    quor::String formatNumber(double value, size_t width) const;
    quor::String formatDate(const TimeFields& time) const;

    const Setup* setup;
    bool valid = false;
    quor::String error;

    Kind kind = Kind::Number;
    const DisplayLabel* label = nullptr; // shown instead of the value
    bool showSign = false;
    bool hasPoint = false;
    size_t digits = 0;       // before the point
    size_t paddedDigits = 0; // how many of the digits are filled with zeros
    size_t decimals = 0;
    double step = 1;           // whole numbers are rounded to multiples of it
    double fractionSteps = 1;  // the number of steps between two whole numbers: 20 for "9.95"
    double fractionFactor = 1; // one step in the shown decimals: 5 for "9.95"
    unsigned timeFormat = 0;   // a set of TimeFlag bits
};
