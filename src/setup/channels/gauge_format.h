#pragma once

#include <cstdint>

#include "framework/base/string.h"

class Setup;
struct DisplayLabel;

/// A time of day or a duration, in the parts that displays keep.
struct TimeFields {
    bool isNegative = false;
    uint8_t hours = 0;
    uint8_t minutes = 0;
    uint8_t seconds = 0;
    uint16_t milliseconds = 0;
    uint16_t day = 0;
    uint8_t month = 0;
    uint8_t year = 0; ///< of its century

    static TimeFields ofSeconds(double seconds);
};

/// How a gauge shows a value, as a short text tells it: "9.9" is a number with one decimal, "90" one that is
/// rounded to tens, "HMs" a time such as 12:05:09, "X" a hexadecimal number, "vs" the display's serial
/// number.
class GaugeFormat {
  public:
    /// Without a setup, "?" stands for its name and version.
    explicit GaugeFormat(const quor::String& text, const Setup* setup = nullptr);

    bool isValid() const { return valid; }
    /// Why the text is no format. Some faults have no message.
    const quor::String& errorMessage() const { return error; }
    bool isTime() const { return kind == Kind::Time; }

    /// A text that is no format gives the plain number.
    quor::String format(double value) const;
    /// The same, with a format of times for a value in seconds.
    quor::String formatSeconds(double value) const;
    /// "ERR" for a format of other values.
    quor::String formatTime(const TimeFields& time) const;
    /// What a value looks like, to measure and to preview it.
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
    const DisplayLabel* label = nullptr; // shown in place of any value
    bool showSign = false;
    bool hasPoint = false;
    size_t digits = 0;       // before the point
    size_t paddedDigits = 0; // those of them that zeros fill
    size_t decimals = 0;
    double step = 1;           // whole numbers are rounded to its multiples
    double fractionSteps = 1;  // in which the part behind the point is counted
    double fractionFactor = 1; // of its digits: 5 for halves
    unsigned timeFormat = 0;   // of TimeFlag
};
