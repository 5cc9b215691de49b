#pragma once

#include <set>
#include <vector>

#include "framework/base/rc_object.h"
#include "graphics/fonts/gauge_font.h"

class Setup;
class SetupItem;

// These functions find and change the fonts of a setup's pages and gauges. They compare fonts by
// `GaugeFont::isEquivalent`.

/// Returns the fonts on the pages that users see.
std::set<GaugeFont> fontsInUse(const Setup& setup);

struct FontUse {
    quor::RCPtr<SetupItem> item;
    /// "Gauge: Oil" or "Screen: Race"
    quor::String text;
};
/// Returns the gauges and then the pages that use a font.
std::vector<FontUse> findFontUses(const Setup& setup, const GaugeFont& font);

/// Replaces a font everywhere, in one undo step. Gauges are moved so that their texts stay in place.
void updateFontDefinitions(Setup& setup, const GaugeFont& oldFont, const GaugeFont& newFont);
/// Deletes all gauges that use a font, in one undo step.
void deleteGaugesWithFont(Setup& setup, const GaugeFont& font);
