#include "gauges/page_scaling.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <utility>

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

constexpr auto sides = std::span(lengths).subspan<2, 3>();
constexpr auto fontLengths = std::span(lengths).last<5>();

/// To the nearest pixel, or page after page would lose some on the way there and back.
int nearest(double exact) {
    return int(std::copysign(std::ceil(std::abs(exact) - 0.5), exact));
}

std::optional<int> findLength(const SetupItemAdaptor& item, uint16_t vid) {
    if (const auto number = Velmora5::findValue<int16_t>(item.storeItem(), vid)) return *number;
    if (const auto byte = Velmora5::findValue<uint8_t>(item.storeItem(), vid)) return *byte;
    return std::nullopt;
}

void writeLength(SetupItemAdaptor item, uint16_t vid, int length) {
    if (item.getValueSize(vid) == 1)
        item.insertValueT<uint8_t>(vid, uint8_t(std::clamp(length, 0, UINT8_MAX)));
    else
        item.insertValueT<int16_t>(vid, int16_t(std::clamp(length, INT16_MIN, INT16_MAX)));
}

// ---- What items were on other displays
//
// A scaled item keeps its lengths on each display that it has been on, and those with which it came here.
// What differs from these was changed by the user.

const DisplayTypeInfo& displayOf(const SetupItemAdaptor& kept) {
    return displayTypeInfo(kept.getValueOr<uint16_t>(VID_DISPLAY_TYPE, 0));
}

