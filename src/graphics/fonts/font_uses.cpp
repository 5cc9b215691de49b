/*
 * Walks a setup's pages and the font holders of their gauges to list, replace or delete the uses
 * of a font. The searches for a given font share two tests, one for holders and one for pages, and
 * both reject an invalid font so that items without a font don't match. The changing functions
 * open an undo scope first and then work on the items directly.
 */
#include "graphics/fonts/font_uses.h"

#include <algorithm>

#include "framework/base/translate.h"
#include "graphics/fonts/font_holders.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/ids.h"

using quor::translate;

namespace {

using SetupItems = std::vector<quor::RCPtr<SetupItem>>;

SetupItems childrenOf(const SetupItem& parent, uint16_t tid) {
    const quor::RCPtr<SetupGroup> group = parent.findGroup(tid);
    return group ? group->items() : SetupItems();
}

/// Returns all pages except PAGE_FONTS, whose items are font files and not gauges.
SetupItems pagesWithFonts(const Setup& setup) {
    SetupItems pages = childrenOf(*setup.getInfoItem(), TID_SCREEN_PAGES);
    std::erase_if(pages, [](const auto& page) { return page->getInteger(VID_IDNUM) == PAGE_FONTS; });
    return pages;
}

bool holdsFont(const ValueInterface& holder, const GaugeFont& font) {
    return font.isValid() && GaugeFont(holder).isEquivalent(font);
}

// `fontOfPage` resets the smoothing choice to Default, so a font with a set choice matches no
// page.
bool isFontOfPage(const ValueInterface& page, const GaugeFont& font) {
    return font.isValid() && fontOfPage(page).isEquivalent(font);
}

SetupItems gaugesWithFont(const Setup& setup, const GaugeFont& font) {
    const auto hasIt = [&](const SetupItemAdaptor& holder) { return holdsFont(holder, font); };
    SetupItems gauges;
    // Tests the holders of a gauge together, so a gauge with several matches is listed once.
    for (const auto& page : pagesWithFonts(setup))
        for (const auto& gauge : childrenOf(*page, TID_GAUGE))
            if (std::ranges::any_of(fontHoldersOfGauge(gauge.get()), hasIt)) gauges.push_back(gauge);
    return gauges;
}

FontUse gaugeUse(const quor::RCPtr<SetupItem>& gauge) {
    return {gauge, translate("Gauge: %0").arg(gauge->getString(VID_NAME))};
}

FontUse pageUse(const quor::RCPtr<SetupItem>& page) {
    return {page, translate("Screen: %0").arg(page->getString(VID_NAME))};
}

// A distance of 0 writes nothing, so a missing position stays missing. Otherwise the sum is
// limited to 16 bits: 32760 + 20 is stored as 32767.
void shiftPosition(ValueInterface& gauge, uint16_t vid, int distance) {
    const int position = gauge.getValueOr<int16_t>(vid, 0) + distance;
    if (distance != 0) gauge.insertValueT<int16_t>(vid, int16_t(std::clamp(position, INT16_MIN, INT16_MAX)));
}

} // namespace

std::set<GaugeFont> fontsInUse(const Setup& setup) {
    std::set<GaugeFont> fonts;
    for (const SetupItemAdaptor& page : drawnPages(setup.getInfoItem()->storeItem())) {
        fonts.insert(fontOfPage(page));
        for (const SetupItemAdaptor& holder : fontHoldersOfPage(page)) fonts.insert(GaugeFont(holder));
    }
    // Pages and holders without a font were inserted too, as invalid fonts.
    std::erase_if(fonts, [](const GaugeFont& font) { return !font.isValid(); });
    return fonts;
}

std::vector<FontUse> findFontUses(const Setup& setup, const GaugeFont& font) {
    std::vector<FontUse> uses;
    for (const auto& gauge : gaugesWithFont(setup, font)) uses.push_back(gaugeUse(gauge));
    for (const auto& page : pagesWithFonts(setup))
        if (isFontOfPage(*page, font)) uses.push_back(pageUse(page));
    return uses;
}

void updateFontDefinitions(Setup& setup, const GaugeFont& oldFont, const GaugeFont& newFont) {
    if (!newFont.isValid()) return;
    const SetupUndoScope scope(setup, translate("Update Font Definitions"));
    for (const auto& page : pagesWithFonts(setup)) {
        if (isFontOfPage(*page, oldFont)) writeFontOfPage(*page, newFont);
        for (SetupItemAdaptor& holder : fontHoldersOfPage(page.get())) {
            if (!holdsFont(holder, oldFont)) continue;
            if (holder.getTid() == TID_GAUGE) {
                // An offset moves the glyphs inside the cell, so the gauge moves by the
                // difference: from offset -3 to 0, the gauge goes 3 pixels to the left and the
                // glyphs stay put.
                shiftPosition(holder, VID_POSX, oldFont.offsetX - newFont.offsetX);
                shiftPosition(holder, VID_POSY, oldFont.offsetY - newFont.offsetY);
            }
            newFont.writeToItem(holder);
        }
    }
}

void deleteGaugesWithFont(Setup& setup, const GaugeFont& font) {
    const SetupUndoScope scope(setup, translate("Delete Gauges with font %0").arg(font.toString()));
    // The gauges are collected before the first removal, so the lists being walked don't change.
    for (const auto& gauge : gaugesWithFont(setup, font)) gauge->remove();
}
