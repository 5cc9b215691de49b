/*
 * Cycles through a list of items, each with a key and its own set of icons. `show` copies the
 * icons of the current item into the base button, which paints them. A click goes through `next`,
 * which advances and emits `keyChanged`, and then acts as an ordinary button click. `selectByKey`
 * changes the item without emitting.
 */
#include "widgets/buttons/bitmap_toggle_button.h"

#include <algorithm>

#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/icon_sources.h"

namespace qwx {

namespace {

Icon onBackground(const Icon& icon, const SmartColour& fill, const SmartColour& border) {
    if (icon.isEmpty()) return {};
    return Icon(std::make_shared<IconSourceBackground>(icon.source(), fill, border, 1));
}

} // namespace

BitmapToggleButton::BitmapToggleButton(wxWindow* parent) : BitmapButton(parent, {}) {}

void BitmapToggleButton::addItem(int key, const Icon& icon, const Icon& hoverIcon, const Icon& pressedIcon) {
    const Icon hover =
        hoverIcon.isEmpty() ? onBackground(icon, SmartColour("#E2E5EE"), SmartColour("#335EA8")) : hoverIcon;
    items.push_back({key, icon, hover, pressedIcon});
    // The first item is shown at once, so `current` is a valid index as soon as there are items.
    if (items.size() == 1) show(0);
}

void BitmapToggleButton::setToggleIcons(const quor::String& iconName) {
    const Icon off = FindThemedPng(iconName);
    const SmartColour hoverColour("Preferences/ToggleHover");
    const SmartColour pressedColour("Preferences/TogglePressed");
    const Icon hover = onBackground(off, hoverColour, hoverColour);
    addItem(0, off, hover);
    // Both items share the hover icon made from the off icon, so the hovered button looks the same
    // whether it is on or off.
    addItem(1, onBackground(off, pressedColour, pressedColour), hover);
}

void BitmapToggleButton::selectByKey(int key) {
    // If two items have the same key, the one added first is shown.
    const auto found = std::ranges::find(items, key, &Item::key);
    if (found != items.end()) show(found - items.begin());
}

int BitmapToggleButton::currentKey() const {
    return items.empty() ? -1 : items[current].key;
}

void BitmapToggleButton::next() {
    if (items.empty()) return;
    // Wraps around: with two items, index 1 gives (1 + 1) % 2 = 0.
    show((current + 1) % items.size());
    keyChanged.emit(currentKey());
}

void BitmapToggleButton::activate() {
    // A slot of `keyChanged` may destroy the button, and then the base class must not be called.
    const quor::Guard self(this);
    next();
    if (self.isAlive()) BitmapButton::activate();
}

void BitmapToggleButton::show(std::size_t index) {
    current = index;
    const Item& item = items[index];
    setIcon(item.icon);
    setHoverIcon(item.hoverIcon);
    setPressedIcon(item.pressedIcon);
}

} // namespace qwx