SetupItemAdaptor keptLengths(const SetupItemAdaptor& item, const DisplayTypeInfo& display) {
    for (const SetupItemAdaptor kept : item.childRange(TID_REF_TEMPLATE))
        if (pageSizeOf(displayOf(kept)) == pageSizeOf(display)) return kept;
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

/// A length gets back what it was on the next display. What was made smaller here is smaller there by as
/// much, and what was made larger never gets smaller by that. Without such a past, it is scaled as the page.
double nextLength(double now, std::optional<int> former, std::optional<double> next, double factor) {
    if (!former || !next || *former == 0) return now * factor;
    return now <= *former ? *next * now / *former : std::max<double>(*next, now * factor);
}

/// Call it before the item gets its next lengths.
void leaveDisplay(const SetupItemAdaptor& item, const DisplayTypeInfo& here) {
    const SetupItemAdaptor asItCame = keptLengths(item, here);
    const auto hasChanged = [&](uint16_t vid) {
        return !asItCame || asItCame.getBytes(vid) != item.getBytes(vid);
    };
    const bool isResized = std::ranges::any_of(sides, hasChanged, &Length::vid);
    for (SetupItemAdaptor kept : item.childRange(TID_REF_TEMPLATE)) {
        const double whole = PageScaling(here, displayOf(kept)).whole;
        for (const auto& [vid, along, isPlace] : lengths) {
            if (!hasChanged(vid) && (along == Along::Both || !isResized)) continue;
            const std::optional<int> now = findLength(item, vid), former = findLength(asItCame, vid),
                                     there = findLength(kept, vid);
            if (along == Along::Both && !isPlace && now && former && there)
                writeLength(kept, vid, nearest(nextLength(*now, former, *there, whole)));
            else
                kept.deleteValue(vid);
        }
    }
    keepLengths(item, here);
}

/// What an unchanged length that follows both sides of the page becomes on the next display: what it was
/// there, or else what it would be if it came straight from where it was largest. Each display on its way has
/// made it smaller.
std::optional<double> lengthOnNext(const SetupItemAdaptor& item, uint16_t vid, const PageScaling& scaling) {
    if (const std::optional<int> next = findLength(keptLengths(item, *scaling.to), vid)) return *next;
    std::optional<double> largest;
    for (const SetupItemAdaptor kept : item.childRange(TID_REF_TEMPLATE))
        if (const std::optional<int> length = findLength(kept, vid))
            largest =
                std::max(largest.value_or(0), *length * PageScaling(displayOf(kept), *scaling.to).whole);
    return largest;
}

// ---- Pictures

void setSides(SetupItemAdaptor graphic, wxSize size) {
    graphic.insertValueT<uint16_t>(VID_SIZEX, uint16_t(size.x));
    graphic.insertValueT<uint16_t>(VID_SIZEY, uint16_t(size.y));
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
    GaugeBox(const SetupItemAdaptor& gauge, const PageScaling& scaling)
        : type(gauge.getValueOr<uint16_t>(VID_GAUGE, 0)),
          left(read(gauge, VID_POSX)),
          top(read(gauge, VID_POSY)),
          keepsSize(type == GAUGE_GIF && gauge.hasValue(VID_DATA_SIZE)) {
        if (const SetupItemAdaptor next = keptLengths(gauge, *scaling.to); next.hasValue(VID_POSX))
            nextPlace = {read(next, VID_POSX), read(next, VID_POSY)};
        const bool isRow = type == GAUGE_LIMITER || type == GAUGE_ONSCREEN_LED; // of lights
        const bool isText = type != GAUGE_ROUND_TACHO && !isRow && !gauge.hasValue(VID_SIZEY);
        const uint16_t heightVid = isText                               ? VID_FONT_POINT_SIZE
                                   : isRow || type == GAUGE_ROUND_TACHO ? VID_SIZE
                                                                        : VID_SIZEY;
        height = read(gauge, heightVid);
        formerHeight = findLength(keptLengths(gauge, *scaling.from), heightVid);
        nextHeight = lengthOnNext(gauge, heightVid, scaling);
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
        if (const int picture = read(gauge.getReference(RID_GRAPHIC), VID_SIZEY); picture > 0) {
            formerHeight = height;
            nextHeight = picture;
            isPicture = true;
        }
    }
    static int read(const SetupItemAdaptor& gauge, uint16_t vid) { return gauge.getValueOr<int16_t>(vid, 0); }

    bool isText() const { return width == 0; }
    wxRect area() const { return {left, top, width, height}; }
    double pixels() const { return double(width) * height; }
    bool carries(const GaugeBox& other) const {
        const double x = other.left + other.width / 2.0 - left, y = other.top + other.height / 2.0 - top;
        return keepsShape && !keepsSize && pixels() > other.pixels() && x >= 0 && y >= 0 && x < width &&
               y < height;
    }

    /// Both stood at one place on the next display, and have a size of their own there.
    bool isCopyOf(const GaugeBox& other) const {
        return nextPlace && nextPlace == other.nextPlace && type == other.type && keepsShape && !isPicture;
    }

    uint16_t type;
    int left;
    int top;
    int width = 0;
    int height = 0;
    bool keepsShape;
    bool keepsSize; ///< an animation does
    bool isPicture = false;
    std::optional<wxPoint> nextPlace; ///< where it stood on the next display
    std::optional<int> formerHeight;  ///< with which it came here
    std::optional<double> nextHeight; ///< that on the next display, if it comes from another
};

/// Some setups tell only where a gauge came from, and which place and size it got: its height is in the
/// lowest bits.
void keepOrigin(SetupItemAdaptor gauge, const GaugeBox& box, const DisplayTypeInfo& here) {
    if (!gauge.hasValue(VID_DISPLAY_TYPE)) return;
    const double whole = PageScaling(displayOf(gauge), here).whole;
    if (gauge.itemCount(TID_REF_TEMPLATE) == 0 &&
        uint16_t(gauge.getValueOr<uint64_t>(VID_BITMASK_64, 0)) == box.height)
        for (SetupItemAdaptor& holder : fontHoldersOfGauge(gauge)) {
            keepLengths(holder, here);
            const SetupItemAdaptor origin = holder.appendItem(TID_REF_TEMPLATE);
            copyValue(gauge, VID_DISPLAY_TYPE, origin);
            for (const auto& [vid, along, isPlace] : lengths)
                if (const std::optional<int> now = findLength(holder, vid);
                    now && !isPlace && (along == Along::Both || box.keepsShape))
                    writeLength(origin, vid, nearest(*now / whole));
        }
    for (const uint16_t vid : {VID_DISPLAY_TYPE, VID_BITMASK_64}) gauge.deleteValue(vid);
}

Placement placementOf(const GaugeBox& box, const std::vector<GaugeBox>& page, const PageScaling& scaling) {
    const GaugeBox* carrier = nullptr;
    for (const GaugeBox& other : page)
        if (other.carries(box) && (!carrier || other.pixels() > carrier->pixels())) carrier = &other;
    // Each is larger than the one before.
    const Placement around =
        carrier ? placementOf(*carrier, page, scaling) : Placement{scaling.x, scaling.y, scaling.whole};
    double whole = around.whole;
    if (box.keepsSize)
        whole = 1;
    else if (box.height > 0)
        whole = nextLength(box.height, box.formerHeight, box.nextHeight, whole) / box.height;
    const double spareX = (around.x - whole) / 2, spareY = (around.y - whole) / 2;
    if (box.isText()) return {around.x, around.y, whole, around.shiftX, around.shiftY + box.height * spareY};
    if (!box.keepsShape) return around;
    // Its middle goes where the page's scaling has it.
    return {whole, whole, whole, around.shiftX + (2 * box.left + box.width) * spareX,
            around.shiftY + (2 * box.top + box.height) * spareY};
}

/// Those that touch may be rounded to overlap.
bool areDrivenTogether(wxRect one, wxRect other, wxRect nextOne, wxRect nextOther) {
    return !one.Intersects(other) && nextOne.Deflate(1).Intersects(nextOther);
}

/// Copies of a gauge that stand side by side here may have no room for the size that it had on the next
/// display. They are scaled as new ones then, and so is what lies on them.
void forgetSizesOfCopies(const std::vector<SetupItemAdaptor>& gauges, std::vector<GaugeBox>& page,
                         const PageScaling& scaling) {
    std::vector<wxRect> now, next;
    for (const GaugeBox& box : page) {
        const Placement placement = placementOf(box, page, scaling);
        now.push_back(box.area());
        next.emplace_back(nearest(box.left * placement.x + placement.shiftX),
                          nearest(box.top * placement.y + placement.shiftY), nearest(box.width * placement.x),
                          nearest(box.height * placement.y));
    }
    std::vector<const GaugeBox*> crowded;
    for (size_t one = 0; one < page.size(); ++one)
        for (size_t other = 0; other < one; ++other)
            if (page[one].isCopyOf(page[other]) &&
                areDrivenTogether(now[one], now[other], next[one], next[other]))
                crowded.push_back(&page[one]);
    std::set<size_t> forgetful;
    for (size_t one = 0; one < page.size(); ++one) {
        if (std::ranges::none_of(crowded, [&](const GaugeBox* box) { return page[one].isCopyOf(*box); }))
            continue;
        forgetful.insert(one);
        for (size_t other = 0; other < page.size(); ++other)
            if (page[one].carries(page[other])) forgetful.insert(other);
    }
    for (const size_t index : forgetful) {
        for (SetupItemAdaptor& holder : fontHoldersOfGauge(gauges[index]))
            holder.setItemCount(TID_REF_TEMPLATE, 0);
        page[index] = GaugeBox(gauges[index], scaling);
    }
}

void scaleLengths(SetupItemAdaptor item, std::span<const Length> scaledOnes, const Placement& placement,
                  const PageScaling& scaling) {
    const SetupItemAdaptor former = keptLengths(item, *scaling.from);
    const SetupItemAdaptor next = keptLengths(item, *scaling.to);
    const auto hasStayed = [&](const Length& length) {
        return former.getBytes(length.vid) == item.getBytes(length.vid);
    };
    const bool hasSides = std::ranges::all_of(sides, hasStayed);
    std::vector<std::pair<uint16_t, int>> results;
    for (const Length& length : scaledOnes) {
        const auto& [vid, along, isPlace] = length;
        const std::optional<int> now = findLength(item, vid), back = findLength(next, vid);
        if (!now) continue;
        const double factor = along == Along::X   ? placement.x
                              : along == Along::Y ? placement.y
                                                  : placement.whole;
        const double shift = vid == VID_POSX ? placement.shiftX : vid == VID_POSY ? placement.shiftY : 0;
        if (!isPlace)
            results.emplace_back(
                vid, std::max(*now > 0 ? 1 : 0,
                              nearest(nextLength(*now, findLength(former, vid),
                                                 along == Along::Both ? lengthOnNext(item, vid, scaling)
                                                                      : std::optional<double>(back),
                                                 factor))));
        else if (back && hasSides && hasStayed(length))
            results.emplace_back(vid, *back);
        else
            results.emplace_back(vid, nearest(*now * factor + shift));
    }
    leaveDisplay(item, *scaling.from);
    for (const auto& [vid, length] : results) writeLength(item, vid, length);
}

} // namespace

