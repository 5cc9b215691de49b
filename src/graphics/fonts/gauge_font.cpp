/*
 * Reads the font of a gauge or page from stored values, writes it back, and compares, hashes and
 * describes it. Reading puts defaults in place of missing numbers and flags, and writing leaves
 * out most values that equal these defaults, so both sides have to agree on them. One list of
 * fields serves both the order and the hash, which gives equivalent fonts the same hash. Archives
 * load and save through a single function.
 */
#include "graphics/fonts/gauge_font.h"

#include <optional>
#include <tuple>

#include "framework/base/translate.h"
#include "framework/serial/archive/archive.h"
#include "setup/store/ids.h"
#include "setup/store/setup_item_adaptor.h"
#include "widgets/properties/choice_policies.h"

using quor::String;
using quor::translate;
using quor::YesNoDefault;

namespace {

// A missing size reads as 14, so it is the empty name that makes the font of an item without one
// invalid.
constexpr uint16_t sizeWhenMissing = 14;

// `useClearType` is left out, so two fonts that differ just there are equivalent, though `==`
// tells them apart. A field added here changes both the order and the hash.
auto orderedFields(const GaugeFont& font) {
    return std::tuple(font.name.view(), font.size, font.style, font.offsetX, font.offsetY, font.cropX,
                      font.cropY, font.useLegacyFontMapping, font.grayThreshold, font.embedded,
                      font.displayName.view(), font.refIndex, font.faceIndex, font.enableAA);
}

YesNoDefault answerOf(std::optional<bool> flag) {
    if (!flag) return YesNoDefault::Default;
    return *flag ? YesNoDefault::Yes : YesNoDefault::No;
}

void dropValue(ValueInterface& item, uint16_t vid) {
    if (item.hasValue(vid)) item.deleteValue(vid);
}

template <class Number>
void keepValueIf(bool isKept, ValueInterface& item, uint16_t vid, Number value) {
    if (isKept)
        item.changeValueT<Number>(vid, value);
    else
        dropValue(item, vid);
}

// `type_identity_t` keeps `value` out of the deduction, so `usual` or the explicit argument alone
// sets the stored type.
template <class Number>
void keepValueUnless(Number usual, ValueInterface& item, uint16_t vid, std::type_identity_t<Number> value) {
    keepValueIf(value != usual, item, vid, value);
}

String boldAndItalicText(const GaugeFont& font) {
    return (font.has(GaugeFont::Bold) ? translate(" Bold") : String()) +
           (font.has(GaugeFont::Italic) ? translate(" Italic") : String());
}

} // namespace

GaugeFont::GaugeFont() : GaugeFont({}, 0) {}

GaugeFont::GaugeFont(String name, uint16_t size)
    : name(std::move(name)), size(size), enableAA(YesNoDefault::Default) {}

GaugeFont::GaugeFont(const ValueInterface& item)
    : name(item.getString(VID_FONT)),
      size(item.getValueOr<uint16_t>(VID_FONT_POINT_SIZE, sizeWhenMissing)),
      style(item.getValueOr<uint32_t>(VID_FONT_STYLE, 0)),
      offsetX(item.getValueOr<int16_t>(VID_FONT_OFFSET_X, 0)),
      offsetY(item.getValueOr<int16_t>(VID_FONT_OFFSET_Y, 0)),
      cropX(item.getValueOr<int16_t>(VID_FONT_CROP_X, 0)),
      cropY(item.getValueOr<int16_t>(VID_FONT_CROP_Y, 0)),
      grayThreshold(item.getValueOr<uint8_t>(VID_FONT_GRAY_THRESHOLD, 0)),
      useLegacyFontMapping(item.getBool(VID_FONT_USE_LOGFONT, true)),
      useClearType(item.getBool(VID_FONT_CLEARTYPE, false)),
      embedded(item.getBool(VID_ANTI_ALIASED_FONT, false)),
      enableAA(answerOf(item.getValueTP<bool>(VID_ENABLE_AA_FONT))),
      displayName(item.getString(VID_FONT_DISPLAY_NAME)),
      refIndex(item.getValueOr<uint16_t>(VID_FONT_REF_INDEX, 0)),
      faceIndex(item.getValueOr<uint32_t>(VID_FONT_FREETYPE_FACE_INDEX, 0)) {}

bool GaugeFont::isAntialiased(bool byDefault) const {
    return enableAA == YesNoDefault::Default ? byDefault : enableAA == YesNoDefault::Yes;
}

void GaugeFont::setBitmapFace(const String& face) {
    name = face;
    embedded = false;
    displayName.clear();
    refIndex = 0;
    faceIndex = 0;
}

void GaugeFont::setEmbeddedFace(const SetupItemAdaptor& face) {
    int32_t position = -1;
    // Asks for the position among the siblings. An empty `face` leaves -1, which the cast below
    // turns into 65535.
    if (face.storeItem()) VM5_getTid(face.storeItem(), &position);
    embedded = true;
    name = face.getParent().getString(VID_FONT);
    displayName = face.getString(VID_NAME);
    refIndex = static_cast<uint16_t>(position);
    faceIndex = face.getValueOr<uint32_t>(VID_FONT_FREETYPE_FACE_INDEX, 0);
    style = face.getValueOr<uint32_t>(VID_FONT_STYLE, 0);
}

// Without a name the font isn't valid until a face is chosen.
void GaugeFont::setEmptyEmbedded() {
    embedded = true;
    name.clear();
}

