/*
 * Moves gauges and stored graphics to a display of another size by rewriting their values in the
 * store. For gauges, placementOf turns a box into factors and shifts, and scaleLengths applies
 * these to whatever values of the table the item has. A gauge whose centre lies on a larger dial
 * or picture takes over that one's placement, so that both move together. A graphic holds its
 * picture in a stream or in its own values, and may have a TID_TEMPLATE_FILE item with the name of
 * its source and the resizing. Scaling and renaming must keep the two in step.
 */
#include "gauges/page_scaling.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <optional>
#include <span>
#include <string>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "gauges/shape_type.h"
#include "graphics/bitmaps/graphic_file_path.h"
#include "graphics/bitmaps/graphic_transform.h"
#include "graphics/bitmaps/image_files.h"
#include "graphics/bitmaps/rgb565.h"
#include "graphics/fonts/font_holders.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/store/ids.h"
#include "setup/store/setup_item_adaptor.h"

namespace {

enum class Along { X, Y, Both };

/// All values of gauges that are measured in pixels of the display.
constexpr struct Length {
    uint16_t vid;
    // Both selects Placement::whole, the factor that keeps proportions.
    Along along = Along::Both;
    bool isPlace = false; ///< true for a position, false for a length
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
    // The point around which a needle turns. It lies in the needle's picture, which keeps its shape.
    {VID_RT_X_CENTRE, Along::Both, true},
    {VID_RT_Y_CENTRE, Along::Both, true},
    {VID_FONT_POINT_SIZE},
    {VID_FONT_CROP_X},
    {VID_FONT_CROP_Y},
    {VID_FONT_OFFSET_X, Along::Both, true},
    {VID_FONT_OFFSET_Y, Along::Both, true},
};

// Relies on the order of the table: the five font values must stay last. An entry added behind
// them would push VID_FONT_POINT_SIZE out of this span.
constexpr auto fontLengths = std::span(lengths).last<5>();

// A length may be stored in two bytes or in one. If it is found in neither form, the caller skips
// it instead of adding a value that the gauge didn't have.
std::optional<int> findLength(const SetupItemAdaptor& item, uint16_t vid) {
    if (const auto number = Velmora5::findValue<int16_t>(item.storeItem(), vid)) return *number;
    if (const auto byte = Velmora5::findValue<uint8_t>(item.storeItem(), vid)) return *byte;
    return std::nullopt;
}

// Keeps the stored width of the value, and clamps instead of wrapping around: 300 becomes 255 in a
// single byte, and a negative number becomes 0 there.
void writeLength(SetupItemAdaptor item, uint16_t vid, int length) {
    if (item.getValueSize(vid) == 1)
        item.insertValueT<uint8_t>(vid, uint8_t(std::clamp(length, 0, UINT8_MAX)));
    else
        item.insertValueT<int16_t>(vid, int16_t(std::clamp(length, INT16_MIN, INT16_MAX)));
}

// ---- Where gauges go

/// How a gauge moves, and how its sides and all other lengths change.
struct Placement {
    double x;
    double y;
    double whole;
    // Shifts are added after the factor: the new left edge is the old one * x + shiftX.
    double shiftX = 0;
    double shiftY = 0;
};

/// The place and size of a gauge, as far as they are known without drawing it.
struct GaugeBox {
    explicit GaugeBox(const SetupItemAdaptor& gauge)
        : type(gauge.getValueOr<uint16_t>(VID_GAUGE, 0)),
          left(read(gauge, VID_POSX)),
          top(read(gauge, VID_POSY)),
          keepsSize(type == GAUGE_GIF && gauge.hasValue(VID_DATA_SIZE)) {
        const bool isRow = type == GAUGE_LIMITER || type == GAUGE_ONSCREEN_LED; // a row of lights
        // A gauge without a stored height counts as text, unless its type keeps its size in
        // VID_SIZE.
        const bool isText = type != GAUGE_ROUND_TACHO && !isRow && !gauge.hasValue(VID_SIZEY);
        const uint16_t heightVid = isText                               ? VID_FONT_POINT_SIZE
                                   : isRow || type == GAUGE_ROUND_TACHO ? VID_SIZE
                                                                        : VID_SIZEY;
        height = read(gauge, heightVid);
        // VID_SIZE is the side of one light, so 8 lights of 20 pixels make a row that is 160 wide.
        if (isRow)
            width = height * int(gauge.getInteger(type == GAUGE_LIMITER ? VID_COUNT : VID_SEGMENT));
        else if (!isText) // the width of a text isn't stored
            width = type == GAUGE_ROUND_TACHO ? height : read(gauge, VID_SIZEX);
        constexpr uint16_t shapedTypes[] = {GAUGE_ROUND_TACHO, GAUGE_ARC,     GAUGE_RTACHO_BMP,
                                            GAUGE_BITMAP,      GAUGE_LIMITER, GAUGE_ONSCREEN_LED,
                                            GAUGE_GIF,         GAUGE_XHAIR};
        // An ellipse with equal sides has to remain a circle. With unequal sides it may be
        // stretched like a rectangle.
        const bool isCircle = type == GAUGE_SHAPE && width == height &&
                              gauge.getInteger(VID_SHAPE) == int64_t(ShapeType::Ellipse);
        keepsShape = isCircle || std::ranges::count(shapedTypes, type) != 0;
    }
    static int read(const SetupItemAdaptor& gauge, uint16_t vid) { return gauge.getValueOr<int16_t>(vid, 0); }