std::string storedPicture(const SetupItemAdaptor& graphic) {
    const SetupItemAdaptor stream = graphic.getItem(TID_GRAPHIC_STREAM, 0);
    const SetupItemAdaptor& holder = stream.hasValue(VID_DATA) ? stream : graphic;
    const Velmora5::StoredBytes stored = holder.getBytes(VID_DATA);
    const std::string_view bytes(stored.data(), stored.size());
    return std::string(bytes.substr(0, holder.getValueOr<uint32_t>(VID_DATA_SIZE, 0)));
}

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

bool scaleGauges(const std::vector<SetupItemAdaptor>& gauges, const PageScaling& scaling) {
    std::vector<GaugeBox> page;
    for (const SetupItemAdaptor& gauge : gauges) {
        keepOrigin(gauge, GaugeBox(gauge, scaling), *scaling.from);
        page.emplace_back(gauge, scaling);
    }
    forgetSizesOfCopies(gauges, page, scaling);
    for (size_t index = 0; index < page.size(); ++index) {
        const Placement placement = placementOf(page[index], page, scaling);
        scaleLengths(gauges[index], lengths, placement, scaling);
        for (const SetupItemAdaptor entry : gauges[index].childRange(TID_GROUP))
            scaleLengths(entry, fontLengths, placement, scaling);
    }

    struct Move {
        wxRect from, to;
        bool isBack; ///< where it stood on this display
    };
    std::vector<Move> moves; // but for texts, whose width is known to fonts alone
    for (size_t index = 0; index < page.size(); ++index) {
        if (page[index].isText()) continue;
        const wxRect to = GaugeBox(gauges[index], scaling).area();
        moves.push_back({page[index].area(), to, page[index].nextPlace == to.GetPosition()});
    }
    for (size_t index = 0; index < moves.size(); ++index)
        for (const Move& other : std::span(moves).first(index))
            if (const Move& one = moves[index];
                !(one.isBack && other.isBack) && areDrivenTogether(one.from, other.from, one.to, other.to))
                return true;
    return false;
}

