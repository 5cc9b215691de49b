/*
 * Picks a temporary file's name on construction and deletes that file with the object.
 */
#include "framework/services/scratch_file.h"

#include "framework/services/files.h"
#include "framework/services/temporary_files.h"

namespace quor {

ScratchFile::ScratchFile(const String& prefix) : path(temporaryFileName(prefix)) {}

ScratchFile::~ScratchFile() {
    deleteFile(path);
}

} // namespace quor
