#include "checks/conversion/gauge_conversion.h"

#include "checks/conversion/colour_map_conversion.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "graphics/bitmaps/image_files.h"
#include "graphics/bitmaps/rgb565.h"
#include "graphics/fonts/gauge_font.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/store/ids.h"
#include "setup/store/store_tree_cursor.h"

namespace {

int scaledPlace(int value, double factor) {
    return int(std::clamp<double>(value * factor, INT16_MIN, INT16_MAX));
}

/// What could be seen keeps a pixel.
int scaledLength(int value, double factor) {
    return value > 0 ? std::max(scaledPlace(value, factor), 1) : scaledPlace(value, factor);
}

void scaleValue(SetupItemAdaptor item, uint16_t vid, int (*scaled)(int, double), double factor) {
    if (const auto value = Velmora5::findValue<int16_t>(item.storeItem(), vid))
        item.insertValueT<int16_t>(vid, int16_t(scaled(*value, factor)));
}

void scaleGauge(const ConversionContext& context, const SetupItemAdaptor& gauge) {
    scaleValue(gauge, VID_POSX, scaledPlace, context.scaleX());
    scaleValue(gauge, VID_POSY, scaledPlace, context.scaleY());
    scaleValue(gauge, VID_SIZEX, scaledLength, context.scaleX());
    scaleValue(gauge, VID_SIZEY, scaledLength, context.scaleY());
    scaleValue(gauge, VID_SIZE, scaledLength, context.scale());
    scaleValue(gauge, VID_FONT_POINT_SIZE, scaledLength, context.scale());
    for (const SetupItemAdaptor entry : gauge.childRange(TID_GROUP))
        scaleValue(entry, VID_FONT_POINT_SIZE, scaledLength, context.scale());
}

/// A vector font becomes the bitmap font of the same face.
void convertFont(const ConversionContext& context, SetupItemAdaptor item) {
    if (!item.getBool(VID_ANTI_ALIASED_FONT, false)) return;
    const SetupItemAdaptor face =
        findPageOfNumber(context.source, PAGE_FONTS)
            .findFontGroup(item.getString(VID_FONT), item.getValueOr<uint16_t>(VID_FONT_REF_INDEX, 0));
    if (face) {
        GaugeFont font(item);
        font.setBitmapFace(face.getString(VID_FONT_WINDOWS_NAME));
        font.style = face.getValueOr<uint32_t>(VID_FONT_STYLE, 0);
        font.writeToItem(item);
    }
    item.deleteValue(VID_ANTI_ALIASED_FONT);
}

/// Invalid for one that holds only the name of a file, or is damaged.
wxImage storedImageOf(const SetupItemAdaptor& bitmap) {
    const SetupItemAdaptor stream = bitmap.getItem(TID_GRAPHIC_STREAM, 0);
    const SetupItemAdaptor& holder = stream.hasValue(VID_DATA) ? stream : bitmap;
    const Velmora5::StoredBytes stored = holder.getBytes(VID_DATA);
    const std::string_view bytes = std::string_view(stored.data(), stored.size())
                                       .substr(0, holder.getValueOr<uint32_t>(VID_DATA_SIZE, 0));
    if (bytes.empty()) return {};
    const wxImage image = decodeImage(bytes);
    if (image.IsOk() || isPngSignature(bytes)) return image;
    return imageFromRgb565(
        bytes, {bitmap.getValueOr<uint16_t>(VID_SIZEX, 0), bitmap.getValueOr<uint16_t>(VID_SIZEY, 0)});
}

void convertBitmap(const ConversionContext& context, const SetupItemAdaptor& bitmap,
                   const SetupItemAdaptor& parent) {
    const wxImage image = context.isScaled() ? storedImageOf(bitmap) : wxImage();
    if (!image.IsOk()) {
        context.appendCopy(bitmap, parent);
        return;
    }
    const int width = scaledLength(image.GetWidth(), context.scale());
    const int height = scaledLength(image.GetHeight(), context.scale());
    SetupItemAdaptor scaled = context.append(parent, TID_BITMAP);
    scaled.setString(VID_FILE_NAME, bitmap.getString(VID_FILE_NAME));
    scaled.insertValueT<uint16_t>(VID_SIZEX, uint16_t(width));
    scaled.insertValueT<uint16_t>(VID_SIZEY, uint16_t(height));
    const std::string png = encodePng(image.Scale(width, height, wxIMAGE_QUALITY_HIGH));
    if (!context.append(scaled, TID_GRAPHIC_STREAM).insertData(png))
        throw quor::Exception(quor::translate("Failed to store graphic"));
}

} // namespace

void convertScreenGauges(const ConversionContext& context, const ColourMapConversion& colourMaps,
                         const SetupItemAdaptor& page, const SetupItemAdaptor& targetPage) {
    const bool keepsVectorFonts = context.targetType.may_support_vector_fonts;
    context.copyValues(page, targetPage);
    if (!keepsVectorFonts) convertFont(context, targetPage); // new gauges take the page's
    for (const SetupItemAdaptor gauge : page.childRange(TID_GAUGE)) {
        const auto type = gauge.getValueOr<uint16_t>(VID_GAUGE, 0);
        if (!context.targetType.supportsGauge(type)) {
            context.reportWarning(quor::translate("Target display type does not support gauge '%0' (%1)")
                                      .arg(gauge.getString(VID_NAME))
                                      .arg(type));
            continue;
        }
        const SetupItemAdaptor copy = context.appendCopy(gauge, targetPage);
        if (context.isScaled()) scaleGauge(context, copy);
        if (!keepsVectorFonts)
            for (Velmora5::StoreTreeCursor cursor(copy.storeItem()); cursor.item(); cursor.next())
                convertFont(context, cursor.item());
        colourMaps.convert(gauge, copy);
    }
}

void convertBitmaps(const ConversionContext& context) {
    for (const SetupItemAdaptor bitmap : context.source.getParent().childRange(TID_BITMAP))
        convertBitmap(context, bitmap, context.target.getParent());
    for (const SetupItemAdaptor bitmap : context.source.childRange(TID_BITMAP))
        convertBitmap(context, bitmap, context.target);
}
