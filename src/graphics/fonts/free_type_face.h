#pragma once

#include <cstdint>
#include <memory>
#include <string>

struct FT_FaceRec_;    // NOLINT(readability-identifier-naming)
struct FT_LibraryRec_; // NOLINT(readability-identifier-naming)

/// The bytes of a whole font file.
using FontBytes = std::shared_ptr<const std::string>;

namespace quor {

/// One face of a font file. It has its own FreeType library, so that threads may use different faces.
class FreeTypeFace {
  public:
    /// The low 16 bits of the index are the face's number in the file. The bits above them are the named
    /// instance of a variable font. Throws an Exception if there is no such face.
    FreeTypeFace(FontBytes file, uint32_t index);

    FT_FaceRec_* get() const { return face.get(); }
    FT_FaceRec_* operator->() const { return face.get(); }

  private:
    struct Closer {
        void operator()(FT_LibraryRec_* library) const;
        void operator()(FT_FaceRec_* face) const;
    };

    FontBytes file;
    std::unique_ptr<FT_LibraryRec_, Closer> library;
    std::unique_ptr<FT_FaceRec_, Closer> face;
};

} // namespace quor