    // The constructor leaves the width of a text at 0. A stored width of 0 is treated the same
    // way.
    bool isText() const { return width == 0; }
    double pixels() const { return double(width) * height; }
    // Asks whether the centre of the other gauge is on this one. Being strictly larger rules out
    // the gauge itself and those of equal size. Since a text has no known width, its left edge is
    // tested instead of its horizontal centre.
    bool carries(const GaugeBox& other) const {
        const double x = other.left + other.width / 2.0 - left, y = other.top + other.height / 2.0 - top;
        return keepsShape && !keepsSize && pixels() > other.pixels() && x >= 0 && y >= 0 && x < width &&
               y < height;
    }

    uint16_t type;
    int left;
    int top;
    int width = 0;
    int height = 0;
    bool keepsShape;
    bool keepsSize; ///< true for an animation
};

Placement placementOf(const GaugeBox& box, const std::vector<GaugeBox>& page, const PageScaling& scaling) {
    const GaugeBox* carrier = nullptr;
    // If several gauges lie under the centre, the largest one counts.
    for (const GaugeBox& other : page)
        if (other.carries(box) && (!carrier || other.pixels() > carrier->pixels())) carrier = &other;
    // This recursion ends, since each carrier is larger than the gauge on it.
    const Placement around =
        carrier ? placementOf(*carrier, page, scaling) : Placement{scaling.x, scaling.y, scaling.whole};
    // An animation keeps its pixels, but its centre still moves with what is around it.
    const double whole = box.keepsSize ? 1 : around.whole;
    // Half of the space that is gained per pixel beyond the gauge's own growth. With factors 2 and
    // 1.5, whole is 1.5 and spareX is 0.25. A dial at left 100 with width 200 gets a shift of (200
    // + 200) * 0.25 = 100. It then starts at 150 + 100 = 250 and is 300 wide, so its centre goes
    // from 200 to 400, which is twice as far.
    const double spareX = (around.x - whole) / 2, spareY = (around.y - whole) / 2;
    // The left edge follows the page, as the width is unknown. Vertically, the shift keeps the
    // middle of the line in its relative place: with a y factor of 2 and a whole of 1.5, a height
    // of 40 adds 10 pixels.
    if (box.isText()) return {around.x, around.y, whole, around.shiftX, around.shiftY + box.height * spareY};
    // Such a gauge stretches with the page. On a carrier, both factors equal the carrier's whole
    // one, so it keeps its proportions there.
    if (!box.keepsShape) return around;
    // The centre keeps its relative place on the page, or on the carrier.
    return {whole, whole, whole, around.shiftX + (2 * box.left + box.width) * spareX,
            around.shiftY + (2 * box.top + box.height) * spareY};
}

void scaleLengths(SetupItemAdaptor item, std::span<const Length> scaledOnes, const Placement& placement) {
    for (const auto& [vid, along, isPlace] : scaledOnes) {
        const std::optional<int> now = findLength(item, vid);
        if (!now) continue;
        const double factor = along == Along::X   ? placement.x
                              : along == Along::Y ? placement.y
                                                  : placement.whole;
        // Only the two positions on the page are shifted. The other places, such as the point in a
        // needle's picture, just get the factor.
        const double shift = vid == VID_POSX ? placement.shiftX : vid == VID_POSY ? placement.shiftY : 0;
        writeLength(item, vid, isPlace ? int(std::lround(*now * factor + shift)) : scaleLength(*now, factor));
    }
}

/// Returns the item with the picture's bytes. In old setups, this is the graphic's own item.
SetupItemAdaptor pictureHolderOf(const SetupItemAdaptor& graphic) {
    const SetupItemAdaptor stream = graphic.getItem(TID_GRAPHIC_STREAM, 0);
    return stream.hasValue(VID_DATA) ? stream : graphic;
}

} // namespace

