#include "gauges/gauge_features.h"

#include <algorithm>
#include <string_view>

#include "framework/base/name_list.h"
#include "framework/base/translate.h"
#include "gauges/shape_type.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/sensors/colour_gradient.h"
#include "setup/store/ids.h"
#include "setup/store/setup_item_adaptor.h"

namespace {

using Display = DisplayTypeInfo;
using Fill = ColourGradient::FillType;

class FeatureList {
  public:
    explicit FeatureList(const SetupItemAdaptor& gauge)
        : gauge(gauge), type(gauge.getValueOr<uint16_t>(VID_GAUGE, 0)) {
        search();
    }

    std::vector<GaugeFeature> found;

  private:
    void note(bool isUsed, FirmwareGate Display::* gate, const char* name) {
        if (isUsed) found.push_back({name, gate});
    }
    /// Also one whose channel is gone, or hasn't come along to a store of copies.
    bool hasInput(uint16_t number) const { return bool(gauge.findReferenceItem(number)); }
    bool isOn(uint16_t vid) const { return gauge.getInteger(vid) != 0; }

    bool hasGradient(Fill fill) const {
        for (const SetupItemAdaptor& child : gauge.childRange(TID_COLOUR_GRADIENT)) {
            if (child.getValueOr<Fill>(VID_GRADIENT_TYPE, Fill::None) != fill) continue;
            ColourGradient gradient;
            gradient.readFromItem(child);
            return gradient.style != ColourGradient::Style::None;
        }
        return false;
    }

    void search() {
        switch (type) {
            case GAUGE_SENSOR_SUPPLY:
                return note(hasInput(RID_SENSOR_SUPPLY), &Display::sensorSupplyControl,
                            "5V Sensor Supply Control");
            case GAUGE_ONSCREEN_LED: // its references have the numbers of its program
                return note(true, &Display::onScreenLeds, "On-screen LED Gauge");
            case GAUGE_LED:
            case GAUGE_MONO_LED:
            case GAUGE_RULE_LED:
                return;
            case GAUGE_CAMERA:
                note(true, &Display::cameraGauge, "Camera Gauge");
                break;
            case GAUGE_LIMITER:
                note(isOn(VID_MIRROR_HW_LEDS), &Display::limiterMirrorsLeds, "Limiter Gauge Mirror HW LEDs");
                break;
            case GAUGE_SHAPE:
                searchShape();
                break;
            case GAUGE_ROUND_TACHO:
                searchRoundTacho();
                break;
            case GAUGE_VT_BAR:
            case GAUGE_HT_BAR:
            case GAUGE_VS_BAR:
            case GAUGE_HS_BAR:
            case GAUGE_BAR_TACHO:
                searchBar();
                break;
            default:
                break;
        }
        note(hasInput(RID_VISIBILITY_INPUT), &Display::gaugeVisibilityInput, "Gauge Visibility Input");
        const auto colours =
            type == GAUGE_ROUND_TACHO ? &Display::roundTachoColourController : &Display::colourController;
        note(hasInput(RID_COLOUR_SOURCE), colours, "Gauge Colour Input");
        for (uint16_t number = RID_WARNING_1_SOURCE; number <= RID_WARNING_4_SOURCE; ++number)
            note(hasInput(number), colours, "Gauge Warnings");
    }

    void searchShape() {
        note(gauge.getValueOr<ShapeType>(VID_SHAPE, ShapeType::Rectangle) == ShapeType::Marker,
             &Display::markerShape, "Marker Shape");
        note(gauge.getValueOr<double>(VID_ANGLE_DEGREES, 0) != 0, &Display::shapeAngle, "Shape Gauge Angle");
        note(hasGradient(Fill::Fill), &Display::shapeFill, "Shape Gauge Fill Gradient");
        note(isOn(VID_TRANSPARENT), &Display::shapeFill, "Transparent Background");
    }

    void searchRoundTacho() {
        note(hasGradient(Fill::Fill), &Display::roundTachoGradients, "Round Tacho Fill Gradient");
        note(hasGradient(Fill::Background), &Display::roundTachoGradients, "Round Tacho Background Gradient");
        note(isOn(VID_TRANSPARENT), &Display::furtherTransparentBackground, "Transparent Background");
    }

    void searchBar() {
        note(isOn(type == GAUGE_BAR_TACHO ? VID_INTERPOLATE : VID_SMOOTH), &Display::smoothPosition,
             "Smooth Position");
        note(isOn(VID_INVERT), &Display::flip, "Flip X/Y");
        note(hasGradient(Fill::Fill), &Display::barFillGradient, "Bar Gauge Fill Gradient");
        note(hasGradient(Fill::Background), &Display::barBackgroundGradient, "Bar Gauge Background Gradient");
        note(isOn(VID_TRANSPARENT), &Display::transparentBackground, "Transparent Background");
    }

    const SetupItemAdaptor& gauge;
    const uint16_t type;
};

} // namespace

std::vector<GaugeFeature> listGaugeFeatures(const SetupItemAdaptor& gauge) {
    return FeatureList(gauge).found;
}

void GaugeLosses::add(const SetupItemAdaptor& gauge) {
    if (!to.supportsGauge(gauge.getValueOr<uint16_t>(VID_GAUGE, 0))) return;
    const quor::String name = gauge.getString(VID_NAME);
    for (const auto& [feature, gate] : listGaugeFeatures(gauge)) {
        if (!(from.*gate).canBeAvailable() || (to.*gate).canBeAvailable()) continue;
        auto loss = std::ranges::find(losses, std::string_view(feature),
                                      [](const auto& known) { return std::string_view(known.first); });
        if (loss == losses.end()) loss = losses.insert(loss, {feature, {}});
        if (std::ranges::count(loss->second, name) == 0) loss->second.push_back(name);
    }
}

void GaugeLosses::addAll(const SetupItemAdaptor& page) {
    for (const SetupItemAdaptor gauge : page.childRange(TID_GAUGE)) add(gauge);
}

quor::StringList GaugeLosses::texts() const {
    quor::StringList texts;
    for (const auto& [feature, gauges] : losses)
        texts.push_back(quor::translate("%0 can't be converted: %1")
                            .arg(quor::translate(feature))
                            .arg(quor::listOfNames(gauges)));
    return texts;
}
