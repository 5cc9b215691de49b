#pragma once

#include <set>
#include <vector>

#include "setup/store/setup_item_adaptor.h"

class Setup;

// The font files that are embedded in a setup. Each is stored as a hidden gauge on PAGE_FONTS, with an entry
// for each of its faces. The fonts of loaded setups stay installed until the program ends.

/// Makes each loaded setup install its fonts. Called at program start.
void plugInFonts();

/// Returns the items of the font files.
std::vector<SetupItemAdaptor> embeddedFontItems(const Setup& setup);

/// Returns the items of the font files that `holders`, such as gauges, need for their vector fonts.
std::vector<SetupItemAdaptor> embeddedFontsOf(const Setup& setup,
                                              const std::vector<SetupItemAdaptor>& holders);
/// Returns the names of the vector fonts that `holders` use, but that aren't embedded.
std::set<quor::String> missingFontsOf(const Setup& setup, const std::vector<SetupItemAdaptor>& holders);

/// Embeds a font file in one undo step, unless it is embedded already, and returns its item. Throws a
/// quor::Exception if the file can't be read or is no font.
SetupItemAdaptor embedFont(Setup& setup, const quor::String& path);
/// Does the same as `embedFont` with the bytes of a file.
SetupItemAdaptor embedFontBytes(Setup& setup, std::string bytes, const quor::String& fileName);
/// Does the same as `embedFont` with a font of another setup. The copy may get another VID_FONT.
SetupItemAdaptor embedCopyOf(Setup& setup, const SetupItemAdaptor& font);
/// Removes the font with this VID_FONT, in one undo step. Gauges that use the font keep its name.
void eraseFont(Setup& setup, const quor::String& name);

/// Replaces an item's vector font by the bitmap font of the same face, for a display without vector fonts.
/// `face` is an entry of the embedded font. If `face` is empty, the font keeps its name.
void replaceVectorFont(ValueInterface& item, const SetupItemAdaptor& face);
