#pragma once

#include <cstdint>
#include <optional>
#include <utility>
#include <vector>

#include "framework/base/string.h"
#include "maths/formula_evaluator.h"

/// Setups store these numbers.
enum class WaveformType : uint8_t {
    None,
    Minimum,
    Maximum,
    Square,
    Sine,
    Cosine,
    Triangle,
    SawUp,
    SawDown,
    Random,
    Formula
};

struct WaveformSettings {
    WaveformType type = WaveformType::None;
    bool enabled = true;
    uint32_t rate = 100; ///< milliseconds from one value to the next; 0 counts as 1
    double step = 1;     ///< the difference between two values; in degrees for sine and cosine
    double minimum = 0;
    double maximum = 100;
    quor::String formula = {}; ///< "$1" stands for the time

    bool isActive() const { return enabled && type != WaveformType::None; }
    bool operator==(const WaveformSettings&) const = default;
};

/// Computes the values of a simulated channel. All times are in milliseconds.
class SimWaveform {
  public:
    /// Returns the types with their names, in the order in which the user sees them.
    static std::vector<std::pair<quor::String, WaveformType>> typeNames();
    /// Returns an empty text for an unknown type.
    static quor::String typeName(WaveformType type);

    explicit SimWaveform(const WaveformSettings& settings = {}) { setSettings(settings); }

    const WaveformSettings& settings() const { return current; }
    void setSettings(const WaveformSettings& settings);
    /// Returns the error in the formula; empty if there is none.
    const quor::String& formulaError() const { return error; }

    double valueAt(uint32_t time) const;
    /// Returns the time until the next value; 0 if a value is due.
    uint32_t timeToNextUpdate(uint32_t time) const;
    /// Returns the next value; empty if no value is due.
    std::optional<double> update(uint32_t time);

  private:
    uint32_t period() const { return current.rate == 0 ? 1 : current.rate; }
    void compileFormula();

    WaveformSettings current;
    uint32_t lastUpdate = 0;
    std::optional<qtr::FormulaEvaluator> evaluator;
    quor::String error;
};
