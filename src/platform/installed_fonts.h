#pragma once

#include <optional>
#include <string>
#include <vector>

namespace platform {

/// Where the outlines of a font are. A file can contain several faces.
struct FontFile {
    std::string path;
    unsigned face = 0;
    int weight = 400;
    bool isSlanted = false;
};

/// Returns the installed font of a family that is nearest to a weight and a slant. The weight is 400 for
/// normal and 700 for bold. The case of the family's name is ignored. Returns nothing if there is no such
/// family. "serif", "sans-serif" and "monospace" stand for the families that the user prefers. Thread-safe.
std::optional<FontFile> findFont(const std::string& family, int weight, bool italic);
/// Returns a font like `findFont`, but replaces a missing family by the most similar one. Returns nothing
/// only on a machine without fonts.
std::optional<FontFile> findSimilarFont(const std::string& family, int weight, bool italic);
/// Returns the family by which `findSimilarFont` replaces a missing family. Empty if the family is installed,
/// or if the letters of both families have the same widths.
std::string findStandIn(const std::string& family);
/// Returns a font that has the character.
std::optional<FontFile> findFontWithCharacter(char32_t character);

/// Returns all names by which families can be found, each once.
std::vector<std::string> fontFamilies();

/// Looks for fonts that were installed or removed since the last call. Returns true if there are any.
bool updateFonts();
/// Returns how often `updateFonts` has found changes. When this number changes, everything that was derived
/// from installed fonts is out of date.
unsigned fontUpdateCount();

/// Makes the fonts in a file available to this process, as if they were installed. The file must not be
/// removed. Returns false if it contains no fonts.
bool addFontFile(const std::string& path);

} // namespace platform
