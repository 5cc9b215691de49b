#pragma once

#include "framework/base/string.h"
#include "framework/services/digests.h"

namespace quor {

/// Digests of whole files, which others may have open meanwhile. Throws what the file's stream throws.
struct FileHash {
    static Md5::Value md5(const String& path);
    static Sha1::Value sha1(const String& path);
    static Sha256::Value sha256(const String& path);
};

} // namespace quor
