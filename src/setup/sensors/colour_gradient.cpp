/*
 * Turns a position into a colour by mixing the two stops around it, and moves such gradients
 * between memory, setup items and archives. The style decides where the stops come from: built-in
 * styles take them from a fixed table, Custom keeps its own list, and SharedPreset reads them from
 * the item that its sensor reference points to. `addStop` changes the style to Custom, so code
 * that reads stops for another style must set the style again afterwards. `rangeOn` chooses the
 * range of numbers that stands for the positions 0 to 1.
 */
#include "setup/sensors/colour_gradient.h"

#include <algorithm>
#include <array>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "framework/serial/archive/archive.h"
#include "setup/store/ids.h"
#include "setup/store/setup_item_adaptor.h"
#include "setup/store/vid_property.h"

using quor::Archive;
using quor::ColourRgba;
using quor::String;
using Style = ColourGradient::Style;
using FillType = ColourGradient::FillType;

template <>
const quor::EnumTraits<Style>& quor::EnumTraits<Style>::instance() {
    static const EnumTraits traits(Style::None, {
                                                    {Style::None, "None"},
                                                    {Style::Colour5, "Colour5"},
                                                    {Style::Colour7, "Colour7"},
                                                    {Style::Monochrome, "Monochrome"},
                                                    {Style::BlueRed, "BlueRed"},
                                                    {Style::BlackCyanWhite, "BlackCyanWhite"},
                                                    {Style::DeepSea, "DeepSea"},
                                                    {Style::ColourSpectrum, "ColourSpectrum"},
                                                    {Style::Incandescent, "Incandescent"},
                                                    {Style::HeatedMetal, "HeatedMetal"},
                                                    {Style::Sunrise, "Sunrise"},
                                                    {Style::SteppedColours, "SteppedColours"},
                                                    {Style::VisibleSpectrum, "VisibleSpectrum"},
                                                    {Style::Custom, "Custom"},
                                                    {Style::SharedPreset, "SharedPreset"},
                                                });
    return traits;
}

template <>
const quor::EnumTraits<FillType>& quor::EnumTraits<FillType>::instance() {
    static const EnumTraits traits(
        FillType::None,
        {{FillType::None, "none"}, {FillType::Fill, "fill"}, {FillType::Background, "background"}});
    return traits;
}

