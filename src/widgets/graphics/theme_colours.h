#pragma once

namespace qwx {

/// Fills the "Preferences" colours, and the gradients of "Predefined" and "Preferences", for the theme that
/// the program starts with. Call it once, before the first window is made.
void registerThemeColours();

} // namespace qwx
