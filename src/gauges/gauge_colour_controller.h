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
    Comparator comparator{}; ///< invalid until one is chosen
    double threshold = 0;
    double tolerance = 0;
    quor::ColourRgba colour;
    uint32_t flashMs = 0; ///< the length of each phase of a flash; 0 for no flashing

    bool isMetBy(double value) const;
    bool isLitAt(std::chrono::milliseconds time) const;
    bool operator==(const WarningLevel&) const = default;
};

/// Returns a text for each warning that has a channel, but can never become active.
std::vector<quor::String> findIdleWarnings(const SetupItem& gauge);

/// Determines a gauge's colour from its four warnings, or else from its colour source. The last active
/// warning wins. In the editor, the user enters the channels' values.
class GaugeColourController : public quor::GuardedObject {
  public:
    using Clock = std::chrono::steady_clock;
    static constexpr int warningCount = 4;

    explicit GaugeColourController(Gauge& gauge);
    void load();
    void defineProperties(GaugeProperties& rows);
    /// Gives a warning without a colour the page's colour for warnings.
    void beginWarning(int level);

    /// Returns the colour at this time, or nothing while the gauge has its own colour.
    std::optional<quor::ColourRgba> colour(ColourGradient::Range gaugeRange, uint8_t alpha,
                                           Clock::time_point now) const;
    /// True if a flashing warning is active.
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
