/*
 * Rewrites the page numbers stored in a setup after its pages were renumbered. followPages takes a
 * map from old to new numbers and applies it to the screen lists of LED groups, to the events that
 * open a screen and to the entries of menu gauges. The screen lists are JSON text, which
 * screensOfGroup parses and setScreensOfGroup writes as a whole.
 */
#include "setup/model/page_references.h"

#include "framework/base/translate.h"
#include "framework/serial/json/json_value.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"

using quor::RCPtr;

namespace {

constexpr uint8_t effectOpenScreen = 6;

using PageNumbers = std::map<uint16_t, uint16_t>;

// A page that is missing from the map keeps its number, so the map needs to hold only the pages
// that moved.
uint16_t newNumberOf(uint16_t page, const PageNumbers& newNumbers) {
    const auto found = newNumbers.find(page);
    return found == newNumbers.end() ? page : found->second;
}

void follow(SetupItem& item, uint16_t vid, const PageNumbers& newNumbers) {
    if (const std::optional<uint16_t> page = item.getValueTP<uint16_t>(vid))
        item.changeValueT<uint16_t>(vid, newNumberOf(*page, newNumbers));
}

void followOnPage(SetupItem& page, const PageNumbers& newNumbers) {
    for (const RCPtr<SetupItem>& event : page.getGroup(TID_KEYPAD_EVENT)->items())
        if (event->getValueTP<uint8_t>(VID_EVENT_TYPE) == effectOpenScreen)
            follow(*event, VID_COUNT, newNumbers);
    for (const RCPtr<SetupItem>& gauge : page.getGroup(TID_GAUGE)->items())
        if (gauge->getValueOr<uint16_t>(VID_GAUGE, 0) == GAUGE_MENU)
            for (const RCPtr<SetupItem>& entry : gauge->getGroup(TID_GROUP)->items())
                follow(*entry, VID_IDNUM, newNumbers);
}

} // namespace

ScreenIds screensOfGroup(const SetupItem& group) {
    const quor::JsonParseResult parsed = quor::JsonValue::parse(group.getUtf8String(VID_CONNECTOR_JSON));
    const quor::JsonValue* const pages = parsed ? parsed.object.find("pages") : nullptr;
    ScreenIds screens;
    if (!pages || !pages->array()) return screens;
    for (const quor::JsonValue& page : *pages->array()) {
        const quor::JsonNumber* const number = page.number();
        // Entries that are not whole numbers, or that don't convert to 16 bits, are skipped
        // without an error.
        if (number && !number->isReal() && number->to<uint16_t>()) screens.insert(*number->to<uint16_t>());
    }
    return screens;
}

void setScreensOfGroup(SetupItem& group, const ScreenIds& screens) {
    std::string list;
    // The set is sorted, so the screens 3 and 1 give {pages: [1,3]}. An empty set gives an empty
    // list.
    for (const uint16_t screen : screens) list += (list.empty() ? "" : ",") + std::to_string(screen);
    const SetupUndoScope scope(group, quor::translate("Set LED Group Screens"));
    group.changeString(VID_CONNECTOR_JSON, "{pages: [" + list + "]}");
}

void followPages(Setup& setup, const PageNumbers& newNumbers) {
    for (const RCPtr<SetupItem>& group : setup.getInfoItem()->getGroup(TID_LED_GROUP)->items()) {
        const ScreenIds before = screensOfGroup(*group);
        // The new numbers go into a set of their own, so that a swap of the pages 1 and 2 doesn't
        // map one of them twice.
        ScreenIds after;
        for (const uint16_t page : before) after.insert(newNumberOf(page, newNumbers));
        // A group whose screens didn't move gets no entry in the undo step.
        if (after != before) setScreensOfGroup(*group, after);
    }
    for (const RCPtr<SetupItem>& page : setup.getInfoItem()->getGroup(TID_SCREEN_PAGES)->items())
        followOnPage(*page, newNumbers);
}
