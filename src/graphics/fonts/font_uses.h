#pragma once

#include <set>
#include <vector>

#include "framework/base/rc_object.h"
#include "graphics/fonts/gauge_font.h"

class Setup;
class SetupItem;

// The fonts of a setup's pages and gauges. A gauge also uses the fonts of the entries of its lists. Fonts are
// told apart as `GaugeFont::isEquivalent` does, and nothing uses one that isn't valid.

/// Those on the pages that users see.
std::set<GaugeFont> fontsInUse(const Setup& setup);

struct FontUse {
    quor::RCPtr<SetupItem> item;
    /// "Gauge: Oil" or "Screen: Race"
    quor::String text;
};
/// The gauges that use a font, then the pages whose own font it is.
std::vector<FontUse> findFontUses(const Setup& setup, const GaugeFont& font);

/// Replaces a font everywhere, in one undo step. Gauges move against a change of its offsets, so that their
/// texts stay where they are. Nothing happens when the new font isn't valid.
void updateFontDefinitions(Setup& setup, const GaugeFont& oldFont, const GaugeFont& newFont);
/// In one undo step. Pages stay.
void deleteGaugesWithFont(Setup& setup, const GaugeFont& font);
