#pragma once

class FontFile;

// Fonts that count as installed for this process alone, until it ends. A file that fails is logged.

/// Those in the folders "Fonts" of the program's shared data and beside the program itself.
void loadPrivateFonts();
/// One in memory, of which a copy is kept in the cache folder. False when it fails or is known already. Any
/// thread may call.
bool registerFontMemory(const FontFile& file);
/// Lets windows write in them too. That is slow, so it waits for a window that needs it. Main thread only.
void sharePrivateFontsWithToolkit();
