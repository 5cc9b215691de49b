#pragma once

namespace qwx {

/// Sets the "Preferences" colours, and the gradients of "Predefined" and "Preferences", for the present
/// theme. Call it before the first window is created, and again after each change of the theme.
void registerThemeColours();

} // namespace qwx
