#include "gauges/page_scaling.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <optional>
#include <span>
#include <string>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "gauges/gauge.h"
#include "gauges/shape_type.h"
#include "graphics/bitmaps/image_files.h"
#include "graphics/bitmaps/rgb565.h"
#include "graphics/fonts/font_holders.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/store/ids.h"
#include "setup/store/setup_item_adaptor.h"

namespace {

enum class Along { X, Y, Both };

/// All values of gauges that are pixels of the display.
constexpr struct Length {
    uint16_t vid;
    Along along = Along::Both;
    bool isPlace = false; ///< or else a length
} lengths[] = {
    {VID_POSX, Along::X, true},
    {VID_POSY, Along::Y, true},
    {VID_SIZEX, Along::X},
    {VID_SIZEY, Along::Y},
    {VID_SIZE},
    {VID_RADIUS},
    {VID_LINE_WIDTH},
    {VID_LINE_HEIGHT},
    {VID_RT_CENTRE_OFFSET},
    {VID_NEEDLE_WIDTH},
    // A needle turns about a place on its picture, which keeps its shape.
    {VID_RT_X_CENTRE, Along::Both, true},
    {VID_RT_Y_CENTRE, Along::Both, true},
    {VID_FONT_POINT_SIZE},
    {VID_FONT_CROP_X},
    {VID_FONT_CROP_Y},
    {VID_FONT_OFFSET_X, Along::Both, true},
    {VID_FONT_OFFSET_Y, Along::Both, true},
};

constexpr auto fontLengths = std::span(lengths).last<5>();

/// To the nearest pixel, or page after page would lose some on the way there and back.
template <class Number>
Number scaled(Number value, double factor, bool isPlace, double shift = 0) {
    using Limits = std::numeric_limits<Number>;
    const double exact = value * factor + shift;
    const double whole = std::copysign(std::ceil(std::abs(exact) - 0.5), exact);
    const auto result = Number(std::clamp<double>(whole, Limits::min(), Limits::max()));
    return value > 0 && !isPlace ? std::max<Number>(result, 1) : result;
}

void scaleValue(SetupItemAdaptor item, const Length& length, double factor, double shift = 0) {
    if (const auto number = Velmora5::findValue<int16_t>(item.storeItem(), length.vid))
        item.insertValueT<int16_t>(length.vid, scaled(*number, factor, length.isPlace, shift));
    else if (const auto byte = Velmora5::findValue<uint8_t>(item.storeItem(), length.vid))
        item.insertValueT<uint8_t>(length.vid, scaled(*byte, factor, length.isPlace, shift));
}

// ---- What items were on other displays
//
// A scaled item keeps its lengths on each display that it has been on, and those with which it came here.
// What differs from these was changed by the user.

SetupItemAdaptor keptLengths(const SetupItemAdaptor& item, const DisplayTypeInfo& display) {
    for (const SetupItemAdaptor kept : item.childRange(TID_REF_TEMPLATE))
        if (pageSizeOf(displayTypeInfo(kept.getValueOr<uint16_t>(VID_DISPLAY_TYPE, 0))) ==
            pageSizeOf(display))
            return kept;
    return {};
}

void copyValue(const SetupItemAdaptor& from, uint16_t vid, SetupItemAdaptor to) {
    const Velmora5::StoredBytes bytes = from.getBytes(vid);
    to.setBytes(vid, {bytes.data(), bytes.size()});
}

void keepLengths(SetupItemAdaptor item, const DisplayTypeInfo& display) {
    if (std::ranges::none_of(lengths, [&](const Length& length) { return item.hasValue(length.vid); }))
        return;
    SetupItemAdaptor kept = keptLengths(item, display);
    if (!kept) kept = item.appendItem(TID_REF_TEMPLATE);
    kept.insertValueT<uint16_t>(VID_DISPLAY_TYPE, display.id);
    for (const Length& length : lengths) copyValue(item, length.vid, kept);
}

/// Call it before the item is scaled.
void leaveDisplay(const SetupItemAdaptor& item, const DisplayTypeInfo& here) {
    const SetupItemAdaptor asItCame = keptLengths(item, here);
    const auto hasChanged = [&](uint16_t vid) {
        return !asItCame || asItCame.getBytes(vid) != item.getBytes(vid);
    };
    constexpr uint16_t sizeVids[] = {VID_SIZEX, VID_SIZEY, VID_SIZE};
    const bool isResized = std::ranges::any_of(sizeVids, hasChanged);
    for (SetupItemAdaptor kept : item.childRange(TID_REF_TEMPLATE))
        for (const Length& length : lengths) {
            const bool isOfRect = length.vid == VID_POSX || length.vid == VID_POSY ||
                                  std::ranges::count(sizeVids, length.vid) != 0;
            if (hasChanged(length.vid) || (isResized && isOfRect)) kept.deleteValue(length.vid);
        }
    keepLengths(item, here);
}

// ---- Pictures

void setSides(SetupItemAdaptor graphic, wxSize size) {
    graphic.insertValueT<uint16_t>(VID_SIZEX, uint16_t(size.x));
    graphic.insertValueT<uint16_t>(VID_SIZEY, uint16_t(size.y));
}

std::string storedPicture(const SetupItemAdaptor& graphic) {
    const SetupItemAdaptor stream = graphic.getItem(TID_GRAPHIC_STREAM, 0);
    const SetupItemAdaptor& holder = stream.hasValue(VID_DATA) ? stream : graphic;
    const Velmora5::StoredBytes stored = holder.getBytes(VID_DATA);
    const std::string_view bytes(stored.data(), stored.size());
    return std::string(bytes.substr(0, holder.getValueOr<uint32_t>(VID_DATA_SIZE, 0)));
}

std::string pngOf(const SetupItemAdaptor& graphic) {
    const std::string bytes = storedPicture(graphic);
    return isPngSignature(bytes) ? bytes : encodePng(storedImageOf(graphic));
}

void storePicture(SetupItemAdaptor holder, const std::string& png) {
    if (!holder.appendItem(TID_GRAPHIC_STREAM).insertData(png))
        throw quor::Exception(quor::translate("Failed to store graphic"));
}

/// What a graphic was on another display keeps the picture from which the present one was made: each further
/// scaling would lose some of it. Empty once the user has put another picture in its place.
SetupItemAdaptor originalOf(const SetupItemAdaptor& graphic, const wxImage& present) {
    for (SetupItemAdaptor kept : graphic.childRange(TID_REF_TEMPLATE)) {
        const wxImage picture = storedImageOf(kept);
        if (!picture.IsOk()) continue;
        if (areSamePixels(picture.Scale(present.GetWidth(), present.GetHeight(), wxIMAGE_QUALITY_HIGH),
                          present))
            return kept;
        kept.setItemCount(TID_GRAPHIC_STREAM, 0);
    }
    return {};
}

// ---- Where gauges go

/// How a gauge moves, and how its sides and all other lengths change.
struct Placement {
    double x;
    double y;
    double whole;
    double shiftX = 0;
    double shiftY = 0;
};

/// What is known of a gauge without drawing it.
struct GaugeBox {
    GaugeBox(const SetupItemAdaptor& gauge, const DisplayTypeInfo& target)
        : type(gauge.getValueOr<uint16_t>(VID_GAUGE, 0)),
          left(read(gauge, VID_POSX)),
          top(read(gauge, VID_POSY)),
          keepsSize(type == GAUGE_GIF && gauge.hasValue(VID_DATA_SIZE)) {
        const bool isRow = type == GAUGE_LIMITER || type == GAUGE_ONSCREEN_LED; // of lights
        const bool isText = type != GAUGE_ROUND_TACHO && !isRow && !gauge.hasValue(VID_SIZEY);
        const uint16_t heightVid = isText                               ? VID_FONT_POINT_SIZE
                                   : isRow || type == GAUGE_ROUND_TACHO ? VID_SIZE
                                                                        : VID_SIZEY;
        height = read(gauge, heightVid);
        if (isRow)
            width = height * int(gauge.getInteger(type == GAUGE_LIMITER ? VID_COUNT : VID_SEGMENT));
        else if (!isText) // a text is as wide as what it says
            width = type == GAUGE_ROUND_TACHO ? height : read(gauge, VID_SIZEX);
        constexpr uint16_t shapedTypes[] = {GAUGE_ROUND_TACHO, GAUGE_ARC,     GAUGE_RTACHO_BMP,
                                            GAUGE_BITMAP,      GAUGE_LIMITER, GAUGE_ONSCREEN_LED,
                                            GAUGE_GIF,         GAUGE_XHAIR};
        const bool isCircle = type == GAUGE_SHAPE && width == height &&
                              gauge.getInteger(VID_SHAPE) == int64_t(ShapeType::Ellipse);
        keepsShape = isCircle || std::ranges::count(shapedTypes, type) != 0;
        // A gauge is as large as its picture.
        const int picture = read(gauge.getReference(RID_GRAPHIC), VID_SIZEY);
        const int next = picture > 0 ? picture : read(keptLengths(gauge, target), heightVid);
        if (height > 0 && next > 0) whole = double(next) / height;
        if (keepsSize) whole = 1;
    }
    static int read(const SetupItemAdaptor& gauge, uint16_t vid) { return gauge.getValueOr<int16_t>(vid, 0); }

