/*
 * Copies the gauges of a page and the pictures into the target and adapts them to its display.
 * Each supported gauge is copied, gets bitmap fonts if the display needs them, and has its colour
 * maps converted; then all copies are scaled together. Texts are checked on the original before
 * and on the copy after these steps, so the result tells what the conversion itself has made
 * unreadable.
 */
#include "checks/conversion/gauge_conversion.h"

#include <algorithm>

#include "checks/conversion/colour_map_conversion.h"
#include "framework/base/translate.h"
#include "gauges/gauge_features.h"
#include "graphics/fonts/embedded_fonts.h"
#include "graphics/fonts/font_holders.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/store/ids.h"
#include "setup/store/store_tree_cursor.h"

namespace {

// The font is looked up by name and index among the fonts of the source, even though the item to
// change is in the target.
void convertFont(const ConversionContext& context, SetupItemAdaptor item) {
    replaceVectorFont(
        item, findPageOfNumber(context.source, PAGE_FONTS)
                  .findFontGroup(item.getString(VID_FONT), item.getValueOr<uint16_t>(VID_FONT_REF_INDEX, 0)));
}

// True if at least one font of the gauge is below the limit: 6 points are too small, 7 are enough.
// A font without a stored size counts as readable.
bool hasUnreadableText(const SetupItemAdaptor& gauge) {
    constexpr uint16_t leastPoints = 7; // letters of smaller fonts are less than five pixels high
    if (gauge.getValueOr<uint16_t>(VID_GRTCL_LABEL_FREQ, 1) == 0) return false; // a dial without labels
    return std::ranges::any_of(fontHoldersOfGauge(gauge), [](const SetupItemAdaptor& holder) {
        return holder.getValueOr<uint16_t>(VID_FONT_POINT_SIZE, leastPoints) < leastPoints;
    });
}

} // namespace

bool convertScreenGauges(const ConversionContext& context, const ColourMapConversion& colourMaps,
                         const SetupItemAdaptor& page, const SetupItemAdaptor& targetPage,
                         GaugeLosses& losses) {
    const bool keepsVectorFonts = context.targetType.may_support_vector_fonts;
    context.copyValues(page, targetPage);
    if (!keepsVectorFonts) convertFont(context, targetPage); // new gauges get the font of the page
    const auto number = page.getValueOr<uint16_t>(VID_IDNUM, 0);
    // Page 3 has the label "3.", for example. A gauge with exactly this text is left out of the
    // check below.
    const std::string ownNumber = std::to_string(number) + "."; // a new page's label; may become unreadable
    std::vector<SetupItemAdaptor> copies, readable;
    for (const SetupItemAdaptor gauge : page.childRange(TID_GAUGE)) {
        const auto type = gauge.getValueOr<uint16_t>(VID_GAUGE, 0);
        if (!context.targetType.supportsGauge(type)) {
            context.reportWarning(quor::translate("Target display type does not support gauge '%0' (%1)")
                                      .arg(gauge.getString(VID_NAME))
                                      .arg(type));
            continue;
        }
        // Gauges that were skipped above are not counted here, as they have their own warning.
        losses.add(gauge);
        const SetupItemAdaptor copy = context.appendCopy(gauge, targetPage);
        copies.push_back(copy);
        // The original decides whether the copy is checked at the end. A text that was too small
        // from the start therefore doesn't make the result false.
        if (!hasUnreadableText(gauge) && gauge.getUtf8String(VID_VARSTR) != ownNumber)
            readable.push_back(copy);
        if (context.scaling && type == GAUGE_GIF && gauge.hasValue(VID_DATA))
            context.reportWarning(quor::translate("The animation of gauge '%0' on screen %1 keeps its size")
                                      .arg(gauge.getString(VID_NAME))
                                      .arg(number));
        // Items inside the gauge can have fonts of their own, so the whole tree of the copy is
        // visited.
        if (!keepsVectorFonts)
            for (Velmora5::StoreTreeCursor cursor(copy.storeItem()); cursor.item(); cursor.next())
                convertFont(context, cursor.item());
        colourMaps.convert(gauge, copy);
    }
    if (context.scaling) scaleGauges(copies, context.scaling);
    // This has to follow the scaling, which can change the font sizes.
    return std::ranges::none_of(readable, hasUnreadableText);
}

void convertBitmaps(const ConversionContext& context) {
    const auto convert = [&](const SetupItemAdaptor& from, const SetupItemAdaptor& to) {
        for (const SetupItemAdaptor graphic : from.childRange(TID_BITMAP)) {
            const SetupItemAdaptor copy = context.appendCopy(graphic, to);
            if (context.scaling) scaleGraphicItem(copy, context.scaling);
        }
    };
    // Pictures are stored at two levels, beside the contents and within them, and each stays at
    // its level.
    convert(context.source.getParent(), context.target.getParent());
    convert(context.source, context.target);
}
