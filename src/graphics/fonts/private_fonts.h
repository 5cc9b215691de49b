#pragma once

class FontFile;

// These functions install fonts for this process only. They log files that fail.

/// Installs the fonts in the folders "Fonts" of the program's shared data and beside the program itself.
void loadPrivateFonts();
/// Installs a font from memory, on any thread. Returns false if that fails, or if the font is installed
/// already.
bool registerFontMemory(const FontFile& file);
/// Makes the fonts available to windows too. This is slow: call it only when a window needs the fonts, on the
/// main thread.
void sharePrivateFontsWithToolkit();
