#pragma once

#include <array>
#include <chrono>
#include <limits>
#include <optional>
#include <vector>

#include "framework/base/guarded_object.h"
#include "graphics/colours/gauge_colour_map.h"
#include "setup/sensors/sensor_value_names.h"

class Gauge;
class GaugeProperties;

/// A colour that a gauge takes while a channel's value meets a condition.
struct WarningLevel {
    Comparator comparator{}; ///< none at first
    double threshold = 0;
    double tolerance = 0;
    quor::ColourRgba colour;
    uint32_t flashMs = 0; ///< for so long it is shown, and hidden as long; 0 for always

    bool isMetBy(double value) const;
    bool isLitAt(std::chrono::milliseconds time) const;
    bool operator==(const WarningLevel&) const = default;
};

/// A text for each of a gauge's warnings that has a channel and can't ever be met.
std::vector<quor::String> findIdleWarnings(const SetupItem& gauge);

/// Colours a gauge by channels: by the value of its colour source, and above that by four warnings, of which
/// the last active one wins. On the PC the values are previews, which the user enters and no setup holds.
class GaugeColourController : public quor::GuardedObject {
  public:
    using Clock = std::chrono::steady_clock;
    static constexpr int warningCount = 4;

    explicit GaugeColourController(Gauge& gauge);
    void load();
    void defineProperties(GaugeProperties& rows);
    /// Gives a warning that has just got its channel the page's colour for it, unless it had one before.
    void beginWarning(int level);

    /// Nothing while the gauge has its own colour. The alpha is for a source without a map, whose value is
    /// the colour itself.
    std::optional<quor::ColourRgba> colour(ColourGradient::Range gaugeRange, uint8_t alpha,
                                           Clock::time_point now) const;
    /// Whether a warning that flashes is active.
    bool isFlashing() const;

  private:
    static constexpr double noPreview = std::numeric_limits<double>::quiet_NaN();

    bool isActive(int level) const;
    std::optional<quor::ColourRgba> sourceColour(ColourGradient::Range gaugeRange, uint8_t alpha) const;
    void setWarning(int level, const WarningLevel& wanted);
    void defineSource(GaugeProperties& rows);
    void defineWarning(GaugeProperties& rows, int level);

    Gauge& gauge;
    GaugeColourMap colourMap;
    double sourcePreview = noPreview;
    std::array<WarningLevel, warningCount> warnings;
    std::array<double, warningCount> warningPreviews{noPreview, noPreview, noPreview, noPreview};
};
