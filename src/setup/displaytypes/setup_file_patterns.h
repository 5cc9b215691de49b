#pragma once

#include "framework/base/paths.h"

// How the files of all types of display are called. Lists have semicolons between their patterns.

inline constexpr const char* unlockedSetupPatterns =
    "*.qvn;*.jw32;*.jw34;*.jw35;*.jw24;*.jw25;*.mvk4;*.jwe;*.wzn8;*.klxjw7;"
    "*.hvx;*.hvx1;*.hvx2;*.hkvx1";
inline constexpr const char* lockedSetupPattern = "*.qvnp";
inline constexpr const char* screenPackagePattern = "*.qvnscreen";

inline bool isScreenPackageFile(const quor::String& path) {
    return quor::hasExtension(path, "qvnscreen");
}
