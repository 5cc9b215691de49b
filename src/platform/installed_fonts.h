#pragma once

#include <optional>
#include <string>
#include <vector>

namespace platform {

/// Where the outlines of a font are: a file can hold several faces.
struct FontFile {
    std::string path;
    unsigned face = 0;
    int weight = 400;
    bool isSlanted = false;
};

/// The installed font of a family (in any case) that comes nearest to a weight, 400 being normal and 700
/// bold, and a slant. Nothing when there is no such family, except for "serif", "sans-serif" and "monospace":
/// these stand for the families that the user prefers. May be called from any thread.
std::optional<FontFile> findFont(const std::string& family, int weight, bool italic);
/// The same, but a family that is missing is replaced by the one most like it. Nothing only on a machine
/// without fonts.
std::optional<FontFile> findSimilarFont(const std::string& family, int weight, bool italic);
/// The family that `findSimilarFont` takes for a missing one. Empty for one that is installed, or that
/// another one with letters of the same widths is made to stand for. Answered at once when it was asked
/// before.
std::string findStandIn(const std::string& family);
/// Any font that has a character.
std::optional<FontFile> findFontWithCharacter(char32_t character);

/// All names under which families can be found, each once.
std::vector<std::string> fontFamilies();

/// Looks for fonts that were installed or removed since the last look. Whether there are any.
bool updateFonts();
/// How often `updateFonts` has found any: what was made of installed fonts is out of date after another one.
unsigned fontUpdateCount();

/// Makes the fonts in a file count as installed until the process ends; the file has to stay. False when it
/// holds none.
bool addFontFile(const std::string& path);

} // namespace platform
