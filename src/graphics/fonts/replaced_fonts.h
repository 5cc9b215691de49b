#pragma once

#include <vector>

#include "framework/base/string.h"
#include "store/velmora5.h"

// Bitmap fonts that aren't installed on this PC. Their texts are drawn, and sent to displays, in the font
// that is most like theirs. That isn't told where it is made to stand for it, as Liberation Sans for Arial.

/// A font that isn't installed, and the gauges and entries of their lists that use it.
struct ReplacedFont {
    quor::String name;
    quor::String standIn;
    int textCount = 0;
    Velmora5::ItemHandle firstGauge = nullptr;

    quor::String warning() const;
};
/// Those on the pages that users see, by their names. The item holds the pages, in an open setup or a bare
/// store.
std::vector<ReplacedFont> findReplacedFonts(Velmora5::ItemHandle contents);
/// False only when it has none.
bool mayHaveReplacedFont(Velmora5::ItemHandle gauge);
