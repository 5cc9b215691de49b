#pragma once

#include <vector>

#include "framework/base/string.h"
#include "store/velmora5.h"

// These functions find bitmap fonts that aren't installed on this PC. Their texts are drawn in the most
// similar font, also on displays. Fonts with a substitute of the same widths, such as Liberation Sans for
// Arial, aren't reported.

/// A font that isn't installed, and how many gauges and entries of their lists use it.
struct ReplacedFont {
    quor::String name;
    quor::String standIn;
    int textCount = 0;
    Velmora5::ItemHandle firstGauge = nullptr;

    quor::String warning() const;
};
/// Returns the replaced fonts on the pages that users see, sorted by name. `contents` is the item that holds
/// the setup's pages.
std::vector<ReplacedFont> findReplacedFonts(Velmora5::ItemHandle contents);
/// True if a gauge uses a replaced font.
bool mayHaveReplacedFont(Velmora5::ItemHandle gauge);