void noteScaledGauge(Gauge& gauge) {
    gauge.reloadFromItem(); // which corrects what the display has no room for
    for (const SetupItemAdaptor& item : fontHoldersOfGauge(gauge.item().get()))
        if (item.itemCount(TID_REF_TEMPLATE) > 0) keepLengths(item, gauge.displayType());
}

void scaleGraphicItem(SetupItemAdaptor graphic, const PageScaling& scaling) {
    const wxImage image = storedImageOf(graphic);
    if (!image.IsOk()) return;
    setSides(graphic, image.GetSize());
    const SetupItemAdaptor former = keptLengths(graphic, *scaling.from);
    const bool isAsItCame = former.getBytes(VID_SIZEX) == graphic.getBytes(VID_SIZEX) &&
                            former.getBytes(VID_SIZEY) == graphic.getBytes(VID_SIZEY);
    const auto side = [&](uint16_t vid, int length) {
        const std::optional<double> next = isAsItCame ? lengthOnNext(graphic, vid, scaling) : std::nullopt;
        return std::clamp(nearest(next.value_or(length * scaling.whole)), 1, UINT16_MAX);
    };
    const wxSize size(side(VID_SIZEX, image.GetWidth()), side(VID_SIZEY, image.GetHeight()));
    leaveDisplay(graphic, *scaling.from);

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