    bool isText() const { return width == 0; }
    double area() const { return double(width) * height; }
    bool carries(const GaugeBox& other) const {
        const double x = other.left + other.width / 2.0 - left, y = other.top + other.height / 2.0 - top;
        return keepsShape && !keepsSize && area() > other.area() && x >= 0 && y >= 0 && x < width &&
               y < height;
    }

    uint16_t type;
    int left;
    int top;
    int width = 0;
    int height = 0;
    bool keepsShape;
    bool keepsSize;              ///< an animation does
    std::optional<double> whole; ///< where it has a size of its own on the next display
};

Placement placementOf(const GaugeBox& box, const std::vector<GaugeBox>& page, const PageScaling& scaling) {
    const GaugeBox* carrier = nullptr;
    for (const GaugeBox& other : page)
        if (other.carries(box) && (!carrier || other.area() > carrier->area())) carrier = &other;
    // Each is larger than the one before.
    const Placement around =
        carrier ? placementOf(*carrier, page, scaling) : Placement{scaling.x, scaling.y, scaling.whole};
    const double whole = box.whole.value_or(around.whole);
    const double spareX = (around.x - whole) / 2, spareY = (around.y - whole) / 2;
    if (box.isText()) return {around.x, around.y, whole, around.shiftX, around.shiftY + box.height * spareY};
    if (!box.keepsShape) return around;
    // Its middle goes where the page's scaling has it.
    return {whole, whole, whole, around.shiftX + (2 * box.left + box.width) * spareX,
            around.shiftY + (2 * box.top + box.height) * spareY};
}

void scaleLengths(SetupItemAdaptor item, std::span<const Length> scaledOnes, const Placement& placement,
                  const DisplayTypeInfo& target) {
    for (const Length& length : scaledOnes)
        scaleValue(item, length,
                   length.along == Along::X   ? placement.x
                   : length.along == Along::Y ? placement.y
                                              : placement.whole,
                   length.vid == VID_POSX   ? placement.shiftX
                   : length.vid == VID_POSY ? placement.shiftY
                                            : 0);
    if (SetupItemAdaptor kept = keptLengths(item, target)) {
        for (const Length& length : scaledOnes)
            if (kept.hasValue(length.vid)) copyValue(kept, length.vid, item);
        kept.remove();
    }
}

} // namespace

