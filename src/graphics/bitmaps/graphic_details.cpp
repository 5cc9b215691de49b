/*
 * Gathers the texts and the dithering state that describe one or more graphics. Users are found
 * through the referrers of a graphic's item, and each referrer counts either as a page or as a
 * named object. The details of several graphics are then folded into one record, field by field,
 * and empty pointers are passed over.
 */
#include "graphics/bitmaps/graphic_details.h"

#include <set>

#include "framework/base/byte_size.h"
#include "framework/base/delimited_text.h"
#include "framework/base/translate.h"
#include "graphics/bitmaps/graphic.h"
#include "setup/model/setup_pages.h"
#include "setup/store/ids.h"

using quor::RCPtr;
using quor::String;
using quor::translate;

namespace {

String nameOfGraphicUser(SetupItem& referrer) {
    // The order matters: a referrer that lies inside both kinds is named after the output.
    for (const uint16_t tid : {TID_OUTPUT, TID_BITMAP_SEL})
        if (const RCPtr<SetupItem> user = referrer.findAncestorOfTid(tid)) return user->getString(VID_NAME);
    return referrer.getString(VID_NAME);
}

// Folds one more text into the total: "a.png" and "a.png" stay "a.png", and a following "b.png"
// makes it "{Multiple}".
void mergeDetail(String& all, const String& one) {
    all = all.empty() || all == one ? one : String(translate("{Multiple}"));
}

} // namespace

quor::StringList usersOfGraphic(const Graphic& shown) {
    const RCPtr<SetupItem> graphic = shown.item();
    if (!graphic || !graphic->isValid()) return {};
    // The sets drop duplicates and sort: a page that refers to the graphic three times is listed
    // once, and pages come in the order of their numbers.
    std::set<uint16_t> pages;
    std::set<String> names;
    for (const RCPtr<SetupItem>& referrer : graphic->getReferrers()) {
        const RCPtr<SetupItem> page = referrer->findAncestorOfTid(TID_SCREEN_PAGES);
        if (page)
            pages.insert(page->getValueOr<uint16_t>(VID_IDNUM, 0));
        else
            names.insert(nameOfGraphicUser(*referrer));
    }
    // Pages without a number were entered as 0.
    pages.erase(0);
    quor::StringList uses;
    for (const uint16_t page : pages) uses.push_back(pageName(graphic->getSetup(), page));
    uses.insert(uses.end(), names.begin(), names.end());
    return uses;
}

GraphicDetails GraphicDetails::of(const std::vector<quor::GuardedPtr<Graphic>>& graphics) {
    GraphicDetails all;
    bool isFirst = true;
    for (const quor::GuardedPtr<Graphic>& graphic : graphics) {
        if (!graphic) continue;
        if (isFirst) all.isDithered = graphic->isDithered();
        // An empty optional differs from both true and false, so once reset it stays empty.
        if (all.isDithered != graphic->isDithered()) all.isDithered.reset();
        isFirst = false;
        const GraphicFilePath& file = graphic->filePath();
        mergeDetail(all.fileName, file.exists() ? file.path() : file.fileName());
        mergeDetail(all.resolution, translate("%0 x %1").arg(graphic->width()).arg(graphic->height()));
        mergeDetail(all.size, quor::formatByteSize(graphic->storedSize()));
        mergeDetail(all.uncompressedSize, quor::formatByteSize(graphic->uncompressedSize()));
        const quor::StringList users = usersOfGraphic(*graphic);
        mergeDetail(all.whereUsed,
                    users.empty() ? String(translate("[unused]")) : quor::joinDelimitedFields(users, ','));
    }
    return all;
}
