#pragma once

#include <cstdint>
#include <map>
#include <set>

class Setup;
class SetupItem;

// LED groups, menus, and events that open a page refer to pages by their numbers.

/// The numbers of screens. PAGE_ALL_SCREENS stands for all.
using ScreenIds = std::set<uint16_t>;

/// Returns the screens on which an LED group is active.
ScreenIds screensOfGroup(const SetupItem& group);
void setScreensOfGroup(SetupItem& group, const ScreenIds& screens);

/// Updates all references to pages after the pages got new numbers, in the caller's undo step. The map holds
/// the new number for each old number.
void followPages(Setup& setup, const std::map<uint16_t, uint16_t>& newNumbers);
