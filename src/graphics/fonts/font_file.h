#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "framework/base/string.h"
#include "graphics/fonts/free_type_face.h"

/// What a font file says about itself. What it leaves out is empty.
struct FontNames {
    quor::String copyright;
    quor::String family;
    quor::String subfamily;
    quor::String uniqueIdentifier;
    quor::String fullName;
    quor::String version;
    quor::String postScriptName;
    quor::String trademark;

    /// By the words in the subfamily.
    bool isBold() const;
    bool isItalic() const;
    bool isRegular() const;
};

/// A face of a font file, or a named instance of a variable one.
struct FontFaceInfo {
    uint16_t faceIndex = 0;
    uint16_t namedInstance = 0; ///< 0 for the face itself
    uint16_t styleFlags = 0;    ///< FreeType's: 1 italic, 2 bold
    std::string postScriptName;
    std::string familyName;
    std::string styleName;
    /// The names under which the face is installed with at most three others: bold, italic, and both.
    std::vector<quor::String> installedNames;

    uint32_t freeTypeIndex() const { return uint32_t(namedInstance) << 16 | faceIndex; }
};

/// The names and faces in a TrueType or OpenType file. Any bytes may be given.
class FontFile {
  public:
    explicit FontFile(std::string bytes);
    /// Nothing when the file is missing, unreadable or empty.
    static std::optional<FontFile> open(const quor::String& path);
    /// Whether the name of a file ends like that of a font which can be embedded.
    static bool hasFontExtension(const quor::String& path);

    const FontBytes& bytes() const { return file; }
    /// Its SHA-1 in 40 lower-case digits.
    std::string digest() const;
    /// Those of the first face. Nothing for a file without a table of names.
    std::optional<FontNames> names() const;
    /// Each face, followed by its named instances. Throws a quor::Exception when one can't be opened.
    std::vector<FontFaceInfo> faces() const;

  private:
    FontBytes file;
};
