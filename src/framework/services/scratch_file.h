#pragma once

#include "framework/base/string.h"

namespace quor {

/// The path of a temporary file, which the caller writes and the destructor deletes.
class ScratchFile {
  public:
    /// Throws an Exception if there is no temporary folder.
    explicit ScratchFile(const String& prefix);
    ScratchFile(const ScratchFile&) = delete;
    ScratchFile& operator=(const ScratchFile&) = delete;
    ~ScratchFile();

    const String path;
};

} // namespace quor