wxImage storedImageOf(const SetupItemAdaptor& graphic) {
    const std::string bytes = storedPicture(graphic);
    if (bytes.empty()) return {};
    const wxImage image = decodeImage(bytes);
    if (image.IsOk() || isPngSignature(bytes)) return image;
    return imageFromRgb565(
        bytes, {graphic.getValueOr<uint16_t>(VID_SIZEX, 0), graphic.getValueOr<uint16_t>(VID_SIZEY, 0)});
}

wxSize pageSizeOf(const DisplayTypeInfo& display) {
    return {int(display.width), int(display.height)};
}

PageScaling::PageScaling(const DisplayTypeInfo& from, const DisplayTypeInfo& to)
    : from(&from),
      to(&to),
      x(double(to.width) / from.width),
      y(double(to.height) / from.height),
      whole(std::min(x, y)) {}

void scaleGauges(const std::vector<SetupItemAdaptor>& gauges, const PageScaling& scaling) {
    std::vector<GaugeBox> page;
    for (const SetupItemAdaptor& gauge : gauges) {
        for (const SetupItemAdaptor& holder : fontHoldersOfGauge(gauge)) leaveDisplay(holder, *scaling.from);
        page.emplace_back(gauge, *scaling.to);
    }
    for (size_t index = 0; index < page.size(); ++index) {
        const Placement placement = placementOf(page[index], page, scaling);
        scaleLengths(gauges[index], lengths, placement, *scaling.to);
        for (const SetupItemAdaptor entry : gauges[index].childRange(TID_GROUP))
            scaleLengths(entry, fontLengths, placement, *scaling.to);
    }
}

void noteScaledGauge(Gauge& gauge) {
    gauge.reloadFromItem(); // which corrects what the display has no room for
    for (const SetupItemAdaptor& item : fontHoldersOfGauge(gauge.item().get()))
        if (item.itemCount(TID_REF_TEMPLATE) > 0 && !keptLengths(item, gauge.displayType()))
            keepLengths(item, gauge.displayType());
}

void scaleGraphicItem(SetupItemAdaptor graphic, const PageScaling& scaling) {
    const wxImage image = storedImageOf(graphic);
    if (!image.IsOk()) return;
    setSides(graphic, image.GetSize());
    leaveDisplay(graphic, *scaling.from);
    const SetupItemAdaptor kept = keptLengths(graphic, *scaling.to);
    const auto side = [&](uint16_t vid, int length) {
        return kept.getValueOr<uint16_t>(vid, uint16_t(scaled(length, scaling.whole, false)));
    };
    const wxSize size(side(VID_SIZEX, image.GetWidth()), side(VID_SIZEY, image.GetHeight()));

    SetupItemAdaptor original = originalOf(graphic, image);
    if (!original) {
        original = keptLengths(graphic, *scaling.from);
        storePicture(original, pngOf(graphic));
    }
    const wxImage picture = storedImageOf(original);
    const bool isBack = picture.GetSize() == size;
    const std::string png =
        isBack ? pngOf(original) : encodePng(picture.Scale(size.x, size.y, wxIMAGE_QUALITY_HIGH));
    if (isBack) original.setItemCount(TID_GRAPHIC_STREAM, 0);

    for (const uint16_t tid : Velmora5::getTypeList(graphic.storeItem()))
        if (tid != TID_REF_TEMPLATE) graphic.setItemCount(tid, 0);
    for (const uint16_t vid : graphic.getValueList())
        if (vid != VID_FILE_NAME && vid != VID_SMOOTH) graphic.deleteValue(vid);
    setSides(graphic, size);
    keepLengths(graphic, *scaling.to);
    storePicture(graphic, png);
}
