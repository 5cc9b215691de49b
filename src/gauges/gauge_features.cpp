/*
 * Finds out which features of a gauge depend on the type of display, and what is lost when gauges
 * go to another display. One table joins types of gauges, the value or gradient that they use, and
 * the gate of the display: isDrawn asks it whether a setting has an effect, and FeatureList asks
 * it what is in use. GaugeLosses compares the gates of two displays for these features, and
 * collects names for the messages. It must see the gauges before convertColourModes, which deletes
 * values that its tests read.
 */
#include "gauges/gauge_features.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "framework/base/name_list.h"
#include "framework/base/translate.h"
#include "gauges/gauge.h"
#include "gauges/page_scaling.h"
#include "gauges/shape_type.h"
#include "graphics/bitmaps/graphic_file_path.h"
#include "graphics/bitmaps/image_files.h"
#include "graphics/fonts/font_holders.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/setup.h"
#include "setup/store/ids.h"
#include "setup/store/setup_item_adaptor.h"

namespace {

using Display = DisplayTypeInfo;
using Fill = ColourGradient::FillType;

using Types = std::array<uint16_t, 5>;
// Unused places are filled with 0. A list of more than five types needs a larger array.
constexpr Types shapes{GAUGE_SHAPE}, needles{GAUGE_RTACHO_BMP}, roundTachos{GAUGE_ROUND_TACHO},
    barTachos{GAUGE_BAR_TACHO}, plainBars{GAUGE_VT_BAR, GAUGE_HT_BAR, GAUGE_VS_BAR, GAUGE_HS_BAR},
    bars{GAUGE_VT_BAR, GAUGE_HT_BAR, GAUGE_VS_BAR, GAUGE_HS_BAR, GAUGE_BAR_TACHO};

/// A value or a gradient that changes the looks of some types of gauges.
struct DrawnFeature {
    Types types;
    uint16_t vid;  ///< 0 for a gradient
    Fill gradient; ///< none for a value
    GaugeFeature feature;
};

// One value may stand in several rows with different gates: VID_TRANSPARENT depends on shapeFill
// for shapes, but on transparentBackground for bars. An empty gradient must equal Fill::None, with
// which isUsed and isDrawn compare it.
const DrawnFeature drawnFeatures[] = {
    {shapes, VID_ANGLE_DEGREES, {}, {"Shape Gauge Angle", &Display::shapeAngle}},
    {shapes, 0, Fill::Background, {"Shape Gauge Background Gradient", &Display::shapeFill}},
    {shapes, VID_TRANSPARENT, {}, {"Transparent Background", &Display::shapeFill}},
    {needles, 0, Fill::Fill, {"Needle Gauge Fill Gradient", &Display::needleFillGradient}},
    {roundTachos, VID_SMOOTH, {}, {"Smooth Position", &Display::roundTachoSmoothPosition}},
    {roundTachos, 0, Fill::Fill, {"Round Tacho Fill Gradient", &Display::roundTachoGradients}},
    {roundTachos, 0, Fill::Background, {"Round Tacho Background Gradient", &Display::roundTachoGradients}},
    {roundTachos, VID_TRANSPARENT, {}, {"Transparent Background", &Display::furtherTransparentBackground}},
    {plainBars, VID_SMOOTH, {}, {"Smooth Position", &Display::smoothPosition}},
    {barTachos, VID_INTERPOLATE, {}, {"Smooth Position", &Display::smoothPosition}},
    {bars, VID_INVERT, {}, {"Flip X/Y", &Display::flip}},
    {bars, 0, Fill::Fill, {"Bar Gauge Fill Gradient", &Display::barFillGradient}},
    {bars, 0, Fill::Background, {"Bar Gauge Background Gradient", &Display::barBackgroundGradient}},
    {bars, VID_TRANSPARENT, {}, {"Transparent Background", &Display::transparentBackground}},
};

// Whatever has no row counts as drawn. Where a type and a setting have a row, its gate decides: a
// shape's VID_ANGLE_DEGREES is drawn only if shapeAngle can be available.
bool isDrawnOn(const Display& display, uint16_t type, uint16_t vid, Fill gradient) {
    return std::ranges::none_of(drawnFeatures, [&](const DrawnFeature& each) {
        return each.vid == vid && each.gradient == gradient && std::ranges::count(each.types, type) != 0 &&
               !(display.*each.feature.gate).canBeAvailable();
    });
}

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
    /// True if the gauge refers to a channel, even to a missing one.
    bool hasInput(uint16_t number) const { return bool(gauge.findReferenceItem(number)); }
    bool isOn(uint16_t vid) const { return gauge.getInteger(vid) != 0; }

