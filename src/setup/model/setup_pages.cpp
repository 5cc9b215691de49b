#include "setup/model/setup_pages.h"

#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"

namespace {

uint16_t pageOf(const SetupItem& page) {
    return page.getValueOr<uint16_t>(VID_IDNUM, 0);
}

} // namespace

quor::RCPtr<SetupItem> getPageItem(const Setup& setup, uint16_t page) {
    return setup.getInfoItem()->findLocal<uint16_t>(TID_SCREEN_PAGES, VID_IDNUM, page);
}

quor::String pageTypeName(const Setup& setup, uint16_t page) {
    const bool isPartnerDisplay = setup.getDisplayType().id == DISPLAY_KLX_JW7;
    if (page == PAGE_ALL_SCREENS) return quor::translate("All Screens");
    if (page == PAGE_SPLASH_SCREEN) return quor::translate("Splash Screen");
    if (page == PAGE_NO_CAN_RX_SCREEN) return quor::translate("No CAN Rx Screen");
    if (page == PAGE_ALARM_SCREEN && isPartnerDisplay) return quor::translate("Alarm Screen");
    if (page == PAGE_ON_CHANGE_SCREEN && isPartnerDisplay) return quor::translate("On Change Screen");
    return {};
}

quor::String pageTitle(const SetupItem& page) {
    const quor::String name = page.getString(VID_NAME);
    if (name.empty()) return pageTypeName(page.getSetup(), pageOf(page));
    return quor::formatInteger(pageOf(page)) + ": " + name;
}

quor::String pageDisplayName(const SetupItem& page) {
    const quor::String title = pageTitle(page);
    const bool isOrdinary = pageOf(page) <= page.getSetup().getDisplayType().nScreens;
    return title.empty() && isOrdinary ? quor::translate("Screen %0").arg(pageOf(page)) : title;
}

quor::String getNotes(const Setup& setup) {
    const quor::RCPtr<SetupItem> notes = setup.getRoot()->itemAt(TID_NOTES, 0);
    return notes ? notes->getString(VID_LONG_VARSTR) : quor::String();
}

void setNotes(Setup& setup, const quor::String& notes) {
    const SetupUndoScope scope(setup, quor::translate("Set Notes"));
    setup.getRoot()->firstItem(TID_NOTES)->setString(VID_LONG_VARSTR, notes);
}
