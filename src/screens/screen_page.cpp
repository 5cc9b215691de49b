/*
 * Keeps a page object in step with its setup item. Events of the item and of the gauges mostly set
 * flags; when the update ends, `onEndUpdate` refreshes the properties and reports the page once,
 * however many changes there were. Getters mostly read the item directly, while colours and font
 * are cached in `settings` and must be loaded again after a change. Antialiasing that a page
 * doesn't set comes from PAGE_ALL_SCREENS.
 */
#include "screens/screen_page.h"

#include <algorithm>
#include <cmath>

#include <wx/image.h>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "gauges/gauge_model.h"
#include "gauges/types/gauge_types.h"
#include "graphics/bitmaps/image_files.h"
#include "screens/page_properties.h"
#include "screens/screen.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/setup_item_adaptor.h"
#include "widgets/properties/properties.h"

using quor::String;
using quor::translate;

namespace {

// Both `loadSettings` and `setColour` go through this table, so a colour that is added here is
// read and written.
constexpr std::pair<ScreenPage::ColourRole, uint16_t> pageColourVids[] = {
    {&GaugeDefaults::screen, VID_SCREEN_RGB}, {&GaugeDefaults::background, VID_BK_RGB},
    {&GaugeDefaults::line, VID_LINE_RGB},     {&GaugeDefaults::fill, VID_FILL_RGB},
    {&GaugeDefaults::text, VID_TEXT_RGB},     {&GaugeDefaults::warning, VID_WARNING_RGB},
};

/// Returns the text that a new page shows: its number and a dot.
std::string numberLabel(uint16_t page) {
    // `isDefaultPage` compares with this text and `relabelDefaultPage` writes it. With another
    // format, default pages in existing setups would count as edited.
    return std::to_string(page) + ".";
}

/// True for displays with a few pages, each of which has a fixed purpose.
bool hasFixedPages(const Setup& setup) {
    return setup.getDisplayType().id == DISPLAY_KLX_JW7;
}

} // namespace

ScreenPage::ScreenPage(Screen& screen, uint16_t id, quor::RCPtr<SetupItem> item)
    : owner(screen), id(id), pageItem(std::move(item)) {
    // The settings come first, because gauges without colours or font of their own use them when
    // they are loaded.
    loadSettings();
    gauges = std::make_unique<GaugeModel>(*this);
    gauges->reload();
    // Remembers the starting state, so that the first `onEndUpdate` doesn't take it for a change.
    toldAntiAliasing = {effectiveShapeAntiAlias(), effectiveFontAntiAlias()};
    pageItem->addListener(this);
    getSetup().addUpdateListener(this); // registered after the model, as the page reports the model's changes
}

// The item and the setup can outlive the page, and would otherwise call a destroyed listener.
ScreenPage::~ScreenPage() {
    pageItem->removeListener(this);
    getSetup().removeUpdateListener(this);
}

Setup& ScreenPage::getSetup() const {
    return owner.getSetup();
}

wxSize ScreenPage::screenSize() const {
    const DisplayTypeInfo& display = getSetup().getDisplayType();
    return {int(display.width), int(display.height)};
}

// ---- Changes

void ScreenPage::notifyChanged() {
    // Counted before the signal, so that receivers who compare `changeCount` see that their
    // picture is out of date.
    ++changes;
    owner.pageChanged.emit(id);
}

void ScreenPage::setNumber(uint16_t newId) {
    if (newId == id) return;
    // Must be read before `id` changes, as the answer depends on the number.
    const bool supportedEnable = supportsEnable();
    id = newId;
    ++changes;
    hasStaleProperties = true;
    // The properties are defined anew if the new number has a type name or differs in its support
    // for enabling, as from 2 to 3 on a display with fixed pages. Otherwise the flag set above
    // leads to a refresh when an update ends.
    if (!propertySet || (supportedEnable == supportsEnable() && typeName().empty())) return;
    propertySet->clear();
    definePageProperties(*propertySet, *this);
}

void ScreenPage::loadSettings() {
    const GaugeDefaults usual;
    // A colour that the item doesn't store gets the usual one.
    for (const auto& [role, vid] : pageColourVids) settings.*role = pageItem->getColour(vid, usual.*role);
    settings.font = fontOfPage(*pageItem);
    if (settings.font.isValid()) return;
    // Texts that are added to a page without a font must be readable too.
    settings.font.setBitmapFace("Arial");
    settings.font.size = 18;
}

const GaugeType& ScreenPage::gaugeType(uint16_t code) const {
    // Without the leading colons, this would call the member function itself, without end.
    return ::gaugeType(code);
}