    bool hasGradient(Fill fill) const {
        for (const SetupItemAdaptor& child : gauge.childRange(TID_COLOUR_GRADIENT)) {
            // The first gradient of the wanted type decides. Its style may still be None, which
            // counts as unused.
            if (child.getValueOr<Fill>(VID_GRADIENT_TYPE, Fill::None) != fill) continue;
            ColourGradient gradient;
            gradient.readFromItem(child);
            return gradient.style != ColourGradient::Style::None;
        }
        return false;
    }

    // Types that return inside the switch get no further features. Those that break go on to the
    // table, the visibility and the colours.
    void search() {
        switch (type) {
            case GAUGE_SENSOR_SUPPLY:
                return note(hasInput(RID_SENSOR_SUPPLY), &Display::sensorSupplyControl,
                            "5V Sensor Supply Control");
            case GAUGE_ONSCREEN_LED: // the numbers of its references have another meaning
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
                note(gauge.getValueOr<ShapeType>(VID_SHAPE, ShapeType::Rectangle) == ShapeType::Marker,
                     &Display::markerShape, "Marker Shape");
                break;
            default:
                break;
        }
        for (const DrawnFeature& each : drawnFeatures)
            if (std::ranges::count(each.types, type) != 0 && isUsed(each)) found.push_back(each.feature);
        // A gauge that is hidden without an input needs this feature as well. A missing
        // VID_VISIBLE counts as visible.
        note(hasInput(RID_VISIBILITY_INPUT) || !gauge.getBool(VID_VISIBLE, true),
             &Display::gaugeVisibilityInput, "Gauge Visibility Input");
        const auto colours =
            type == GAUGE_ROUND_TACHO ? &Display::roundTachoColourController : &Display::colourController;
        note(hasInput(RID_COLOUR_SOURCE), colours, "Gauge Colour Input");
        // Relies on the four numbers following one another. Several sources give the same feature
        // more than once, and GaugeLosses::note drops the repeated names.
        for (uint16_t number = RID_WARNING_1_SOURCE; number <= RID_WARNING_4_SOURCE; ++number)
            note(hasInput(number), colours, "Gauge Warnings");
    }

    // Gradient rows must be handled first, since their vid is 0 and names no value.
    bool isUsed(const DrawnFeature& feature) const {
        if (feature.gradient != Fill::None) return hasGradient(feature.gradient);
        // Compared as a number, since a zero may be stored as -0.
        if (feature.vid == VID_ANGLE_DEGREES) return gauge.getValueOr<double>(feature.vid, 0) != 0;
        return isOn(feature.vid);
    }

    // Refers to the caller's gauge, so a list must not outlive it. listGaugeFeatures keeps only
    // the result.
    const SetupItemAdaptor& gauge;
    const uint16_t type;
};

} // namespace

std::vector<GaugeFeature> listGaugeFeatures(const SetupItemAdaptor& gauge) {
    return FeatureList(gauge).found;
}

bool isDrawn(const Gauge& gauge, uint16_t vid) {
    return isDrawnOn(gauge.displayType(), gauge.typeNumber(), vid, Fill::None);
}

// The vid 0 selects the rows for gradients, while the other overload passes Fill::None to select
// those for values.
bool isDrawn(const SetupItem& gauge, Fill gradient) {
    return isDrawnOn(gauge.getSetup().getDisplayType(), gauge.getValueOr<uint16_t>(VID_GAUGE, 0), 0,
                     gradient);
}

namespace {

/// True if a text gauge has a colour input, and its VID_BOOL is set. On displays with direct colours, this
/// value means "Direct".
bool isColourSwitched(const SetupItemAdaptor& gauge) {
    constexpr std::array texts{GAUGE_TEXT, GAUGE_VALUE, GAUGE_TEXT_INPUT, GAUGE_TEXT_HISTORY, GAUGE_TXT_MSG};
    return std::ranges::count(texts, gauge.getInteger(VID_GAUGE)) != 0 && gauge.getInteger(VID_BOOL) != 0 &&
           gauge.findReferenceItem(RID_COLOUR_MODE_INPUT);
}

bool losesDirectColour(const SetupItemAdaptor& gauge, const Display& from, const Display& to) {
    return from.hasDirectColourDriveOnTextGauges && !to.hasDirectColourDriveOnTextGauges &&
           isColourSwitched(gauge);
}

/// True if a text message loses its setting "Urgent Only". Its VID_BOOL has this meaning only on displays
/// without direct colours.
bool losesUrgentOnly(const SetupItemAdaptor& gauge, const Display& from, const Display& to) {
    // VID_BOOL is read by the meaning that it had on the old display: here Urgent Only, in
    // losesDirectColour Direct. The two tests need opposite pairs of displays, so at most one of
    // them holds for a gauge.
    return !from.hasDirectColourDriveOnTextGauges && to.hasDirectColourDriveOnTextGauges &&
           gauge.getInteger(VID_GAUGE) == GAUGE_TXT_MSG && isColourSwitched(gauge);
}

} // namespace

