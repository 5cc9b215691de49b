#pragma once

#include <cstdint>
#include <memory>

#include "store/file_link.h"

struct VM5_Stream {};

namespace Velmora5 {

class TreeSession;
class Value;

/// A caller's handle for reading values on a thread of its own. All streams read from the session's present
/// file.
struct ValueStream : VM5_Stream {
    explicit ValueStream(TreeSession& session) : session(session) {}

    TreeSession& session;
};

/// Reads a value's stored bytes, its length field included, from wherever they are. Don't use it after the
/// value has been changed or deleted.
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

/// Reads a range of a value's stored bytes. Returns VM5_ERROR_INVALID_COUNT when the range ends past the
/// value. Throws FileError.
uint32_t readRange(const Value& value, uint64_t offset, void* destination, uint64_t length);

} // namespace Velmora5