void ScreenPage::onGaugeChanged(Gauge& gauge) {
    // The gauge is reported at once, but the page waits for `onEndUpdate`, so that many changed
    // gauges cause one `pageChanged`.
    isChanged = true;
    owner.gaugeChanged.emit(&gauge);
}

void ScreenPage::onNodeEvent(const SetupNodeEvent& event) {
    const GaugeUpdateScope update(getSetup()); // so that `onEndUpdate` is called
    isChanged = true;
    // Events about other nodes, or without a changed value, mark the page as changed but leave its
    // own colours and font alone.
    if (&event.getNode() != pageItem.get() || !event.has(SetupNodeEvent::ValueChanged)) return;
    const GaugeDefaults before = settings;
    loadSettings();
    hasStaleProperties = true;
    if (settings != before) // gauges without colours and font of their own use these
        for (const auto& gauge : gauges->allGauges()) gauge->reloadFromItem();
}

void ScreenPage::onEndUpdate(bool hadEvents) {
    // The flags stay set here, so the changes are reported by a later call.
    if (getSetup().isInserting() || !pageItem->isValid()) return;
    if (hadEvents) {
        // These settings may be stored in other items, whose changes aren't reported to the page.
        const std::pair antiAliasing(effectiveShapeAntiAlias(), effectiveFontAntiAlias());
        // Stores the new pair and compares the old one with it: from (false, true) to (true,
        // true), the page counts as changed although its own item may be untouched.
        if (std::exchange(toldAntiAliasing, antiAliasing) != antiAliasing) isChanged = true;
        // The splash duration is stored in the event manager's item, to which the page doesn't
        // listen.
        if (isSplashPage()) hasStaleProperties = true;
    }
    // The refresh runs code outside this class that may remove the page. Its members must not be
    // touched afterwards unless it is still alive.
    const quor::Guard self(this);
    // Flags are cleared before the calls, so a change that is made during a call stays marked for
    // the next time.
    if (std::exchange(hasStaleProperties, false) && propertySet) propertySet->refresh();
    if (self.isAlive() && std::exchange(isChanged, false)) notifyChanged();
}

// ---- Names

String ScreenPage::typeName() const {
    return pageTypeName(getSetup(), id);
}

String ScreenPage::idText() const {
    const String type = typeName();
    // A number above the display's screens isn't shown: such a page gives its type's name, even if
    // that is empty.
    return type.empty() && id <= getSetup().getDisplayType().nScreens ? quor::formatInteger(id) : type;
}

String ScreenPage::displayName() const {
    return pageItem->isValid() ? pageDisplayName(*pageItem) : String();
}

String ScreenPage::name() const {
    return pageItem->getString(VID_NAME);
}

void ScreenPage::setName(const String& text) {
    pageItem->changeString(VID_NAME, text);
}

String ScreenPage::comment() const {
    return pageItem->getString(VID_COMMENT);
}

String ScreenPage::tags() const {
    return pageItem->getString(VID_TAGS);
}

// ---- Kinds

bool ScreenPage::isSpecialPage() const {
    return pageItem->isPredefined() || id == PAGE_ALL_SCREENS || id > getSetup().getDisplayType().nScreens;
}

bool ScreenPage::isAlarmPage() const {
    return id == PAGE_ALARM_SCREEN && hasFixedPages(getSetup());
}

bool ScreenPage::isOnChangePage() const {
    return id == PAGE_ON_CHANGE_SCREEN && hasFixedPages(getSetup());
}

bool ScreenPage::isSplashPage() const {
    return id == PAGE_SPLASH_SCREEN;
}

bool ScreenPage::isDefaultPage() const {
    // On page 3, a single text "3." makes a default page, but "4." doesn't. After a page gets
    // another number, its label has to follow, or the page no longer counts as default.
    if (pageItem->itemCount(TID_GAUGE) != 1) return false;
    const quor::RCPtr<SetupItem> gauge = pageItem->itemAt(TID_GAUGE, 0);
    return gauge->getValueOr<uint16_t>(VID_GAUGE, 0) == GAUGE_TEXT &&
           gauge->getUtf8String(VID_VARSTR) == numberLabel(id);
}

bool ScreenPage::isEmpty() const {
    return gauges->isEmpty();
}

bool ScreenPage::isBlank() const {
    return (isEmpty() || isDefaultPage()) && settings.screen == GaugeDefaults().screen;
}

bool ScreenPage::isUnused() const {
    // A default page counts as unused even if it has a name, another colour or keypad events. The
    // further conditions concern the other pages.
    return isDefaultPage() || (isBlank() && !isSpecialPage() && name().empty() && !hasKeypadEvents());
}

bool ScreenPage::hasKeypadEvents() const {
    return pageItem->itemCount(TID_KEYPAD_EVENT) > 0;
}

