/*
 * Shows a list of menu entries and keeps it in step with the child items of the gauge's item.
 * Edits go from the MenuGaugeItemModel through its changed signal to storeItems(), which writes
 * the differences into the setup. In the other direction, load() calls reloadItems(), which
 * refills the model. storedEntries ties both sides together: it has one row per child, in the same
 * order, and shares the row objects with the model. isRefilling keeps a refill from being stored
 * as if it were an edit.
 */
#include "gauges/types/menu_gauge.h"

#include <algorithm>
#include <ranges>
#include <unordered_set>

#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "gauges/gauge_model.h"
#include "gauges/gauge_page.h"
#include "gauges/gauge_properties.h"
#include "gauges/gauge_renderer.h"
#include "gauges/types/menu_gauge_item_model.h"
#include "graphics/fonts/font_manager.h"
#include "graphics/fonts/gauge_font_property.h"
#include "setup/channels/setup_channel.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/pickers/channel_event_property.h"

using quor::translate;

namespace {

// An entry without a page number gets page 1.
MenuGaugeItem readMenuItem(const SetupItem& child) {
    return {child.getString(VID_VARSTR), child.getValueOr<uint16_t>(VID_IDNUM, 1)};
}

void writeMenuItem(SetupItem& child, const MenuGaugeItem& entry) {
    child.setString(VID_VARSTR, entry.text);
    child.insertValueT<uint16_t>(VID_IDNUM, entry.page);
}

} // namespace

MenuGauge::MenuGauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber)
    : Gauge(model, std::move(item), typeNumber), entries(std::make_unique<MenuGaugeItemModel>()) {
    entries->changed.connect(this, [this] { storeItems(); });
}

MenuGauge::~MenuGauge() {
    // The handler uses members such as storedEntries, which is destroyed before the model, so the
    // connection must end here.
    entries->changed.disconnect(this);
}

// ---- The entries

void MenuGauge::reloadItems() {
    // Filling the model may emit changed; the flag makes storeItems() ignore that.
    const quor::ValueScope refilling(isRefilling, true);
    // Deselects the rows, as they may hold other entries now.
    if (item()->itemCount(TID_GROUP) != storedEntries.size()) entries->clear();
    // The rows stay the same objects, since the editor of a cell refers to its row.
    storedEntries.resize(item()->itemCount(TID_GROUP));
    bool hasChanged = false;
    for (uint32_t index = 0; auto& row : storedEntries) {
        const MenuGaugeItem stored = readMenuItem(*subItem(index++));
        // Rows added by the resize are still null.
        if (!row) row = std::make_shared<MenuGaugeItem>();
        // Updates the row in place and compares its former content with the new one. The operator
        // |= doesn't short-circuit, so the rows after the first difference are updated too.
        hasChanged |= std::exchange(*row, stored) != stored;
    }
    // The second test compares pointers, not texts. It catches a model that was cleared above or
    // has a different set of rows.
    if (hasChanged || storedEntries != entries->rows()) entries->assign(storedEntries);
}

// Stores all differences, since one signal may stand for several changes.
void MenuGauge::storeItems() {
    if (isRefilling || !mayWrite()) return;
    const auto& rows = entries->rows();
    // The title depends on the number of rows alone, so replacing one entry by another counts as a
    // modification.
    const SetupUndoScope step(getSetup(), rows.size() > storedEntries.size() ? translate("Insert menu items")
                                          : rows.size() < storedEntries.size()
                                              ? translate("Erase menu items")
                                              : translate("Modify menu items"));
    // These sets compare the row objects, not their content, so two entries with the same text and
    // page remain distinct.
    const std::unordered_set kept(rows.begin(), rows.end());
    const std::unordered_set known(storedEntries.begin(), storedEntries.end());
    // Goes backwards so that a removal doesn't shift the indexes still to be visited.
    for (auto index = uint32_t(storedEntries.size()); index-- > 0;)
        if (!kept.contains(storedEntries[index])) item()->removeItemAt(TID_GROUP, index);
    // Goes forwards so that each insertion brings the later children to their index. If A, B, C
    // became A, X, C, the children are A, C after the removal, and inserting X at 1 puts C at 2. A
    // mere change of order moves no items; their values are rewritten.
    for (uint32_t index = 0; index < rows.size(); ++index) {
        const bool isNew = !known.contains(rows[index]);
        const quor::RCPtr<SetupItem> child = isNew ? item()->insertItem(TID_GROUP, index) : subItem(index);
        // Compares with the child, since storedEntries shares its rows with the model and already
        // shows a change made in a row.
        if (child && (isNew || readMenuItem(*child) != *rows[index])) writeMenuItem(*child, *rows[index]);
    }
    storedEntries = rows;
}

// ---- The item

void MenuGauge::takePageDefaults() {
    textColour.resetTo(pageDefaults().text);
    lineColour.resetTo(pageDefaults().line);
    font = pageDefaults().font;
}

