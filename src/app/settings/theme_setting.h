#pragma once

/// Whether the user wants windows light on dark, as they are without a choice. It stands in a file of its
/// own, "theme.xml", which is read before the first colour is.
bool readDarkThemeSetting();
/// Counts from the next start on. Throws when the file can't be written.
void writeDarkThemeSetting(bool dark);
