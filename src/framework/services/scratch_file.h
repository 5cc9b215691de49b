#pragma once

#include "framework/base/string.h"

namespace quor {

/// The name of a temporary file, which is deleted with this object unless it was moved away.
class ScratchFile {
  public:
    /// Throws an Exception when there is no temporary folder.
    explicit ScratchFile(const String& prefix);
    ScratchFile(const ScratchFile&) = delete;
    ScratchFile& operator=(const ScratchFile&) = delete;
    ~ScratchFile();

    const String path;
};

} // namespace quor
