#pragma once

#include <set>
#include <vector>

#include "framework/base/rc_object.h"
#include "graphics/fonts/gauge_font.h"

class Setup;
class SetupItem;

// These functions find and change the fonts of a setup's pages and gauges. A gauge also uses the fonts of its
// lists' entries. Two fonts are the same if they are equivalent by `GaugeFont::isEquivalent`. Invalid fonts
// are ignored.

/// Returns the fonts on the pages that users see.
std::set<GaugeFont> fontsInUse(const Setup& setup);

struct FontUse {
    quor::RCPtr<SetupItem> item;
    /// "Gauge: Oil" or "Screen: Race"
    quor::String text;
};
/// Returns the gauges that use a font, and then the pages that have it as their own font.
std::vector<FontUse> findFontUses(const Setup& setup, const GaugeFont& font);

/// Replaces a font everywhere, in one undo step. If the new font has other offsets, the gauges are moved so
/// that their texts stay in place. Does nothing if the new font isn't valid.
void updateFontDefinitions(Setup& setup, const GaugeFont& oldFont, const GaugeFont& newFont);
/// Deletes all gauges that use a font, in one undo step. Pages that use it stay.
void deleteGaugesWithFont(Setup& setup, const GaugeFont& font);
