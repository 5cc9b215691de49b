#pragma once

#include <vector>

#include "setup/store/setup_item_adaptor.h"

// These functions find the items that hold the fonts of a setup. `contents` is the item that holds the
// setup's pages.

/// Returns the pages that users see: without the one that all screens share, and without those with a number
/// above 16382.
std::vector<SetupItemAdaptor> drawnPages(const SetupItemAdaptor& contents);
/// Returns all pages, except the one that all screens share and that of the embedded fonts.
std::vector<SetupItemAdaptor> exportedPages(const SetupItemAdaptor& contents);

/// Returns the gauge, and then the entries of its lists. The entries of text messages and file explorers have
/// their own fonts.
std::vector<SetupItemAdaptor> fontHoldersOfGauge(const SetupItemAdaptor& gauge);
/// Returns the `fontHoldersOfGauge` of all gauges on a page, but not the page itself. Some of these items
/// have no font.
std::vector<SetupItemAdaptor> fontHoldersOfPage(const SetupItemAdaptor& page);
