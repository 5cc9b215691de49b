#pragma once

#include <cstdint>
#include <memory>
#include <string>

struct FT_FaceRec_;    // NOLINT(readability-identifier-naming)
struct FT_LibraryRec_; // NOLINT(readability-identifier-naming)

/// A whole font file. It stays as long as anybody reads from it.
using FontBytes = std::shared_ptr<const std::string>;

namespace quor {

/// One face of a font file, opened by FreeType. Faces share nothing but the bytes, so each may be used by
/// another thread.
class FreeTypeFace {
  public:
    /// The index has the face in its low 16 bits, and a variable font's named instance above them. Throws an
    /// Exception when there is no such face.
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
