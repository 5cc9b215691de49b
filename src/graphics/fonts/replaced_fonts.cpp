#include "graphics/fonts/replaced_fonts.h"

#include <map>

#include "framework/base/translate.h"
#include "graphics/fonts/font_holders.h"
#include "platform/installed_fonts.h"
#include "setup/store/ids.h"
#include "setup/store/store_items.h"
#include "setup/store/store_values.h"

using Velmora5::ItemHandle;

namespace {

/// Calls `take` with the name of each bitmap font of a gauge.
template <class Take>
void forEachInstalledFont(ItemHandle gauge, Take take) {
    const auto look = [&](ItemHandle holder) {
        // A holder without the anti-aliasing value counts as having a bitmap font.
        const std::string name = Velmora5::getUtf8String(holder, VID_FONT);
        if (!name.empty() && !Velmora5::getValueOr<bool>(holder, VID_ANTI_ALIASED_FONT, false)) take(name);
    };
    look(gauge);
    for (const ItemHandle entry : Velmora5::ItemIterator(gauge, TID_GROUP)) look(entry);
}

} // namespace

quor::String ReplacedFont::warning() const {
    const quor::String texts = textCount == 1 ? quor::translate("1 text is drawn")
                                              : quor::translate("%0 texts are drawn").arg(textCount).text();
    return quor::translate("The font '%0' isn't installed, so %1 in %2, also on the display")
        .arg(name)
        .arg(texts)
        .arg(standIn);
}

std::vector<ReplacedFont> findReplacedFonts(ItemHandle contents) {
    std::map<std::string, ReplacedFont> byName;
    for (const SetupItemAdaptor& page : drawnPages(contents))
        for (const ItemHandle gauge : Velmora5::ItemIterator(page.storeItem(), TID_GAUGE))
            forEachInstalledFont(gauge, [&](const std::string& name) {
                ReplacedFont& font = byName[name];
                // A new entry starts at 0, so this is true just for the first use, and
                // `firstGauge` stays the first one found. A gauge and two of its entries in one
                // font count as 3.
                if (font.textCount++ == 0) font.firstGauge = gauge;
            });
    std::vector<ReplacedFont> replaced;
    for (auto& [name, font] : byName) {
        font.name = name;
        font.standIn = platform::findStandIn(name);
        if (!font.standIn.empty()) replaced.push_back(std::move(font));
    }
    return replaced;
}

bool mayHaveReplacedFont(ItemHandle gauge) {
    bool mayBe = false;
    // Once a replaced font is found, `||` skips the lookup for the remaining names.
    forEachInstalledFont(
        gauge, [&](const std::string& name) { mayBe = mayBe || !platform::findStandIn(name).empty(); });
    return mayBe;
}
