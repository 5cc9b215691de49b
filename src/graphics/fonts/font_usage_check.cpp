/*
 * Matches the vector fonts that gauges on the exported pages name against the embedded font items.
 * A first pass indexes the items by name and clears their old marks, and a second pass marks each
 * font that is used. The first reference without an item throws, so the marks may then be
 * incomplete.
 */
#include "graphics/fonts/font_usage_check.h"

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "graphics/fonts/font_holders.h"
#include "setup/store/ids.h"

void FontUsageCheck::run() {
    embeddedFonts.clear();
    const SetupItemAdaptor fontPage = VM5_findShallow(root, TID_SCREEN_PAGES, VID_IDNUM, &PAGE_FONTS);
    for (SetupItemAdaptor font : fontPage.childRange(TID_GAUGE)) {
        const quor::String name = font.getString(VID_FONT);
        if (name.empty()) continue;
        // Of several items with the same name, the first one is kept and marked.
        embeddedFonts.try_emplace(name, font);
        font.deleteValue(VID_ITEM_IN_USE);
    }
    for (const SetupItemAdaptor& page : exportedPages(root))
        for (const SetupItemAdaptor& holder : fontHoldersOfPage(page)) checkGauge(holder);
}

void FontUsageCheck::checkGauge(const SetupItemAdaptor& holder) {
    const quor::String name = holder.getString(VID_FONT);
    if (name.empty() || !holder.getBool(VID_ANTI_ALIASED_FONT, false)) return;
    const auto font = embeddedFonts.find(name);
    if (font != embeddedFonts.end()) {
        font->second.insertValueT<uint8_t>(VID_ITEM_IN_USE, 1);
        return;
    }
    // A group takes its name and page from the gauge that holds it.
    const SetupItemAdaptor gauge = holder.getTid() == TID_GROUP ? holder.getParent() : holder;
    const SetupItemAdaptor page = gauge.getParent();
    const quor::String screen = page.getString(VID_NAME);
    throw quor::Exception(
        quor::translate("Invalid embedded font reference '%0' on gauge '%1' on Screen: %2")
            .arg(name)
            .arg(gauge.getString(VID_NAME))
            .arg(screen.empty() ? quor::formatInteger(page.getInteger(VID_IDNUM)) : screen));
}
