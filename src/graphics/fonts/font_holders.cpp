/*
 * Gathers pages by their number, and the items with fonts by walking down from a page to its
 * gauges and their entries. Both lists of pages come from screensUpTo and differ only in the
 * highest number they admit. The results keep the order in which the children are stored.
 */
#include "graphics/fonts/font_holders.h"

#include "setup/store/ids.h"

namespace {

std::vector<SetupItemAdaptor> screensUpTo(uint16_t lastNumber, const SetupItemAdaptor& contents) {
    std::vector<SetupItemAdaptor> pages;
    for (const SetupItemAdaptor page : contents.childRange(TID_SCREEN_PAGES)) {
        // A page without a number is treated as PAGE_ALL_SCREENS, and so left out.
        const auto number = page.getValueOr<uint16_t>(VID_IDNUM, PAGE_ALL_SCREENS);
        if (number != PAGE_ALL_SCREENS && number != PAGE_FONTS && number <= lastNumber) pages.push_back(page);
    }
    return pages;
}

} // namespace

std::vector<SetupItemAdaptor> drawnPages(const SetupItemAdaptor& contents) {
    // The limit is inclusive: pages from 0x3FFF on are not drawn pages.
    constexpr uint16_t lastDrawnPage = 0x3FFE;
    return screensUpTo(lastDrawnPage, contents);
}

std::vector<SetupItemAdaptor> exportedPages(const SetupItemAdaptor& contents) {
    return screensUpTo(UINT16_MAX, contents);
}

std::vector<SetupItemAdaptor> fontHoldersOfGauge(const SetupItemAdaptor& gauge) {
    std::vector<SetupItemAdaptor> holders = {gauge};
    for (const SetupItemAdaptor entry : gauge.childRange(TID_GROUP)) holders.push_back(entry);
    return holders;
}

std::vector<SetupItemAdaptor> fontHoldersOfPage(const SetupItemAdaptor& page) {
    std::vector<SetupItemAdaptor> holders;
    for (const SetupItemAdaptor gauge : page.childRange(TID_GAUGE))
        for (SetupItemAdaptor& holder : fontHoldersOfGauge(gauge)) holders.push_back(std::move(holder));
    return holders;
}
