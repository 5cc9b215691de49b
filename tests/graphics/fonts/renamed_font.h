#pragma once

#include <filesystem>

#include "graphics/fonts/font_setup.h"

/// Makes the file of a font family that isn't installed on any computer, and returns its path. It looks like
/// a typewriter font.
inline std::string renamedFont(const std::filesystem::path& folder, const std::string& family) {
    const std::string path = folder / (family + ".ttf");
    printedByFontTools(
        "f = TTFont(sys.argv[1])\n"
        "for n in f[\"name\"].names:\n"
        "  if n.nameID in (1, 4, 6, 16): n.string = sys.argv[2]\n"
        "f.save(sys.argv[3])",
        fileOfFamily("Liberation Mono") + " " + family + " \"" + path + "\"");
    return path;
}