wxImage storedImageOf(const SetupItemAdaptor& graphic) {
    const SetupItemAdaptor holder = pictureHolderOf(graphic);
    // The view below points into these bytes, so they must live until the picture is decoded.
    const Velmora5::StoredBytes stored = holder.getBytes(VID_DATA);
    // VID_DATA_SIZE tells how many of the bytes count. Without it the size is 0, and the result is
    // an invalid image.
    const std::string_view bytes = std::string_view(stored.data(), stored.size())
                                       .substr(0, holder.getValueOr<uint32_t>(VID_DATA_SIZE, 0));
    if (bytes.empty()) return {};
    const wxImage image = decodeImage(bytes);
    // A PNG that can't be decoded is returned as invalid, since its bytes must not be taken for
    // raw pixels.
    if (image.IsOk() || isPngSignature(bytes)) return image;
    return imageFromRgb565(
        bytes, {graphic.getValueOr<uint16_t>(VID_SIZEX, 0), graphic.getValueOr<uint16_t>(VID_SIZEY, 0)});
}

// From 480 x 272 to 800 x 480, x is about 1.667, y about 1.765 and whole 1.667. The last is
// computed from the other two members, so it must stay declared after them.
PageScaling::PageScaling(const DisplayTypeInfo& from, const DisplayTypeInfo& to)
    : x(double(to.width) / from.width), y(double(to.height) / from.height), whole(std::min(x, y)) {}

void scaleGauges(const std::vector<SetupItemAdaptor>& gauges, const PageScaling& scaling) {
    // All boxes are read before anything is written. A carrier that was already scaled would give
    // wrong places to the gauges on it.
    std::vector<GaugeBox> page;
    for (const SetupItemAdaptor& gauge : gauges) page.emplace_back(gauge);
    for (size_t index = 0; index < page.size(); ++index) {
        const Placement placement = placementOf(page[index], page, scaling);
        scaleLengths(gauges[index], lengths, placement);
        // Of an entry, only the font values change, with the whole factor of its gauge.
        for (const SetupItemAdaptor entry : gauges[index].childRange(TID_GROUP))
            scaleLengths(entry, fontLengths, placement);
    }
}

void scaleGraphicItem(SetupItemAdaptor graphic, const PageScaling& scaling) {
    // The picture must be decoded before its bytes are deleted. Without a valid one, the graphic
    // stays as it is.
    const wxImage image = scalePicture(storedImageOf(graphic), scaling.whole);
    if (!image.IsOk()) return;
    // The new stream has to become the first one, because pictureHolderOf reads index 0.
    graphic.setItemCount(TID_GRAPHIC_STREAM, 0);
    // Old setups store the picture in these values.
    for (const uint16_t vid : {VID_DATA, VID_DATA_SIZE}) graphic.deleteValue(vid);
    graphic.insertValueT<uint16_t>(VID_SIZEX, uint16_t(image.GetWidth()));
    graphic.insertValueT<uint16_t>(VID_SIZEY, uint16_t(image.GetHeight()));
    if (!graphic.appendItem(TID_GRAPHIC_STREAM).insertData(encodePng(image)))
        throw quor::Exception(quor::translate("Failed to store graphic"));

    SetupItemAdaptor origin = graphic.getItem(TID_TEMPLATE_FILE, 0);
    GraphicResizeParams resizing = GraphicResizeParams::readFrom(origin);
    // A graphic without a source gets its own name as the source, so that there is an item in
    // which the resizing can be stored.
    if (!origin) {
        origin = graphic.appendItem(TID_TEMPLATE_FILE);
        origin.setString(VID_FILE_NAME, graphic.getString(VID_FILE_NAME));
        resizing.autoFit = false;
    }
    for (double* const offset : {&resizing.offsetX, &resizing.offsetY}) *offset *= scaling.whole;
    // Only pictures from files get a new scale: the others come from graphics that are scaled themselves.
    if (GraphicFilePath(origin.getString(VID_FILE_NAME)).hasFolder())
        for (double* const scale : {&resizing.scaleX, &resizing.scaleY}) *scale *= scaling.whole;
    // A target size that is set must match the new picture; one of 0 stays unset.
    if (resizing.targetWidth > 0) {
        resizing.targetWidth = image.GetWidth();
        resizing.targetHeight = image.GetHeight();
    }
    resizing.saveTo(origin);
}

