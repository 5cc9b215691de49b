/*
 * Opens one face from font bytes in memory and turns FreeType's error codes into exceptions. The
 * bytes, the library and the face are owned together, and the reverse order of their declaration
 * closes the face first, then the library, and releases the bytes last.
 */
#include "graphics/fonts/free_type_face.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include "framework/base/exception.h"
#include "framework/base/translate.h"

namespace quor {

namespace {

void throwFreeTypeError(FT_Error error) {
    if (error == FT_Err_Unknown_File_Format)
        throw Exception(translate("FreeType error: Unknown File Format"));
    if (error) throw Exception(translate("FreeType error: %0").arg(error));
}

} // namespace

FreeTypeFace::FreeTypeFace(FontBytes bytes, uint32_t index) : file(std::move(bytes)) {
    FT_Library started = nullptr;
    throwFreeTypeError(FT_Init_FreeType(&started));
    // Takes ownership at once, so that the library is closed if opening the face throws.
    library.reset(started);
    FT_Face opened = nullptr;
    // FreeType doesn't copy the buffer, so `file` has to outlive the face.
    throwFreeTypeError(FT_New_Memory_Face(started, reinterpret_cast<const FT_Byte*>(file->data()),
                                          static_cast<FT_Long>(file->size()), index, &opened));
    face.reset(opened);
}

void FreeTypeFace::Closer::operator()(FT_Library library) const {
    FT_Done_FreeType(library);
}

void FreeTypeFace::Closer::operator()(FT_Face face) const {
    FT_Done_Face(face);
}

} // namespace quor
