#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "framework/base/string.h"
#include "graphics/fonts/free_type_face.h"

/// The texts that describe a font in its file. Missing texts are empty.
struct FontNames {
    quor::String copyright;
    quor::String family;
    quor::String subfamily;
    quor::String uniqueIdentifier;
    quor::String fullName;
    quor::String version;
    quor::String postScriptName;
    quor::String trademark;

    bool isBold() const;
    bool isItalic() const;
    bool isRegular() const;
};

/// A face of a font file, or a named instance of a variable font.
struct FontFaceInfo {
    uint16_t faceIndex = 0;
    uint16_t namedInstance = 0; ///< 0 for the face itself
    uint16_t styleFlags = 0;    ///< FreeType's: 1 italic, 2 bold
    std::string postScriptName;
    std::string familyName;
    std::string styleName;
    /// The family names under which the face is installed.
    std::vector<quor::String> installedNames;

    uint32_t freeTypeIndex() const { return uint32_t(namedInstance) << 16 | faceIndex; }
};

/// Reads the names and faces of a TrueType or OpenType file. The bytes may be damaged or no font at all.
class FontFile {
  public:
    explicit FontFile(std::string bytes);
    /// Returns nothing if the file is missing, unreadable or empty.
    static std::optional<FontFile> open(const quor::String& path);
    /// True if the file's name has the extension of a font that can be embedded.
    static bool hasFontExtension(const quor::String& path);

    const FontBytes& bytes() const { return file; }
    /// Returns the SHA-1 of the file in 40 lower-case digits.
    std::string digest() const;
    /// Returns the names of the first face, or nothing if the file has no table of names.
    std::optional<FontNames> names() const;
    /// Returns each face, followed by its named instances. Throws a quor::Exception if a face can't be
    /// opened.
    std::vector<FontFaceInfo> faces() const;

  private:
    FontBytes file;
};
