#pragma once

#include <cstdint>
#include <memory>

#include "store/file_link.h"

struct VM5_Stream {};

namespace Velmora5 {

class TreeSession;
class Value;

/// What a caller holds to read values beside others. All read through the session's file, which serves any
/// number of threads, so that a stream follows the session to a new one.
struct ValueStream : VM5_Stream {
    explicit ValueStream(TreeSession& session) : session(session) {}

    TreeSession& session;
};

/// Reads a value's stored bytes, its length field included, from wherever they are. Lives no longer than the
/// value, and no longer than the value stays as it is.
class ValueReader {
  public:
    /// Throws FileError.
    explicit ValueReader(const Value& value);

    /// The range must lie within the value. Throws FileError.
    void read(uint64_t offset, void* destination, uint64_t length) const;

  private:
    const uint8_t* memory = nullptr;
    const FileLink* link = nullptr;
    std::unique_ptr<FileLink> outside;
    uint64_t start = 0;
};

/// Reads a range of a value. Answers VM5_ERROR_INVALID_COUNT when it ends past the value. Throws FileError.
uint32_t readRange(const Value& value, uint64_t offset, void* destination, uint64_t length);

} // namespace Velmora5