void MenuGauge::add(const wxRect& rect) {
    writeIdentity();
    takePageDefaults();
    setGeometry(rect);
    writeValues(x, y, width, height, backgroundColour, lineColour, textColour, selectedColour, lineSpacing,
                justify);
    font.writeToItem(*item());
    ensureControlOutput();
}

void MenuGauge::load() {
    loadCommon();
    takePageDefaults();
    loadValues(backgroundColour, lineColour, textColour, selectedColour, lineSpacing, justify);
    // Without a valid font in the item, the page's font from takePageDefaults() stays.
    if (GaugeFont stored(*item()); stored.isValid()) font = std::move(stored);
    reloadItems();
}

bool MenuGauge::ensureControlOutput() {
    // An existing link is kept, whichever channel it refers to.
    if (!mayWrite() || item()->getReference(RID_CHANNEL)) return false;
    const quor::RCPtr<SetupItem> output = getSetup().getMenuChannelItem();
    if (!output) return false;
    const SetupUndoScope step(getSetup(), translate("Add menu control output"));
    item()->setReference(RID_CHANNEL, output);
    return true;
}

void MenuGauge::validate(SetupCheckModel& checks) {
    Gauge::validate(checks);
    // Checking the setup also repairs a missing link, and the message appears just when a link was
    // added.
    if (ensureControlOutput()) checks.addInfo(translate("Fixed Menu Gauge control input"), item());
}

int MenuGauge::mostShownEntries(int pitch) const {
    // Two pixels of the height are left out: a height of 45 and a pitch of 20 give 43 / 20 = 2
    // entries. One entry is shown even if the gauge is too low for it, and the inner limit
    // prevents a division by zero.
    return std::max(1, (height.value() - 2) / std::max(1, pitch));
}

void MenuGauge::draw(GaugeRenderer& renderer) {
    renderer.setPen(lineColour.value(), 2);
    renderer.setBrush(backgroundColour.value());
    renderer.drawRectangle(wxRect(size()));

    // The font must be set before textHeight() is called. Its colour marks the first entry as the
    // selected one; the loop below changes to the normal text colour after drawing it.
    renderer.setFont(font, selectedColour.value());
    const int pitch = renderer.textHeight() + lineSpacing.value();
    renderer.setPen(selectedColour.value(), 2);
    // Alpha 0 leaves the cursor an unfilled ring. It ends at x = 12, left of the texts at 16.
    renderer.setBrush({.alpha = 0});
    renderer.drawEllipse({4, pitch / 2 - 3, 8, 8});

    wxPoint corner(16, 1);
    for (const auto& entry : entries->rows() | std::views::take(mostShownEntries(pitch))) {
        renderer.drawText(entry->text, corner);
        corner.y += pitch;
        renderer.setFont(font, textColour.value());
    }
}

// ---- Properties

void MenuGauge::defineProperties(GaugeProperties& rows) {
    Gauge::defineProperties(rows);
    rows.add(
        "gauge/font", [this] { return font; },
        [this](const GaugeFont& chosen) { setFontKeepingPosition(font, chosen, *item()); },
        GaugeFontPropertyPolicy(getSetup()));
    rows.add("gauge/backgroundColour", backgroundColour);
    rows.add("gauge/lineColour", lineColour);
    rows.add("gauge/textColour", textColour);
    rows.add({"gauge/Menu/selectedColour", GaugeCategory::Appearance}, selectedColour);
    rows.add({"gauge/Menu/lineSpacing", GaugeCategory::Appearance}, lineSpacing);
    rows.add("gauge/textJustify", justify, quor::EnumPolicy<GaugeJustify>());
    if (getSetup().getMenuChannelItem()) defineEventProperties(rows);
    // The row hands out the model itself. Its setter is empty, as edits reach the setup through
    // the changed signal and storeItems().
    rows.add(
        {"gauge/Menu/items", GaugeCategory::Items}, [this] { return entries.get(); },
        [](MenuGaugeItemModel*) {}, MenuGaugeItemsPolicy());
}

void MenuGauge::defineEventProperties(GaugeProperties& rows) {
    using Output = ChannelEventPolicy::Value;
    // Looks up the menu channel at each call, since it may be gone by then; the result is then a
    // null channel.
    const auto output = [this] {
        const quor::RCPtr<SetupItem> channel = getSetup().getMenuChannelItem();
        return Output(channel ? channel->getChannel() : nullptr);
    };
    constexpr std::pair<const char*, uint8_t> events[] = {{"gauge/Menu/eventUp", MenuEffect::Up},
                                                          {"gauge/Menu/eventDown", MenuEffect::Down},
                                                          {"gauge/Menu/eventSelect", MenuEffect::Select}};
    // The three rows share the same output and differ in the effect number given to the policy,
    // along with the page's item. Their setters do nothing.
    for (const auto& [key, number] : events)
        rows.add(
            {key, GaugeCategory::Events}, output, [](const Output&) {},
            ChannelEventPolicy(number, model().page().item()));
}
