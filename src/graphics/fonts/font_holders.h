#pragma once

#include <vector>

#include "setup/store/setup_item_adaptor.h"

// These functions find the items that hold the fonts of a setup. `contents` is the item that holds the
// setup's pages.

/// Returns the pages that users see, without PAGE_ALL_SCREENS.
std::vector<SetupItemAdaptor> drawnPages(const SetupItemAdaptor& contents);
/// Returns all pages except PAGE_ALL_SCREENS and PAGE_FONTS.
std::vector<SetupItemAdaptor> exportedPages(const SetupItemAdaptor& contents);

/// Returns the gauge, and then the entries of its lists, which may have their own fonts.
std::vector<SetupItemAdaptor> fontHoldersOfGauge(const SetupItemAdaptor& gauge);
/// Returns the `fontHoldersOfGauge` of all gauges on a page, but not the page itself.
std::vector<SetupItemAdaptor> fontHoldersOfPage(const SetupItemAdaptor& page);
