#pragma once

/// True if the user wants the dark theme, which is the default. The setting has its own file, "theme.xml",
/// because the colours are chosen before the other settings are loaded.
bool readDarkThemeSetting();
/// Changes the theme from the next start on. Throws if the file can't be written.
void writeDarkThemeSetting(bool dark);
