#include "framework/services/file_hash.h"

#include <algorithm>

#include "framework/serial/streams/file_stream.h"

namespace quor {

namespace {

/// Reads the file in pieces. If it were mapped, unplugging its medium would end the program.
template <class Digest>
Digest::Value digestOf(const String& path) {
    FileStream file(path, FileMode::Read | FileMode::ShareAll | FileMode::Sequential);
    Digest digest;
    std::string piece(1 << 18, '\0');
    for (std::int64_t remaining = file.size(); remaining > 0; remaining -= std::int64_t(piece.size())) {
        piece.resize(std::min(piece.size(), size_t(remaining)));
        file.read(piece.data(), std::int64_t(piece.size()));
        digest.update(piece);
    }
    return digest.finish();
}

} // namespace

Md5::Value FileHash::md5(const String& path) {
    return digestOf<Md5>(path);
}

Sha1::Value FileHash::sha1(const String& path) {
    return digestOf<Sha1>(path);
}

Sha256::Value FileHash::sha256(const String& path) {
    return digestOf<Sha256>(path);
}

} // namespace quor