namespace {

constexpr ColourRgba black{0, 0, 0}, white{255, 255, 255}, red{255, 0, 0}, green{0, 255, 0}, blue{0, 0, 255},
    cyan{0, 255, 255}, yellow{255, 255, 0}, magenta{255, 0, 255}, night{0, 0, 89}, amber{255, 242, 0};

// Returns the stops of a built-in style in ascending order, as `colourAtPosition` needs them.
// None, Custom, SharedPreset and unknown numbers give an empty list, from which `rebuildStops`
// tells that there is no such style.
std::vector<ColourStop> stopsOf(Style style) {
    switch (style) {
        case Style::Colour5:
            return {{blue, 0}, {cyan, 0.25}, {green, 0.5}, {yellow, 0.75}, {red, 1}};
        case Style::Colour7:
            return {{black, 0},        {blue, 1.0 / 6}, {cyan, 2.0 / 6}, {green, 0.5},
                    {yellow, 4.0 / 6}, {red, 5.0 / 6},  {white, 1}};
        case Style::Monochrome:
            return {{black, 0}, {white, 1}};
        case Style::BlueRed:
            return {{blue, 0}, {red, 1}};
        case Style::BlackCyanWhite:
            return {{black, 0}, {cyan, 0.5}, {white, 1}};
        case Style::DeepSea:
            return {{black, 0},
                    {{24, 53, 103}, 0.6},
                    {{46, 100, 158}, 0.75},
                    {{23, 173, 203}, 0.9},
                    {{0, 250, 250}, 1}};
        case Style::ColourSpectrum:
            return {{night, 0}, {blue, 0.25}, {green, 0.5}, {amber, 0.75}, {red, 1}};
        case Style::Incandescent:
            return {{black, 0}, {{145, 23, 0}, 0.33}, {amber, 0.66}, {white, 1}};
        case Style::HeatedMetal:
            return {{black, 0}, {{103, 4, 103}, 0.4}, {red, 0.6}, {amber, 0.8}, {white, 1}};
        case Style::Sunrise:
            return {{red, 0}, {amber, 0.66}, {white, 1}};
        case Style::SteppedColours:
            // Pairs of stops with the same colour make flat bands: 0.3 lies between two green
            // stops and is plain green. The colours mix only in the narrow gaps, such as from 0.25
            // to 0.251.
            return {{night, 0},     {night, 0.25}, {green, 0.251}, {green, 0.5},
                    {amber, 0.501}, {amber, 0.75}, {red, 0.751},   {red, 1}};
        case Style::VisibleSpectrum:
            return {{magenta, 0}, {blue, 0.25}, {green, 0.5}, {yellow, 0.75}, {red, 1}};
        default:
            return {};
    }
}

// Replaces the stops by those of the item, which may be stored in any order, as `addStop` sorts
// them in. If there is at least one stop, the style is Custom afterwards, so callers set the final
// style after this call.
void readStops(ColourGradient& gradient, const SetupItemAdaptor& item) {
    gradient.stops.clear();
    for (const SetupItemAdaptor stop : item.childRange(TID_GROUP))
        gradient.addStop({stop.getColour(VID_FILL_RGB, black), stop.getValueOr<double>(VID_DOUBLE, 0)});
}

void writeStops(const std::vector<ColourStop>& stops, SetupItemAdaptor& item) {
    // Sets the number of groups first, so that the loop fills exactly these. An empty list leaves
    // no groups of an earlier custom gradient.
    item.setItemCount(TID_GROUP, stops.size());
    for (uint32_t index = 0; index < stops.size(); ++index) {
        SetupItemAdaptor stop = item.getGroupItem(index);
        VidProperty<VID_FILL_RGB, ColourRgba, uint32_t>().set(stop, stops[index].colour);
        stop.changeValueT<double>(VID_DOUBLE, stops[index].position);
    }
}

void deleteValues(SetupItemAdaptor& item, std::initializer_list<uint16_t> vids) {
    for (const uint16_t vid : vids) item.deleteValue(vid);
}

void writeFill(const ColourGradient& gradient, SetupItemAdaptor& item) {
    // Without a fill, the three values are deleted, and `readFromItem` then returns to None,
    // Upright and false.
    if (gradient.fillType == FillType::None)
        return deleteValues(item, {VID_GRADIENT_TYPE, VID_GRADIENT_DIRECTION, VID_GRADIENT_USE_GAUGE_RANGE});
    item.changeValueT<FillType>(VID_GRADIENT_TYPE, gradient.fillType);
    item.changeValueT<ColourGradient::Direction>(VID_GRADIENT_DIRECTION, gradient.direction);
    item.changeValueT<bool>(VID_GRADIENT_USE_GAUGE_RANGE, gradient.useGaugeRange);
}

/// Sets the channel's sensor: the shared preset, or else the first gradient of the setup.
void writeSensor(const ColourGradient& gradient, SetupItemAdaptor& item) {
    if (gradient.style == Style::SharedPreset)
        return item.setReferenceByText(RID_SENSOR, TID_COLOUR_GRADIENT, VID_NAME, gradient.preset);
    const SetupItemAdaptor first = item.getParent().getItem(TID_COLOUR_GRADIENT, 0);
    // For styles other than SharedPreset, `readFromItem` ignores this reference. It is removed if
    // the parent has no gradient to refer to.
    if (first)
        item.setReferenceByText(RID_SENSOR, TID_COLOUR_GRADIENT, VID_NAME, first.getString(VID_NAME));
    else
        item.removeReference(RID_SENSOR);
}

void serializeStops(Archive& archive, ColourGradient& gradient) {
    const quor::ArchiveScope list("g", archive);
    // Returns before the stops are cleared, so loading an archive without the list keeps the
    // present stops.
    if (!list) return;
    if (archive.isLoading()) gradient.stops.clear();
    quor::ArchiveSection element("p", archive);
    // On loading, the number of stops is unknown, and the loop runs until `next` finds no further
    // element. On saving, the index ends it.
    for (size_t index = 0; archive.isLoading() || index < gradient.stops.size(); ++index) {
        if (!element.next()) return;
        ColourStop stop = archive.isLoading() ? ColourStop() : gradient.stops[index];
        String colour = quor::colourToString(stop.colour);
        archive.serializeElement("v", stop.position);
        archive.serializeElement("c", colour);
        // The rest is for loading only. On saving, `stop` was just a copy to write from.
        if (!archive.isLoading()) continue;
        const std::optional<ColourRgba> read = quor::colourFromString(colour);
        // The stops before the unreadable one have already been added when this is thrown.
        if (!read) throw quor::Exception(quor::translate("\"%0\" is no colour.").arg(colour));
        stop.colour = *read;
        gradient.addStop(stop);
    }
}

} // namespace

