#include "gauges/page_scaling.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <set>
#include <string>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "gauges/shape_type.h"
#include "graphics/bitmaps/image_files.h"
#include "graphics/bitmaps/rgb565.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/store/ids.h"
#include "setup/store/setup_item_adaptor.h"

namespace {

enum class Along { X, Y, Both };

/// All values of gauges that are pixels of the display.
constexpr struct {
    uint16_t vid;
    Along along;
    bool isPlace = false; ///< or else a length
} pixelValues[] = {
    {VID_POSX, Along::X, true},      {VID_POSY, Along::Y, true},     {VID_SIZEX, Along::X},
    {VID_SIZEY, Along::Y},           {VID_SIZE, Along::Both},        {VID_RADIUS, Along::Both},
    {VID_LINE_WIDTH, Along::Both},   {VID_LINE_HEIGHT, Along::Both}, {VID_RT_CENTRE_OFFSET, Along::Both},
    {VID_NEEDLE_WIDTH, Along::Both},
};

constexpr uint16_t fontValues[] = {VID_FONT_POINT_SIZE, VID_FONT_CROP_X, VID_FONT_CROP_Y};

/// To the nearest pixel, or page after page would lose some on the way there and back.
template <class Number>
Number scaled(Number value, double factor, bool isPlace, double shift = 0) {
    using Limits = std::numeric_limits<Number>;
    const double exact = value * factor + shift;
    const double whole = std::copysign(std::ceil(std::abs(exact) - 0.5), exact);
    const auto result = Number(std::clamp<double>(whole, Limits::min(), Limits::max()));
    return value > 0 && !isPlace ? std::max<Number>(result, 1) : result;
}

void scaleValue(SetupItemAdaptor item, uint16_t vid, double factor, bool isPlace = false, double shift = 0) {
    if (const auto number = Velmora5::findValue<int16_t>(item.storeItem(), vid))
        item.insertValueT<int16_t>(vid, scaled(*number, factor, isPlace, shift));
    else if (const auto byte = Velmora5::findValue<uint8_t>(item.storeItem(), vid))
        item.insertValueT<uint8_t>(vid, scaled(*byte, factor, isPlace, shift));
}

void scaleFont(const SetupItemAdaptor& holder, double factor) {
    for (const uint16_t vid : fontValues) scaleValue(holder, vid, factor);
    for (const uint16_t vid : {VID_FONT_OFFSET_X, VID_FONT_OFFSET_Y}) scaleValue(holder, vid, factor, true);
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
    explicit GaugeBox(const SetupItemAdaptor& gauge)
        : type(gauge.getValueOr<uint16_t>(VID_GAUGE, 0)),
          left(read(gauge, VID_POSX)),
          top(read(gauge, VID_POSY)),
          keepsSize(type == GAUGE_GIF && gauge.hasValue(VID_DATA_SIZE)) {
        if (type == GAUGE_ROUND_TACHO) {
            width = height = read(gauge, VID_SIZE);
        } else if (type == GAUGE_LIMITER || type == GAUGE_ONSCREEN_LED) { // a row of lights
            height = read(gauge, VID_SIZE);
            width = height * int(gauge.getInteger(type == GAUGE_LIMITER ? VID_COUNT : VID_SEGMENT));
        } else if (gauge.hasValue(VID_SIZEY)) {
            width = read(gauge, VID_SIZEX);
            height = read(gauge, VID_SIZEY);
        } else { // a text is as wide as what it says
            height = read(gauge, VID_FONT_POINT_SIZE);
        }
        constexpr uint16_t shapedTypes[] = {GAUGE_ROUND_TACHO, GAUGE_ARC,     GAUGE_RTACHO_BMP,
                                            GAUGE_BITMAP,      GAUGE_LIMITER, GAUGE_ONSCREEN_LED,
                                            GAUGE_GIF,         GAUGE_XHAIR};
        const bool isCircle = type == GAUGE_SHAPE && width == height &&
                              gauge.getInteger(VID_SHAPE) == int64_t(ShapeType::Ellipse);
        keepsShape = isCircle || std::ranges::count(shapedTypes, type) != 0;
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
    bool keepsSize; ///< an animation does
};

Placement placementOf(const GaugeBox& box, const std::vector<GaugeBox>& page, const PageScaling& scaling) {
    const GaugeBox* carrier = nullptr;
    for (const GaugeBox& other : page)
        if (other.carries(box) && (!carrier || other.area() > carrier->area())) carrier = &other;
    // Each is larger than the one before.
    const Placement around =
        carrier ? placementOf(*carrier, page, scaling) : Placement{scaling.x, scaling.y, scaling.whole};
    const double whole = box.keepsSize ? 1 : around.whole;
    const double spareX = (around.x - whole) / 2, spareY = (around.y - whole) / 2;
    if (box.isText()) return {around.x, around.y, whole, around.shiftX, around.shiftY + box.height * spareY};
    if (!box.keepsShape) return around;
    // Its middle goes where the page's scaling has it.
    return {whole, whole, whole, around.shiftX + (2 * box.left + box.width) * spareX,
            around.shiftY + (2 * box.top + box.height) * spareY};
}

/// By this a gauge is known to stand where its conversion has put it.
uint64_t placeAndSize(const SetupItemAdaptor& gauge) {
    const GaugeBox box(gauge);
    uint64_t packed = 0;
    for (const int number : {box.left, box.top, box.width, box.height})
        packed = packed << 16 | uint16_t(number);
    return packed;
}

void scaleGauge(const SetupItemAdaptor& gauge, const Placement& placement) {
    for (const auto& [vid, along, isPlace] : pixelValues)
        scaleValue(gauge, vid,
                   along == Along::X   ? placement.x
                   : along == Along::Y ? placement.y
                                       : placement.whole,
                   isPlace,
                   vid == VID_POSX   ? placement.shiftX
                   : vid == VID_POSY ? placement.shiftY
                                     : 0);
    // A needle turns about a place on its picture, which keeps its shape.
    for (const uint16_t vid : {VID_RT_X_CENTRE, VID_RT_Y_CENTRE})
        scaleValue(gauge, vid, placement.whole, true);
    scaleFont(gauge, placement.whole);
    for (const SetupItemAdaptor entry : gauge.childRange(TID_GROUP)) scaleFont(entry, placement.whole);
}

} // namespace

wxImage storedImageOf(const SetupItemAdaptor& graphic) {
    const SetupItemAdaptor stream = graphic.getItem(TID_GRAPHIC_STREAM, 0);
    const SetupItemAdaptor& holder = stream.hasValue(VID_DATA) ? stream : graphic;
    const Velmora5::StoredBytes stored = holder.getBytes(VID_DATA);
    const std::string_view bytes = std::string_view(stored.data(), stored.size())
                                       .substr(0, holder.getValueOr<uint32_t>(VID_DATA_SIZE, 0));
    if (bytes.empty()) return {};
    const wxImage image = decodeImage(bytes);
    if (image.IsOk() || isPngSignature(bytes)) return image;
    return imageFromRgb565(
        bytes, {graphic.getValueOr<uint16_t>(VID_SIZEX, 0), graphic.getValueOr<uint16_t>(VID_SIZEY, 0)});
}

wxSize pageSizeOf(const DisplayTypeInfo& display) {
    return {int(display.width), int(display.height)};
}

bool isPageNumber(const SetupItemAdaptor& gauge) {
    const std::string text = gauge.getUtf8String(VID_VARSTR);
    return gauge.getInteger(VID_GAUGE) == GAUGE_TEXT &&
           text.find_first_not_of("0123456789") == text.size() - 1 && text.ends_with('.');
}

PageScaling::PageScaling(const DisplayTypeInfo& from, const DisplayTypeInfo& to,
                         const std::vector<SetupItemAdaptor>& gauges)
    : x(double(to.width) / from.width), y(double(to.height) / from.height) {
    std::set<uint16_t> origins;
    for (const SetupItemAdaptor& gauge : gauges) {
        // A group has the place of its members.
        if (isPageNumber(gauge) || gauge.getInteger(VID_GAUGE) == GAUGE_GROUP) continue;
        const bool isUntouched = gauge.getValueOr<uint64_t>(VID_BITMASK_64, 0) == placeAndSize(gauge);
        origins.insert(isUntouched ? gauge.getValueOr<uint16_t>(VID_DISPLAY_TYPE, from.id) : from.id);
    }
    const DisplayTypeInfo& home = origins.size() == 1 ? displayTypeInfo(*origins.begin()) : from;
    const auto wholeOn = [&home](const DisplayTypeInfo& display) {
        return std::min(double(display.width) / home.width, double(display.height) / home.height);
    };
    whole = wholeOn(to) / wholeOn(from);
    if (home.id != to.id) origin = home.id;
}

void PageScaling::noteOrigin(SetupItemAdaptor gauge) const {
    if (origin != 0) {
        gauge.insertValueT<uint16_t>(VID_DISPLAY_TYPE, origin);
        gauge.insertValueT<uint64_t>(VID_BITMASK_64, placeAndSize(gauge));
    } else {
        gauge.deleteValue(VID_DISPLAY_TYPE);
        gauge.deleteValue(VID_BITMASK_64);
    }
}

void scaleGauges(const std::vector<SetupItemAdaptor>& gauges, const PageScaling& scaling) {
    const std::vector<GaugeBox> page(gauges.begin(), gauges.end());
    for (size_t index = 0; index < page.size(); ++index) {
        scaleGauge(gauges[index], placementOf(page[index], page, scaling));
        scaling.noteOrigin(gauges[index]);
    }
}

void scaleGraphicItem(SetupItemAdaptor graphic, const PageScaling& scaling) {
    const wxImage image = storedImageOf(graphic);
    if (!image.IsOk()) return;
    const int width = scaled(image.GetWidth(), scaling.whole, false);
    const int height = scaled(image.GetHeight(), scaling.whole, false);
    const std::string png = encodePng(image.Scale(width, height, wxIMAGE_QUALITY_HIGH));
    for (const uint16_t tid : Velmora5::getTypeList(graphic.storeItem())) graphic.setItemCount(tid, 0);
    for (const uint16_t vid : graphic.getValueList())
        if (vid != VID_FILE_NAME) graphic.deleteValue(vid);
    graphic.insertValueT<uint16_t>(VID_SIZEX, uint16_t(width));
    graphic.insertValueT<uint16_t>(VID_SIZEY, uint16_t(height));
    if (!graphic.appendItem(TID_GRAPHIC_STREAM).insertData(png))
        throw quor::Exception(quor::translate("Failed to store graphic"));
}
