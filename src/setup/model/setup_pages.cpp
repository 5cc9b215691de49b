/*
 * Reads and edits the data that belongs to a setup as a whole: page titles, notes, name and
 * version, monitor gauges and the sensor supply gauge. Apart from the notes, these are found
 * through page items, which getPageItem looks up by number below the info item. The name, the
 * version and the gauges all belong to the page PAGE_ALL_SCREENS. That page may be missing, and
 * the functions then return a default text or null, or change nothing.
 */
#include "setup/model/setup_pages.h"

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"

using quor::RCPtr;

namespace {

// A page without a number counts as page 0.
uint16_t pageOf(const SetupItem& page) {
    return page.getValueOr<uint16_t>(VID_IDNUM, 0);
}

} // namespace

RCPtr<SetupItem> getPageItem(const Setup& setup, uint16_t page) {
    return setup.getInfoItem()->findLocal<uint16_t>(TID_SCREEN_PAGES, VID_IDNUM, page);
}

quor::String pageTypeName(const Setup& setup, uint16_t page) {
    const bool isPartnerDisplay = setup.getDisplayType().id == DISPLAY_KLX_JW7;
    if (page == PAGE_ALL_SCREENS) return quor::translate("All Screens");
    if (page == PAGE_SPLASH_SCREEN) return quor::translate("Splash Screen");
    if (page == PAGE_NO_CAN_RX_SCREEN) return quor::translate("No CAN Rx Screen");
    // On other displays, this number and the next one give an empty name, so pageDisplayName can
    // treat them as ordinary screens.
    if (page == PAGE_ALARM_SCREEN && isPartnerDisplay) return quor::translate("Alarm Screen");
    if (page == PAGE_ON_CHANGE_SCREEN && isPartnerDisplay) return quor::translate("On Change Screen");
    return {};
}

quor::String pageTitle(const SetupItem& page) {
    const quor::String name = page.getString(VID_NAME);
    // Page 3 named "Oil" gives "3: Oil". Without a name, the result is the name of the page type,
    // which is empty for an ordinary screen.
    if (name.empty()) return pageTypeName(page.getSetup(), pageOf(page));
    return quor::formatInteger(pageOf(page)) + ": " + name;
}

quor::String pageDisplayName(const SetupItem& page) {
    const quor::String title = pageTitle(page);
    // With 8 screens, an untitled page 3 becomes "Screen 3", while an untitled page 9 keeps its
    // empty title.
    const bool isOrdinary = pageOf(page) <= page.getSetup().getDisplayType().nScreens;
    return title.empty() && isOrdinary ? quor::translate("Screen %0").arg(pageOf(page)) : title;
}

quor::String pageName(const Setup& setup, uint16_t page) {
    const RCPtr<SetupItem> item = getPageItem(setup, page);
    return item ? pageDisplayName(*item) : quor::String();
}

quor::String getNotes(const Setup& setup) {
    const RCPtr<SetupItem> notes = setup.getRoot()->itemAt(TID_NOTES, 0);
    return notes ? notes->getString(VID_LONG_VARSTR) : quor::String();
}

void setNotes(Setup& setup, const quor::String& notes) {
    const SetupUndoScope scope(setup, quor::translate("Set Notes"));
    // Creates the notes item on first use, even if the text is empty. getNotes only looks for it.
    setup.getRoot()->firstItem(TID_NOTES)->setString(VID_LONG_VARSTR, notes);
}

// ---- The setup's name and version

quor::String getSetupName(const Setup& setup) {
    const RCPtr<SetupItem> page = getPageItem(setup, PAGE_ALL_SCREENS);
    return page ? page->getString(VID_SETUP_NAME) : quor::translate("Undefined");
}

void setSetupName(Setup& setup, const quor::String& name) {
    const RCPtr<SetupItem> page = getPageItem(setup, PAGE_ALL_SCREENS);
    // An unchanged name returns before the undo scope is opened.
    if (!page || name == getSetupName(setup)) return;
    const SetupUndoScope scope(setup, quor::translate("Set setup name"));
    page->setString(VID_SETUP_NAME, name);
}

quor::String getSetupVersionText(const Setup& setup) {
    const RCPtr<SetupItem> page = getPageItem(setup, PAGE_ALL_SCREENS);
    if (!page) return quor::translate("Unknown version");
    const auto major = page->getValueOr<uint32_t>(VID_SETUP_VER_MAJOR, 0);
    // The minor version holds a letter in its top 8 bits and a number in its low 10 bits; the bits
    // between are ignored. Major 5 with 'R' << 24 | 7 gives "5R007", and a page with neither value
    // gives "0R000".
    const auto minor = page->getValueOr<uint32_t>(VID_SETUP_VER_MINOR, uint32_t{'R'} << 24);
    const auto letter = static_cast<wchar_t>(minor >> 24);
    return quor::String("%0%1%2").arg(major).arg(letter).arg(minor & 0x3FF, 3, 10, '0');
}

// ---- Monitor gauges

