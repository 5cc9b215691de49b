#pragma once

#include "framework/base/signal.h"

namespace qwx {

/// The theme that the user has chosen. `Native` follows the desktop.
enum class ThemeMode { Native = 0, Dark = 1, Light = 2 };

ThemeMode themeMode();
/// Sets the theme for what the program itself draws. `App::useTheme` also changes native controls.
void setThemeMode(ThemeMode mode);
/// True if windows are light on dark, by the user's choice or by the desktop's.
bool isDarkTheme();

/// Emitted after the desktop's colours, or the chosen theme, have changed.
const quor::Signal<>& systemColoursChanged();
/// Emits `systemColoursChanged`, unless it is just being emitted.
void announceSystemColours();

} // namespace qwx
