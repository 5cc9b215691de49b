#pragma once

#include <cstdint>
#include <memory>

#include "store/file_link.h"

namespace Velmora5 {

class Value;

/// Reads a value's stored bytes, its length field included, from wherever they are. Lives no longer than the
/// value, and no longer than the value stays as it is.
class ValueReader {
  public:
    /// Reads through a file link other than the session's if one is given. Throws FileError.
    explicit ValueReader(const Value& value, const FileLink* link = nullptr);

    /// The range must lie within the value. Throws FileError.
    void read(uint64_t offset, void* destination, uint64_t length) const;

  private:
    const uint8_t* memory = nullptr;
    const FileLink* link = nullptr;
    std::unique_ptr<FileLink> outside;
    uint64_t start = 0;
};

/// Reads a range of a value. Answers VM5_ERROR_INVALID_COUNT when it ends past the value. Throws FileError.
uint32_t readRange(const Value& value, const FileLink* link, uint64_t offset, void* destination,
                   uint64_t length);

} // namespace Velmora5