// Offsets alone are kept: with offset -2 and both crops 0 nothing changes, but with offset -2 and
// crop 7 all four become 0.
void GaugeFont::resetCell() {
    if (!embedded && (cropX != 0 || cropY != 0)) offsetX = offsetY = cropX = cropY = 0;
}

String GaugeFont::toString() const {
    return name + "," + quor::formatInteger(size);
}

String GaugeFont::description() const {
    String text = String("%0, %1pt").arg(shownName()).arg(size).text() + boldAndItalicText(*this);
    if (has(Underline)) text += translate(" Underline");
    if (offsetX || offsetY || cropX || cropY) text += translate(" (Cropped)");
    if (embedded) text += translate(" (Vector)");
    return text;
}

String GaugeFont::menuText() const {
    return shownName() + boldAndItalicText(*this) + String(", %0pt").arg(size).text();
}

// A value that is left out is also deleted, as the item may still hold the one of its former font.
void GaugeFont::writeToItem(ValueInterface& item) const {
    item.changeString(VID_FONT, name);
    item.changeValueT<uint16_t>(VID_FONT_POINT_SIZE, size);
    keepValueUnless<uint32_t>(0, item, VID_FONT_STYLE, style);
    keepValueUnless<int16_t>(0, item, VID_FONT_OFFSET_X, offsetX);
    keepValueUnless<int16_t>(0, item, VID_FONT_OFFSET_Y, offsetY);
    keepValueUnless<int16_t>(0, item, VID_FONT_CROP_X, cropX);
    keepValueUnless<int16_t>(0, item, VID_FONT_CROP_Y, cropY);
    keepValueUnless<uint8_t>(0, item, VID_FONT_GRAY_THRESHOLD, grayThreshold);
    keepValueUnless(true, item, VID_FONT_USE_LOGFONT, useLegacyFontMapping);
    keepValueUnless(false, item, VID_ANTI_ALIASED_FONT, embedded);
    if (embedded)
        item.changeString(VID_FONT_DISPLAY_NAME, displayName);
    else
        dropValue(item, VID_FONT_DISPLAY_NAME);
    // A position or number of 0 is stored as well, since these two depend on the kind of font and
    // not on the value.
    keepValueIf(embedded, item, VID_FONT_REF_INDEX, refIndex);
    keepValueIf(embedded, item, VID_FONT_FREETYPE_FACE_INDEX, faceIndex);
    keepValueUnless(false, item, VID_FONT_CLEARTYPE, useClearType);
    // No stored value stands for Default; otherwise `isAntialiased` gives the plain yes or no.
    keepValueIf(enableAA != YesNoDefault::Default, item, VID_ENABLE_AA_FONT, isAntialiased());
}

void GaugeFont::serialize(quor::Archive& archive) {
    archive.serializeElement("name", name);
    archive.serializeElement("size", size);
    for (const auto& [element, bit] :
         {std::pair("bold", Bold), {"italic", Italic}, {"underline", Underline}}) {
        // The archive needs a variable to read into, so each bit passes through a bool and is set
        // again. On saving this changes nothing.
        bool isSet = has(bit);
        archive.serializeElementUnlessDefault(element, isSet, false);
        set(bit, isSet);
    }
    archive.serializeElementUnlessDefault("offset_x", offsetX, 0);
    archive.serializeElementUnlessDefault("offset_y", offsetY, 0);
    archive.serializeElementUnlessDefault("crop_x", cropX, 0);
    archive.serializeElementUnlessDefault("crop_y", cropY, 0);
    archive.serializeElementUnlessDefault("gray_threshold", grayThreshold, 0);
    archive.serializeElementUnlessDefault("use_logfont", useLegacyFontMapping, true);
    archive.serializeElementUnlessDefault("use_cleartype", useClearType, false);
    archive.serializeElementUnlessDefault("embedded", embedded, false);
    archive.serializeElementUnlessDefault("embedded_display_name", displayName, String());
    archive.serializeElementUnlessDefault("embedded_ref_index", refIndex, 0);
    archive.serializeElementUnlessDefault("freetype_face_index", faceIndex, 0u);
    // Saving omits the element for Default. Loading always asks for it, and an absent element
    // turns back into Default rather than into the value preset in `isOn`.
    if (archive.isLoading() || enableAA != YesNoDefault::Default) {
        bool isOn = isAntialiased();
        const bool isTold = archive.serializeElement("enable_font_aa", isOn);
        if (archive.isLoading()) enableAA = answerOf(isTold ? std::optional(isOn) : std::nullopt);
    }
}

std::weak_ordering GaugeFont::operator<=>(const GaugeFont& other) const {
    return orderedFields(*this) <=> orderedFields(other);
}

GaugeFont fontOfPage(const ValueInterface& page) {
    GaugeFont font(page);
    // Else two pages with the same font but other smoothing would count as different fonts.
    font.enableAA = YesNoDefault::Default;
    return font;
}

void writeFontOfPage(ValueInterface& page, GaugeFont font) {
    // Keeps the page's own smoothing choice, which `fontOfPage` leaves out.
    font.enableAA = GaugeFont(page).enableAA;
    font.writeToItem(page);
}

size_t std::hash<GaugeFont>::operator()(const GaugeFont& font) const {
    size_t sum = 0;
    // The multiplication makes the order of the fields count, so that swapped offsets usually give
    // another sum.
    const auto add = [&]<class Field>(Field field) { sum = sum * 1'000'003 + std::hash<Field>()(field); };
    std::apply([&](auto... fields) { (add(fields), ...); }, orderedFields(font));
    return sum;
}
