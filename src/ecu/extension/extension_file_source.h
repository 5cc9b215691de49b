#pragma once

#include <string>

#include "framework/base/paths.h"
#include "framework/base/string.h"

namespace quorcom {

/// An extension text that is kept with a definition or a calibration.
struct ExtensionFileSource {
    std::string digest; ///< stored, but not used
    /// The path of the text when it was stored; may be empty. It is used in messages, and relative includes
    /// start from its folder.
    quor::String path;
    std::string data;

    quor::String fileName() const { return quor::fileName(path); }
};

} // namespace quorcom