bool isSamePicture(const SetupItemAdaptor& graphic, const SetupItemAdaptor& other) {
    // One graphic may keep its bytes in a stream and the other in its own values, so the holders
    // are looked up separately.
    const SetupItemAdaptor holder = pictureHolderOf(graphic), otherHolder = pictureHolderOf(other);
    // This isn't symmetric: a missing picture of the second graphic doesn't count as a match.
    if (!holder.hasValue(VID_DATA)) return true;
    // Raw pixels have no size of their own.
    return VM5_isValueEqual(VID_DATA, holder.storeItem(), otherHolder.storeItem()) &&
           std::ranges::all_of(std::array{VID_SIZEX, VID_SIZEY}, [&](uint16_t vid) {
               return VM5_isValueEqual(vid, graphic.storeItem(), other.storeItem());
           });
}

void renameGraphicItem(SetupItemAdaptor graphic, const quor::String& name) {
    // The old name must be read before it is replaced, since it may be the path of the source.
    const quor::String path = graphic.getString(VID_FILE_NAME);
    SetupItemAdaptor origin = graphic.getItem(TID_TEMPLATE_FILE, 0);
    graphic.changeString(VID_FILE_NAME, name);
    // A source that differs from the old name doesn't depend on it, so it stays.
    if (origin && origin.getString(VID_FILE_NAME) != path) return;
    // The program's own pictures have no file. Others of the old name aren't their source.
    if (!GraphicFilePath(path).hasFolder()) {
        if (origin) origin.changeString(VID_FILE_NAME, name);
        return;
    }
    // From here on, the old path is kept as the source. When "pics/dial.png" is renamed to "Dial",
    // the graphic has the new name, while its source still says "pics/dial.png". Scales and
    // offsets survive, but the target size is cleared.
    GraphicResizeParams resizing = GraphicResizeParams::readFrom(origin);
    resizing.autoFit = false;
    resizing.targetWidth = resizing.targetHeight = 0;
    if (!origin) origin = graphic.appendItem(TID_TEMPLATE_FILE);
    origin.setString(VID_FILE_NAME, path);
    resizing.saveTo(origin);
}

void dropSizesOfOtherDisplays(const SetupItemAdaptor& contents) {
    for (const SetupItemAdaptor page : contents.childRange(TID_SCREEN_PAGES))
        for (SetupItemAdaptor gauge : page.childRange(TID_GAUGE)) {
            for (SetupItemAdaptor& holder : fontHoldersOfGauge(gauge))
                holder.setItemCount(TID_REF_TEMPLATE, 0);
            // The two values go only as a pair; a gauge with just one of them keeps it.
            if (gauge.hasValue(VID_DISPLAY_TYPE) && gauge.hasValue(VID_BITMASK_64))
                for (const uint16_t vid : {VID_DISPLAY_TYPE, VID_BITMASK_64}) gauge.deleteValue(vid);
        }
    // Graphics are looked for both in the contents and in the item above them.
    for (const SetupItemAdaptor& holder : {contents, contents.getParent()})
        for (SetupItemAdaptor graphic : holder.childRange(TID_BITMAP))
            graphic.setItemCount(TID_REF_TEMPLATE, 0);
}
