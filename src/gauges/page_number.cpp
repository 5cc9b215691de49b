/*
 * Recognises the text gauge that shows a page's number, and rewrites it when the page gets another
 * one.
 */
#include "gauges/page_number.h"

#include <string>

#include "setup/store/ids.h"

namespace {

std::string labelOf(uint16_t number) {
    return std::to_string(number) + ".";
}

// The whole text must match: page 7 needs exactly "7.", so "Page 7." doesn't count.
bool tellsNumber(const SetupItemAdaptor& gauge, uint16_t number) {
    return gauge.getValueOr<uint16_t>(VID_GAUGE, 0) == GAUGE_TEXT &&
           gauge.getUtf8String(VID_VARSTR) == labelOf(number);
}

} // namespace

// On a screen of 480 x 272, the gauge must start at x >= 360 and y >= 204.
bool isPageNumber(const SetupItemAdaptor& gauge, wxSize screen, uint16_t number) {
    // Screens of other sizes bring theirs to about the same place.
    return tellsNumber(gauge, number) && gauge.getValueOr<int16_t>(VID_POSX, 0) >= screen.x * 3 / 4 &&
           gauge.getValueOr<int16_t>(VID_POSY, 0) >= screen.y * 3 / 4;
}

void renumberText(const SetupItemAdaptor& page, wxSize screen, uint16_t before, uint16_t after) {
    const bool isAlone = page.itemCount(TID_GAUGE) == 1;
    for (SetupItemAdaptor gauge : page.childRange(TID_GAUGE)) {
        if (!(isAlone ? tellsNumber(gauge, before) : isPageNumber(gauge, screen, before))) continue;
        gauge.setUtf8(VID_VARSTR, labelOf(after));
        // The name follows only while it equals the old label; a gauge named otherwise keeps its
        // name.
        if (gauge.getUtf8String(VID_NAME) == labelOf(before)) gauge.setUtf8(VID_NAME, labelOf(after));
    }
}
