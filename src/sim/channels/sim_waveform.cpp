/*
 * Computes simulated values from the time and the settings, with no state from one value to the
 * next; even the random type repeats its values. The time is divided into periods as long as the
 * rate, and the number of whole periods passed decides the value, while a formula gets the time
 * itself. An update gives at most one value per period and notes the start of that period. A
 * formula is compiled when the settings change, and its error is kept as text.
 */
#include "sim/channels/sim_waveform.h"

#include <cmath>
#include <numbers>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "maths/setup_script.h"

namespace {

// This order is just for display. Setups store the numbers of the enum, so entries can be moved
// here but not there.
constexpr std::pair<const char*, WaveformType> waveformNames[] = {
    {"None", WaveformType::None},         {"Minimum", WaveformType::Minimum},
    {"Maximum", WaveformType::Maximum},   {"Square", WaveformType::Square},
    {"Saw Up", WaveformType::SawUp},      {"Saw Down", WaveformType::SawDown},
    {"Triangle", WaveformType::Triangle}, {"Sine", WaveformType::Sine},
    {"Cosine", WaveformType::Cosine},     {"Random", WaveformType::Random},
    {"Formula", WaveformType::Formula},
};

/// Returns a random number for a period. It is the same in each run.
uint32_t noise(uint32_t periods) {
    // The products may overflow: unsigned numbers wrap, which is part of the mixing. The mask
    // leaves 31 bits, which randomStep relies on when it divides by 2 to the power of 31. Period 0
    // gives 1376312589.
    uint32_t mixed = periods * 57;
    mixed ^= mixed << 13;
    return (mixed * (mixed * mixed * 15731 + 789221) + 1376312589) & 0x7FFFFFFF;
}

double wrappedInto(double distance, double span) {
    // With a span of 0, fmod would return NaN.
    return span == 0 ? 0 : std::fmod(distance, span);
}

/// Returns a random part of the span.
double randomStep(uint32_t noise, double span) {
    // A whole span above 1 gives whole steps: noise of 1376312589 and a span of 100 give 89. A
    // span of 1 is scaled instead, to about 0.64, as its remainder would be 0 each time.
    const bool hasWholeSteps = std::abs(span) > 1 && span == std::trunc(span);
    return hasWholeSteps ? wrappedInto(noise, span) : noise / 0x1p31 * span;
}

} // namespace

std::vector<std::pair<quor::String, WaveformType>> SimWaveform::typeNames() {
    std::vector<std::pair<quor::String, WaveformType>> names;
    for (const auto& [name, type] : waveformNames) names.emplace_back(quor::translate(name), type);
    return names;
}

quor::String SimWaveform::typeName(WaveformType type) {
    for (const auto& [name, named] : waveformNames)
        if (named == type) return quor::translate(name);
    return {};
}

void SimWaveform::setSettings(const WaveformSettings& settings) {
    const bool isSameFormula = settings.type == current.type && settings.formula == current.formula;
    current = settings;
    if (!isSameFormula) compileFormula();
}

void SimWaveform::compileFormula() {
    // Cleared first, so that each failure below leaves no evaluator, and valueAt then returns NaN.
    evaluator.reset();
    error.clear();
    if (current.type != WaveformType::Formula) return;
    try {
        const qtr::SetupScript script = qtr::parseSetupScript(current.formula);
        if (!script.result.ok) {
            error = script.result.message;
            return;
        }
        auto entries = script.formula.toOperatorList().entries;
        const auto isUnknownInput = [](const auto& entry) {
            return entry.isInput() && entry.inputIndex() > 0;
        };
        if (std::ranges::any_of(entries, isUnknownInput))
            error = quor::translate("Only $1 has a value");
        else if (entries.empty())
            error = quor::translate("Failed to start formula evaluator");
        else
            evaluator.emplace(std::move(entries));
    } catch (const quor::Exception& failure) {
        error = failure.message();
    }
}

double SimWaveform::valueAt(uint32_t time) const {
    // At 250 ms and a rate of 100, 2 periods have passed, and a step of 10 gives a distance of 20.
    // The value stays the same until 300 ms.
    const uint32_t periods = time / period();
    const double low = current.minimum, high = current.maximum, span = high - low;
    const double distance = current.step * periods;
    const auto angle = [&] {
        return std::fmod(current.step * (std::numbers::pi / 180) * periods, 2 * std::numbers::pi);
    };
    switch (current.type) {
        case WaveformType::None:
        case WaveformType::Minimum:
            return low;
        case WaveformType::Maximum:
            return high;
        case WaveformType::Square:
            return periods % 2 == 0 ? low : high;
        case WaveformType::Sine:
            return low + (std::sin(angle()) + 1) * span / 2;
        case WaveformType::Cosine:
            return low + (std::cos(angle()) + 1) * span / 2;
        case WaveformType::Triangle: {
            // Goes up for one span and down for the next: between 0 and 100, a distance of 150
            // gives 100 - 50 = 50.
            const double way = wrappedInto(distance, 2 * span);
            return way < span ? low + way : high - (way - span);
        }
        case WaveformType::SawUp:
            return low + wrappedInto(distance, span);
        case WaveformType::SawDown:
            return high - wrappedInto(distance, span);
        case WaveformType::Random:
            return low + randomStep(noise(periods), span);
        case WaveformType::Formula:
            return evaluator ? evaluator->value(std::array{double(time)}) : std::nan("");
    }
    // Reached only by a number that is none of the enum's types.
    return distance;
}

uint32_t SimWaveform::timeToNextUpdate(uint32_t time) const {
    const uint32_t passed = time - lastUpdate; // a large number if the time has started again
    return passed < period() ? period() - passed : 0;
}

std::optional<double> SimWaveform::update(uint32_t time) {
    if (!current.isActive() || timeToNextUpdate(time) > 0) return std::nullopt;
    // Notes the start of the period, not the time of the call. At a rate of 100, a value fetched
    // at 250 counts as that of 200, so the next is due at 300 and delays don't add up.
    lastUpdate = time - time % period();
    return valueAt(time);
}
