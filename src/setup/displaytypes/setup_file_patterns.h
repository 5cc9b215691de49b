#pragma once

#include "framework/base/paths.h"

// Name patterns for the setup files of all types of display. Patterns in a list are separated by semicolons.

inline constexpr const char* unlockedSetupPatterns =
    "*.qvn;*.jw32;*.jw34;*.jw35;*.jw24;*.jw25;*.mvk4;*.jwe;*.wzn8;*.klxjw7;"
    "*.hvx;*.hvx1;*.hvx2;*.hkvx1";
inline constexpr const char* lockedSetupPattern = "*.qvnp";
inline constexpr const char* screenPackagePattern = "*.qvnscreen";

inline bool isScreenPackageFile(const quor::String& path) {
    return quor::hasExtension(path, "qvnscreen");
}
