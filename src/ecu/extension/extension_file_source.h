#pragma once

#include <string>

#include "framework/base/paths.h"
#include "framework/base/string.h"

namespace quorcom {

/// An extension text that is kept with a definition or a calibration.
struct ExtensionFileSource {
    std::string digest; ///< only kept
    /// Where the text lay when it was stored; may be empty. It names the text in messages, and the text's
    /// includes start from there.
    quor::String path;
    std::string data;

    quor::String fileName() const { return quor::fileName(path); }
};

} // namespace quorcom
