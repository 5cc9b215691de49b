#pragma once

#include <cstdint>
#include <optional>
#include <utility>
#include <vector>

#include "framework/base/string.h"
#include "maths/formula_evaluator.h"

/// As setups store it.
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
    double step = 1;     ///< how far each value goes on; in degrees for sine and cosine
    double minimum = 0;
    double maximum = 100;
    quor::String formula = {}; ///< in which "$1" is the time

    bool isActive() const { return enabled && type != WaveformType::None; }
    bool operator==(const WaveformSettings&) const = default;
};

/// Makes a simulated channel's values out of the time, which is in milliseconds.
class SimWaveform {
  public:
    /// In the order in which they are offered.
    static std::vector<std::pair<quor::String, WaveformType>> typeNames();
    /// Empty for a type that there isn't.
    static quor::String typeName(WaveformType type);

    explicit SimWaveform(const WaveformSettings& settings = {}) { setSettings(settings); }

    const WaveformSettings& settings() const { return current; }
    void setSettings(const WaveformSettings& settings);
    /// Why the formula gives no numbers; empty when it does, and for the other types.
    const quor::String& formulaError() const { return error; }

    double valueAt(uint32_t time) const;
    /// 0 when a value is due.
    uint32_t timeToNextUpdate(uint32_t time) const;
    /// The next value, once in each period of an active waveform.
    std::optional<double> update(uint32_t time);

  private:
    uint32_t period() const { return current.rate == 0 ? 1 : current.rate; }
    void compileFormula();

    WaveformSettings current;
    uint32_t lastUpdate = 0;
    std::optional<qtr::FormulaEvaluator> evaluator;
    quor::String error;
};