// Changing to Custom keeps the colours in place as a start for editing: after Colour5, the
// gradient still has its five stops from blue to red.
void ColourGradient::setStyle(Style newStyle) {
    style = newStyle;
    rebuildStops();
}

void ColourGradient::rebuildStops() {
    if (style == Style::Custom) preset.clear();
    if (style == Style::Custom || style == Style::SharedPreset) return;
    stops = stopsOf(style);
    // An unknown style number, for instance from a newer setup, ends here as None instead of
    // staying without colours.
    if (stops.empty()) style = Style::None;
}

void ColourGradient::addStop(const ColourStop& stop) {
    style = Style::Custom;
    // A stop goes behind others at the same position, which allows hard steps. With red and then
    // blue at 0.5, the position 0.5 itself is red, and mixing towards the next stop starts from
    // blue.
    stops.insert(std::ranges::upper_bound(stops, stop.position, {}, &ColourStop::position), stop);
}

ColourRgba ColourGradient::colourAtPosition(double position) const {
    // Red stands in for a gradient without stops, and also keeps `back` from being called on an
    // empty list.
    if (stops.empty()) return red;
    // The negation also finds the first stop if the position is NaN.
    const auto next =
        std::ranges::find_if(stops, [&](const ColourStop& stop) { return !(stop.position < position); });
    if (next == stops.end()) return stops.back().colour;
    // Before the first stop, both ends are the same stop, so `way` is 0 and the fraction becomes 0
    // without a division. This also keeps a NaN position out of the mixing. Such positions come
    // from `colourAt` if the range is empty and the number equals its start.
    const ColourStop &to = *next, &from = next == stops.begin() ? to : *std::prev(next);
    const double way = to.position - from.position;
    const double fraction = way > 0 ? (position - from.position) / way : 0;
    // The difference is an int and may be negative, and the result is cut, not rounded. In
    // Colour5, the position 0.125 is halfway from blue to cyan, so green becomes 0 + 255 * 0.5 =
    // 127.5 and is stored as 127.
    const auto mixed = [&](uint8_t start, uint8_t end) { return uint8_t(start + (end - start) * fraction); };
    return {mixed(from.colour.red, to.colour.red), mixed(from.colour.green, to.colour.green),
            mixed(from.colour.blue, to.colour.blue), mixed(from.colour.alpha, to.colour.alpha)};
}

ColourGradient::Range ColourGradient::rangeOn(Range gauge, const ColourGradient* sharedPreset) const {
    // The preset's range goes before the gauge's. If the caller passes no preset, the choice falls
    // to the gauge's range or the gradient's own numbers.
    if (usePresetRange && sharedPreset) return {sharedPreset->start, sharedPreset->end};
    return useGaugeRange ? gauge : Range{start, end};
}

String ColourGradient::styleName(Style style) {
    // The style's number is the index, so the names must stay in the order of the enum.
    static constexpr std::array names = {"{None}",           "5 Colour",        "7 Colour",
                                         "Monochrome",       "Blue - Red",      "Black - Cyan - White",
                                         "Deep Sea",         "Colour Spectrum", "Incandescent",
                                         "Heated Metal",     "Sunrise",         "Stepped Colours",
                                         "Visible Spectrum", "Custom",          "{Shared Preset}"};
    // A negative number becomes a huge `size_t`, so the one comparison rejects it too.
    const auto number = size_t(style);
    return number < names.size() ? quor::translate(names[number]) : String();
}

void ColourGradient::readPresetItem(const SetupItemAdaptor& item) {
    start = item.getValueOr<double>(VID_MIN, 0);
    end = item.getValueOr<double>(VID_MAX, 100);
    readStops(*this, item);
    // Needed for a preset without stops, as `addStop` is then not called and can't set the style.
    style = Style::Custom;
}

