#pragma once

#include "setup/model/setup_item.h"
#include "setup/store/setup_item_adaptor.h"

/// What a display does in the menus of a page. Numbers of `EventEffectCode`.
namespace MenuEffect {
inline constexpr uint8_t Up = 22;
inline constexpr uint8_t Down = 23;
inline constexpr uint8_t Select = 24;
} // namespace MenuEffect

// The buttons of a menu are events of its page, which all menus there share. They travel with a copied one.

/// Whether there is a menu among the gauges that stand right below an item, such as a page.
bool hasMenu(const SetupItemAdaptor& parent);
/// Adds them to an item of a store.
void storeMenuTriggers(const SetupItem& page, SetupItemAdaptor copies);
/// Gives a page those for what nothing does there or on all screens yet, by a press that moves no menu there.
/// What its display or its setup lacks stays away. It belongs to the caller's undo step, and throws a
/// quor::Exception when the keys don't suffice for channels.
void restoreMenuTriggers(SetupItem& page, const SetupItemAdaptor& copies);
/// Call it when the last menu of a page goes.
void removeMenuTriggers(const SetupItem& page);
