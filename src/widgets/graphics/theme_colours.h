#pragma once

namespace qwx {

/// Sets the program's colours and gradients for the present theme. Call it before the first window is
/// created, and again after each change of the theme.
void registerThemeColours();

} // namespace qwx