void ColourGradient::writePresetItem(SetupItemAdaptor item) const {
    // Presets are stored as Custom with explicit stops, whatever the gradient's own style is. The
    // name is not written here.
    item.changeValueT<Style>(VID_COLOUR_GRADIENT, Style::Custom);
    item.changeValueT<double>(VID_MIN, start);
    item.changeValueT<double>(VID_MAX, end);
    writeFill(*this, item);
    writeStops(stops, item);
}

std::optional<ColourGradient> findColourGradient(const SetupItemAdaptor& infoItem, const String& name) {
    for (const SetupItemAdaptor item : infoItem.childRange(TID_COLOUR_GRADIENT)) {
        // If several presets share the name, the first one is returned.
        if (item.getString(VID_NAME) != name) continue;
        ColourGradient gradient;
        gradient.readPresetItem(item);
        return gradient;
    }
    return std::nullopt;
}

void ColourGradient::readFromItem(const SetupItemAdaptor& item) {
    style = item.getValueOr<Style>(VID_COLOUR_GRADIENT, Style::Colour5);
    start = item.getValueOr<double>(VID_MIN, 0);
    end = item.getValueOr<double>(VID_MAX, 100);
    fillType = item.getValueOr<FillType>(VID_GRADIENT_TYPE, FillType::None);
    direction = item.getValueOr<Direction>(VID_GRADIENT_DIRECTION, Direction::Upright);
    useGaugeRange = item.getBool(VID_GRADIENT_USE_GAUGE_RANGE, false);
    // Must come before `readStops`, which can change the style. `writeToItem` marks the use of the
    // preset's range by leaving out VID_MIN.
    usePresetRange = style == Style::SharedPreset && !item.hasValue(VID_MIN);
    if (style == Style::Custom) {
        readStops(*this, item);
    } else if (style == Style::SharedPreset) {
        const SetupItemAdaptor sensor = item.getReference(RID_SENSOR);
        readStops(*this, sensor);
        preset = sensor.getString(VID_NAME);
        // `readStops` may have made the style Custom, so it is set back. If the reference leads
        // nowhere, the style becomes None.
        style = sensor ? Style::SharedPreset : Style::None;
    } else {
        rebuildStops();
    }
}

void ColourGradient::writeToItem(SetupItemAdaptor item) const {
    item.changeValueT<Style>(VID_COLOUR_GRADIENT, style);
    if (usePresetRange) {
        deleteValues(item, {VID_MIN, VID_MAX});
    } else {
        item.changeValueT<double>(VID_MIN, start);
        item.changeValueT<double>(VID_MAX, end);
    }
    writeFill(*this, item);
    // Stops are stored only for Custom. The others can be found again by the style's number or the
    // reference, and the empty list removes groups of an earlier style.
    writeStops(style == Style::Custom ? stops : std::vector<ColourStop>(), item);
    writeSensor(*this, item);
}

void ColourGradient::serialize(Archive& archive) {
    // The style goes first, because on loading it decides which of the elements below are read.
    archive.serializeElement("style", style);
    archive.serializeElement("start", start);
    archive.serializeElement("end", end);
    if (style == Style::SharedPreset) {
        // Only the name is stored, not the colours. After loading, the caller has to get the stops
        // elsewhere, for example with `findColourGradient`.
        archive.serializeElement("preset", preset);
        archive.serializeElement("use_preset_min_max", usePresetRange);
    } else if (style == Style::Custom) {
        serializeStops(archive, *this);
    } else if (archive.isLoading()) {
        rebuildStops();
    }
    archive.serializeElement("use_gauge_min_max", useGaugeRange);
    // None is left out on saving, so loading has to start from it, or else an earlier fill could
    // remain.
    if (archive.isLoading()) fillType = FillType::None;
    archive.serializeElementUnlessDefault("type", fillType, FillType::None);
    if (fillType == FillType::None) return;
    // The direction is stored by its number in the enum, for example 2 for Upright, so the order
    // of the enum must not change.
    auto code = static_cast<uint8_t>(direction);
    archive.serializeElement("direction", code);
    direction = static_cast<Direction>(code);
}