void convertColourModes(const SetupItemAdaptor& copies, const Display& from, const Display& to) {
    for (SetupItemAdaptor gauge : copies.childRange(TID_GAUGE)) {
        // Both tests read VID_BOOL, so they must run before it is deleted. It goes because the new
        // display would give the same number its other meaning. The colour input goes only with
        // Direct; a message that was Urgent Only keeps it.
        const bool wasDirect = losesDirectColour(gauge, from, to);
        if (wasDirect || losesUrgentOnly(gauge, from, to)) gauge.deleteValue(VID_BOOL);
        if (wasDirect) gauge.removeReference(RID_COLOUR_MODE_INPUT);
    }
}

// A feature that the old display lacks too is no loss.
bool GaugeLosses::isLost(FirmwareGate Display::* gate) const {
    return (from.*gate).canBeAvailable() && !(to.*gate).canBeAvailable();
}

void GaugeLosses::note(const char* feature, const quor::String& name) {
    // Compares the texts, since equal names may have different addresses. A new feature goes to
    // the end, so the messages keep the order in which the losses were found. Two gauges of the
    // same name are listed once.
    auto loss = std::ranges::find(losses, std::string_view(feature),
                                  [](const auto& known) { return std::string_view(known.first); });
    if (loss == losses.end()) loss = losses.insert(loss, {feature, {}});
    if (std::ranges::count(loss->second, name) == 0) loss->second.push_back(name);
}

void GaugeLosses::add(const SetupItemAdaptor& gauge) {
    // A gauge whose type the new display doesn't support gives no messages about its features.
    if (!to.supportsGauge(gauge.getValueOr<uint16_t>(VID_GAUGE, 0))) return;
    const quor::String name = gauge.getString(VID_NAME);
    for (const auto& [feature, gate] : listGaugeFeatures(gauge))
        if (isLost(gate)) note(feature, name);
    if (losesDirectColour(gauge, from, to)) note("The colour mode Direct", name);
    if (losesUrgentOnly(gauge, from, to)) note("Urgent Only", name);
    const auto isVector = [](const SetupItemAdaptor& holder) {
        return holder.getBool(VID_ANTI_ALIASED_FONT, false);
    };
    // These gauges have a list of their own, since their fonts are replaced and not dropped, which
    // needs another message.
    if (!to.may_support_vector_fonts && std::ranges::any_of(fontHoldersOfGauge(gauge), isVector) &&
        std::ranges::count(gaugesWithOtherFonts, name) == 0)
        gaugesWithOtherFonts.push_back(name);
}

void GaugeLosses::addGraphics(const SetupItemAdaptor& parent) {
    // Tested first, to spare reading the pictures when transparency is kept or was never
    // available.
    if (!isLost(&Display::alphaTransparency)) return;
    for (const SetupItemAdaptor graphic : parent.childRange(TID_BITMAP))
        if (hasTranslucentPixels(storedImageOf(graphic)))
            note("Transparency of pictures", GraphicFilePath(graphic.getString(VID_FILE_NAME)).fileName());
}

void GaugeLosses::addAll(const SetupItemAdaptor& page) {
    for (const SetupItemAdaptor gauge : page.childRange(TID_GAUGE)) add(gauge);
}

quor::StringList GaugeLosses::texts() const {
    quor::StringList texts;
    // The features are translated only here, since note compares them untranslated.
    for (const auto& [feature, gauges] : losses)
        texts.push_back(quor::translate("%0 can't be converted: %1")
                            .arg(quor::translate(feature))
                            .arg(quor::listOfNames(gauges)));
    if (!gaugesWithOtherFonts.empty())
        texts.push_back(quor::translate("Vector fonts become bitmap fonts: %0")
                            .arg(quor::listOfNames(gaugesWithOtherFonts)));
    return texts;
}
