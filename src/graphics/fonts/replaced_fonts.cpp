#include "graphics/fonts/replaced_fonts.h"

#include <map>
#include <set>

#include "framework/base/translate.h"
#include "graphics/fonts/font_holders.h"
#include "graphics/fonts/gauge_font.h"
#include "graphics/fonts/private_fonts.h"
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
        const std::string name = Velmora5::getUtf8String(holder, VID_FONT);
        if (!name.empty() && !Velmora5::getValueOr<bool>(holder, VID_ANTI_ALIASED_FONT, false)) take(name);
    };
    look(gauge);
    for (const ItemHandle entry : Velmora5::ItemIterator(gauge, TID_GROUP)) look(entry);
}

std::set<std::string> embeddedDigests(ItemHandle contents) {
    std::set<std::string> digests;
    const ItemHandle page = VM5_findShallow(contents, TID_SCREEN_PAGES, VID_IDNUM, &PAGE_FONTS);
    for (const ItemHandle font : Velmora5::ItemIterator(page, TID_GAUGE))
        digests.insert(Velmora5::getUtf8String(font, VID_FONT_HASH));
    return digests;
}

} // namespace

quor::String standInNote(const GaugeFont& font) {
    if (font.embedded || !font.isValid()) return {};
    const std::string standIn = platform::findDrawnFamily(font.name.toUtf8()).standIn;
    return standIn.empty() ? quor::String()
                           : quor::translate(" (drawn in %0)").arg(quor::String(standIn)).text();
}

quor::String ReplacedFont::warning() const {
    const quor::String texts = textCount == 1 ? quor::translate("1 text is drawn")
                                              : quor::translate("%0 texts are drawn").arg(textCount).text();
    if (standIn.empty())
        return quor::translate(
                   "The font '%0' isn't installed, but came with another setup. From the next start "
                   "on, %1 in another font, also on the display")
            .arg(name)
            .arg(texts);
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
                if (font.textCount++ == 0) font.firstGauge = gauge;
            });
    const std::set<std::string> ownFiles = embeddedDigests(contents);
    std::vector<ReplacedFont> replaced;
    for (auto& [name, font] : byName) {
        const platform::DrawnFamily drawn = platform::findDrawnFamily(name);
        const std::string borrowed = digestOfFontCopy(drawn.path);
        if (drawn.standIn.empty() && (borrowed.empty() || ownFiles.contains(borrowed))) continue;
        font.name = name;
        font.standIn = drawn.standIn;
        replaced.push_back(std::move(font));
    }
    return replaced;
}

bool mayHaveReplacedFont(ItemHandle gauge) {
    bool mayBe = false;
    forEachInstalledFont(gauge, [&](const std::string& name) {
        const platform::DrawnFamily drawn = platform::findDrawnFamily(name);
        mayBe = mayBe || !drawn.standIn.empty() || !digestOfFontCopy(drawn.path).empty();
    });
    return mayBe;
}
