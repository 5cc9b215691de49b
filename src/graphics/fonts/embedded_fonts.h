#pragma once

#include <set>
#include <vector>

#include "setup/store/setup_item_adaptor.h"

class Setup;

// The font files that a setup brings along. Each is a hidden gauge on PAGE_FONTS, with an entry for each of
// its faces. While the program runs, their faces also count as installed.

/// Lets loading a setup register its fonts, and fill in what older programs left out. Called at program
/// start.
void plugInFonts();

/// The items of the files, in the store's order.
std::vector<SetupItemAdaptor> embeddedFontItems(const Setup& setup);

/// The items of the files that the fonts of these items need.
std::vector<SetupItemAdaptor> embeddedFontsOf(const Setup& setup,
                                              const std::vector<SetupItemAdaptor>& holders);
/// The fonts among those of these items whose files are missing.
std::set<quor::String> missingFontsOf(const Setup& setup, const std::vector<SetupItemAdaptor>& holders);

/// Embeds a file in one undo step, and answers its item; or the item that the same bytes have already. Throws
/// a quor::Exception, and changes nothing, for a file that can't be read or is no font.
SetupItemAdaptor embedFont(Setup& setup, const quor::String& path);
/// The same for the bytes of a file of this name.
SetupItemAdaptor embedFontBytes(Setup& setup, std::string bytes, const quor::String& fileName);
/// The same for the item of another setup's font. Where another file has its VID_FONT, it gets a new one.
SetupItemAdaptor embedCopyOf(Setup& setup, const SetupItemAdaptor& font);
/// Removes the file whose item has this VID_FONT, in one undo step. Gauges that use it keep its name.
void eraseFont(Setup& setup, const quor::String& name);

/// For a display without vector fonts: gives an item that has one the bitmap font of the same face, which is
/// an item below the file's. Without a face, only the kind changes.
void replaceVectorFont(ValueInterface& item, const SetupItemAdaptor& face);
