#pragma once

#include <cstdint>
#include <map>
#include <set>

class Setup;
class SetupItem;

// Pages are referred to by their numbers: by LED groups, by events that open a page, and by menus.

/// The ids of screens. PAGE_ALL_SCREENS stands for all.
using ScreenIds = std::set<uint16_t>;

/// Those on which an LED group applies. None for a text that can't be read.
ScreenIds screensOfGroup(const SetupItem& group);
void setScreensOfGroup(SetupItem& group, const ScreenIds& screens);

/// Lets all that refers to pages follow them to their new numbers, in the caller's step. The map has those by
/// the old ones.
void followPages(Setup& setup, const std::map<uint16_t, uint16_t>& newNumbers);