namespace {

// Goes from the channel's referrers up to their gauges instead of searching the page. The check
// for RID_CHANNEL skips gauges that refer to the channel only under another number.
RCPtr<SetupItem> findReferringGauge(const RCPtr<SetupItem>& page, const SetupItem& channel) {
    for (const RCPtr<SetupItem>& reference : channel.getReferrers()) {
        const RCPtr<SetupItem> gauge = reference->getParent();
        if (gauge->getTid() == TID_GAUGE && gauge->getParent() == page &&
            reference->getValueOr<uint16_t>(VID_RID, 0) == RID_CHANNEL)
            return gauge;
    }
    return nullptr;
}

RCPtr<SetupItem> appendMonitorGauge(SetupItem& page, const RCPtr<SetupItem>& channel, bool isAutomatic) {
    // Covers creating the gauge as well as linking it. setMonitorChannel opens a scope of its own
    // inside this one.
    const SetupUndoScope scope(page, quor::translate("Add monitor channel"));
    RCPtr<SetupItem> gauge = page.appendItem(TID_GAUGE);
    gauge->insertValueT<uint16_t>(VID_GAUGE, GAUGE_HIDDEN);
    gauge->insertValueT<uint8_t>(VID_REL_RATE, 1);
    if (isAutomatic) gauge->insertValueT<uint8_t>(VID_AUTO, 1);
    setMonitorChannel(*gauge, channel);
    return gauge;
}

} // namespace

RCPtr<SetupItem> findMonitorGauge(const SetupItem& channel) {
    const RCPtr<SetupItem> page = getPageItem(channel.getSetup(), PAGE_ALL_SCREENS);
    if (!page) return nullptr;
    // A gauge that refers to this very channel takes precedence over one that merely matches it.
    // The search that follows may create an empty gauge group on the page, because getGroup adds a
    // missing one.
    if (RCPtr<SetupItem> gauge = findReferringGauge(page, channel)) return gauge;
    // Channels with the same name share one gauge.
    for (const RCPtr<SetupItem>& gauge : page->getGroup(TID_GAUGE)->items())
        if (refersTo(*gauge, channel)) return gauge;
    return nullptr;
}

RCPtr<SetupItem> addMonitorChannel(const RCPtr<SetupItem>& channel, bool isAutomatic) {
    const RCPtr<SetupItem> page = getPageItem(channel->getSetup(), PAGE_ALL_SCREENS);
    // Null also means that the channel has no name or is already monitored, so it isn't
    // necessarily a failure. findMonitorGauge returns the existing gauge.
    if (!page || !channel->hasValue(VID_NAME) || findMonitorGauge(*channel)) return nullptr;
    return appendMonitorGauge(*page, channel, isAutomatic);
}

void monitorNewChannel(const RCPtr<SetupItem>& channel) {
    const RCPtr<SetupItem> page = getPageItem(channel->getSetup(), PAGE_ALL_SCREENS);
    // Checks direct references only. A new channel that shares its name with a monitored one
    // therefore gets its own gauge here, whereas addMonitorChannel would add none.
    if (page && !findReferringGauge(page, *channel)) appendMonitorGauge(*page, channel, false);
}

void setMonitorChannel(SetupItem& gauge, const RCPtr<SetupItem>& channel) {
    if (!gauge.isValid()) return;
    const SetupUndoScope scope(gauge, quor::translate("Set monitor channel"));
    // With a null channel, the gauge keeps its last name and only the reference is removed.
    if (channel) gauge.setString(VID_NAME, channel->getString(VID_NAME));
    gauge.setReference(RID_CHANNEL, channel);
}

bool removeDanglingGauges(const std::vector<RCPtr<SetupItem>>& gauges, uint16_t gaugeType,
                          uint16_t reference) {
    bool hasRemoved = false;
    // Runs over the caller's own vector, so this must not be a list that changes when a gauge is
    // removed.
    for (const RCPtr<SetupItem>& gauge : gauges) {
        if (gauge->getValueOr<uint16_t>(VID_GAUGE, 0) != gaugeType || !isReferenceBroken(*gauge, reference))
            continue;
        gauge->remove();
        hasRemoved = true;
    }
    return hasRemoved;
}

// ---- Sensor supply

RCPtr<SetupItem> findSensorSupplyItem(const Setup& setup) {
    const RCPtr<SetupItem> page = getPageItem(setup, PAGE_ALL_SCREENS);
    // The gauge type identifies the supply item; its name plays no part.
    return page ? page->findLocal<uint16_t>(TID_GAUGE, VID_GAUGE, GAUGE_SENSOR_SUPPLY) : nullptr;
}

RCPtr<SetupItem> ensureSensorSupplyItem(Setup& setup) {
    const DisplayTypeInfo& display = setup.getDisplayType();
    // Checked before the search, so an unsupported display throws even if the setup already
    // contains a supply item.
    if (!display.sensorSupplyControl.canBeAvailable())
        throw quor::Exception(quor::translate("Display '%0' does not support sensor supply control. Open or "
                                              "create a JW6 setup to configure the sensor supply.")
                                  .arg(display.name));
    const RCPtr<SetupItem> page = getPageItem(setup, PAGE_ALL_SCREENS);
    RCPtr<SetupItem> supply = findSensorSupplyItem(setup);
    // Repeated calls return the same item. The result is null if there is neither a supply item
    // nor a page to hold one.
    if (supply || !page) return supply;
    supply = page->appendItem(TID_GAUGE);
    // findSensorSupplyItem recognises the item by this value; without it, each call would append
    // another gauge.
    supply->insertValueT<uint16_t>(VID_GAUGE, GAUGE_SENSOR_SUPPLY);
    supply->setUtf8(VID_NAME, "JW6X_SETUP_GAUGE");
    supply->insertValueT<uint8_t>(VID_JW6_SS1_ENABLE, 0);
    return supply;
}
