#pragma once

class FontFile;

// These functions install fonts for this process only, until it ends. They log files that fail.

/// Installs the fonts in the folders "Fonts" of the program's shared data and beside the program itself.
void loadPrivateFonts();
/// Installs a font from memory, and keeps a copy of it in the cache folder. Returns false if it fails, or if
/// the font is installed already. Any thread may call it.
bool registerFontMemory(const FontFile& file);
/// Makes the fonts available to windows too. This is slow: call it only when a window needs the fonts, on the
/// main thread.
void sharePrivateFontsWithToolkit();
