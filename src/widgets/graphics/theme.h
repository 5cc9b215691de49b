#pragma once

#include "framework/base/signal.h"

namespace qwx {

/// Which look the user has chosen. Native follows the desktop.
enum class ThemeMode { Native = 0, Dark = 1, Light = 2 };

ThemeMode themeMode();
/// Takes effect for what is drawn from now on; the application calls it before the first window is made.
void setThemeMode(ThemeMode mode);
/// True while windows are drawn light on dark, whoever decided it.
bool isDarkTheme();

/// Emitted after the desktop's colours, or the choice of theme, have changed.
const quor::Signal<>& systemColoursChanged();
/// Emits `systemColoursChanged`, unless it is being emitted already.
void announceSystemColours();

} // namespace qwx
