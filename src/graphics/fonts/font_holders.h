#pragma once

#include <vector>

#include "setup/store/setup_item_adaptor.h"

// Where a setup keeps fonts. `contents` is the item that holds its pages, in an open setup or a bare store.

/// The pages that users see: not the one that all screens share, and none with a number above 16382.
std::vector<SetupItemAdaptor> drawnPages(const SetupItemAdaptor& contents);
/// All but the one that all screens share and that of the embedded fonts.
std::vector<SetupItemAdaptor> exportedPages(const SetupItemAdaptor& contents);

/// The gauge, then the entries of its lists: messages and file gauges keep fonts there.
std::vector<SetupItemAdaptor> fontHoldersOfGauge(const SetupItemAdaptor& gauge);
/// Those of all gauges, without the page itself. Not each of them has a font.
std::vector<SetupItemAdaptor> fontHoldersOfPage(const SetupItemAdaptor& page);
