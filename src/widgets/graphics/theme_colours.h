#pragma once

namespace qwx {

/// Fills the "Preferences" colours, and the gradients of "Predefined" and "Preferences", for the theme that
/// is in use. Call it before the first window is made, and again when the theme has changed.
void registerThemeColours();

} // namespace qwx
