#pragma once

#include <cstdint>
#include <exception>
#include <memory>
#include <string>

#include "store/velmora5.h"

namespace Velmora5 {

/// A file that can't be opened, read or written. The exports answer its code.
class FileError : public std::exception {
  public:
    explicit FileError(uint32_t code = VM5_ERROR_FILE_ACCESS) : errorCode(code) {}
    uint32_t code() const { return errorCode; }
    const char* what() const noexcept override { return "a store file can't be read or written"; }

  private:
    uint32_t errorCode;
};

/// The open file, or block of memory, that values are read from. Reading is by position, so that several
/// threads may read at once.
class FileLink {
  public:
    /// Throws FileError with VM5_ERROR_FILE_NOT_FOUND for a missing file.
    static std::unique_ptr<FileLink> open(const std::string& utf8Name);

    ~FileLink();
    FileLink(const FileLink&) = delete;
    FileLink& operator=(const FileLink&) = delete;

    /// Throws FileError when the file ends before.
    void read(uint64_t offset, void* destination, uint64_t length) const;

  private:
    explicit FileLink(int descriptor) : descriptor(descriptor) {}

    int descriptor;
};

} // namespace Velmora5