bool ScreenPage::isUsed() const {
    return pageItem->getBool(VID_ITEM_IN_USE, true);
}

bool ScreenPage::isFavourite() const {
    return pageItem->getBool(VID_FAVOURITE, false);
}

void ScreenPage::setFavourite(bool isMarked) {
    pageItem->changeValueT<uint8_t>(VID_FAVOURITE, isMarked);
}

wxImage ScreenPage::storedImage() const {
    const auto bytes = pageItem->getBytes(VID_DATA);
    return decodeImage({bytes.data(), bytes.size()});
}

bool ScreenPage::supportsEnable() const {
    // With fixed pages, just 3 and 4 can be enabled or disabled; on other displays, every page
    // except PAGE_ALL_SCREENS.
    return hasFixedPages(getSetup()) ? id == 3 || id == 4 : id != PAGE_ALL_SCREENS;
}

bool ScreenPage::isEnabled() const {
    // A page that stores no value is enabled.
    return pageItem->getBool(VID_ENABLED, true);
}

void ScreenPage::setEnabled(bool enable) {
    if (!supportsEnable())
        throw quor::Exception(translate("Screen %0 does not support 'enable' property.").arg(id));
    pageItem->changeValueT<uint8_t>(VID_ENABLED, enable);
}

void ScreenPage::toggleEnabled() {
    if (!supportsEnable()) return;
    // The state is read before the change, so the step is named after what it is about to do.
    const String stepName = isEnabled() ? translate("Disable %0") : translate("Enable %0");
    const SetupUndoScope step(getSetup(), stepName.arg(displayName()));
    setEnabled(!isEnabled());
}

// ---- Looks

void ScreenPage::setColour(ColourRole role, quor::ColourRgba colour) {
    // Finds the VID by comparing member pointers. A role that isn't in the table writes nothing.
    for (const auto& [each, vid] : pageColourVids)
        if (each == role) pageItem->setColour(vid, colour);
    loadSettings();
}

void ScreenPage::setDefaultFont(const GaugeFont& font) {
    writeFontOfPage(*pageItem, font);
    loadSettings();
}

// The page's own value wins, then that of PAGE_ALL_SCREENS, then the fallback. If a page stores
// nothing and the common page stores true, the result is true even if the fallback is false.
bool ScreenPage::inheritedSwitch(uint16_t vid, bool fallback) const {
    const ScreenPage* const common = owner.page(PAGE_ALL_SCREENS);
    return pageItem->getBool(vid, common ? common->item()->getBool(vid, fallback) : fallback);
}

bool ScreenPage::effectiveShapeAntiAlias() const {
    return inheritedSwitch(VID_ENABLE_AA_SHAPE, false);
}

bool ScreenPage::effectiveFontAntiAlias() const {
    return inheritedSwitch(VID_ENABLE_AA_FONT, true);
}

double ScreenPage::splashDuration() const {
    const quor::RCPtr<SetupItem> events = getSetup().getEventManagerItem();
    return events ? events->getValueOr<uint16_t>(VID_MILLISECS, 0) / 1000.0 : 0;
}

void ScreenPage::setSplashDuration(double seconds) {
    const quor::RCPtr<SetupItem> events = getSetup().getEventManagerItem();
    // `std::clamp` would let NaN through, and its conversion to an integer is undefined. Other
    // values are limited: -1 second becomes 0 ms, and 70 seconds become 65535 ms.
    if (!events || std::isnan(seconds)) return;
    // Without the added 1e-6, 1.001 seconds would become 1000 ms.
    events->changeValueT<uint16_t>(VID_MILLISECS, uint16_t(std::clamp(seconds * 1000 + 1e-6, 0.0, 65535.0)));
}

void ScreenPage::clear() {
    runAsStep(getSetup(), clearTitle(), [this] { gauges->clear(); });
}

String ScreenPage::clearTitle() const {
    return translate("Clear Screen %0").arg(idText());
}

Properties& ScreenPage::properties() {
    if (!propertySet) {
        // `Properties` gets a plain pointer to the target. The target is declared before
        // `propertySet` in the class, so it is destroyed after it.
        undoTarget = std::make_unique<SetupUndoTarget>(getSetup());
        propertySet = std::make_unique<Properties>(undoTarget.get());
        definePageProperties(*propertySet, *this);
    }
    return *propertySet;
}

void relabelDefaultPage(const SetupItemAdaptor& page, uint16_t number) {
    // Expects a default page, as the first gauge is relabelled without a check of its type or
    // text.
    SetupItemAdaptor label = page.getItem(TID_GAUGE, 0);
    for (const uint16_t vid : {VID_NAME, VID_VARSTR}) label.setUtf8(vid, numberLabel(number));
}
