#include "gauges/page_scaling.h"

#include <cstdint>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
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

template <class Number>
Number scaled(Number value, double factor, bool isPlace) {
    using Limits = std::numeric_limits<Number>;
    const auto result = Number(std::clamp<double>(value * factor, Limits::min(), Limits::max()));
    return value > 0 && !isPlace ? std::max<Number>(result, 1) : result;
}

void scaleValue(SetupItemAdaptor item, uint16_t vid, double factor, bool isPlace = false) {
    if (const auto number = Velmora5::findValue<int16_t>(item.storeItem(), vid))
        item.insertValueT<int16_t>(vid, scaled(*number, factor, isPlace));
    else if (const auto byte = Velmora5::findValue<uint8_t>(item.storeItem(), vid))
        item.insertValueT<uint8_t>(vid, scaled(*byte, factor, isPlace));
}

void scaleFont(const SetupItemAdaptor& holder, double factor) {
    for (const uint16_t vid : fontValues) scaleValue(holder, vid, factor);
    for (const uint16_t vid : {VID_FONT_OFFSET_X, VID_FONT_OFFSET_Y}) scaleValue(holder, vid, factor, true);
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

PageScaling::PageScaling(wxSize from, wxSize to) : x(double(to.x) / from.x), y(double(to.y) / from.y) {}

PageScaling importScaling(wxSize from, wxSize to) {
    return from.x > to.x || from.y > to.y ? PageScaling(from, to) : PageScaling();
}

void scaleGaugeItem(const SetupItemAdaptor& gauge, const PageScaling& scaling) {
    for (const auto& [vid, along, isPlace] : pixelValues)
        scaleValue(gauge, vid,
                   along == Along::X   ? scaling.x
                   : along == Along::Y ? scaling.y
                                       : scaling.whole(),
                   isPlace);
    // A needle turns about a place on its picture, which keeps its shape.
    const bool hasPicture = bool(gauge.findReferenceItem(RID_GRAPHIC));
    scaleValue(gauge, VID_RT_X_CENTRE, hasPicture ? scaling.whole() : scaling.x, true);
    scaleValue(gauge, VID_RT_Y_CENTRE, hasPicture ? scaling.whole() : scaling.y, true);
    scaleFont(gauge, scaling.whole());
    for (const SetupItemAdaptor entry : gauge.childRange(TID_GROUP)) scaleFont(entry, scaling.whole());
}

void scaleGraphicItem(SetupItemAdaptor graphic, const PageScaling& scaling) {
    const wxImage image = storedImageOf(graphic);
    if (!image.IsOk()) return;
    const int width = scaled(image.GetWidth(), scaling.whole(), false);
    const int height = scaled(image.GetHeight(), scaling.whole(), false);
    const std::string png = encodePng(image.Scale(width, height, wxIMAGE_QUALITY_HIGH));
    for (const uint16_t tid : Velmora5::getTypeList(graphic.storeItem())) graphic.setItemCount(tid, 0);
    for (const uint16_t vid : graphic.getValueList())
        if (vid != VID_FILE_NAME) graphic.deleteValue(vid);
    graphic.insertValueT<uint16_t>(VID_SIZEX, uint16_t(width));
    graphic.insertValueT<uint16_t>(VID_SIZEY, uint16_t(height));
    if (!graphic.appendItem(TID_GRAPHIC_STREAM).insertData(png))
        throw quor::Exception(quor::translate("Failed to store graphic"));
}
