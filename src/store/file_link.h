#pragma once

#include <cstdint>
#include <exception>
#include <memory>
#include <optional>
#include <string>
#include <system_error>
#include <utility>

#include "platform/file.h"
#include "store/file_cipher.h"
#include "store/velmora5.h"

namespace Velmora5 {

/// Thrown when a file can't be opened, read or written. The C interface returns its code.
class FileError : public std::exception {
  public:
    explicit FileError(uint32_t code = VM5_ERROR_FILE_ACCESS) : errorCode(code) {}
    /// Sets a special code if the file is missing or locked.
    explicit FileError(const std::system_error& error);

    uint32_t code() const { return errorCode; }
    /// The system's error number; 0 when the failure didn't come from the system.
    int systemCode() const { return systemErrorCode; }
    const char* what() const noexcept override { return "a store file can't be read or written"; }

  private:
    uint32_t errorCode;
    int systemErrorCode = 0;
};

/// Runs a call that works with a file, and turns the system's errors into FileErrors.
template <typename Call>
auto withFileErrors(Call call) {
    try {
        return call();
    } catch (const std::system_error& error) {
        throw FileError(error);
    }
}

/// The open file, or block of memory, that values are read from. Several threads may read at once. All
/// failures are FileErrors.
class FileLink {
  public:
    static std::unique_ptr<FileLink> open(const std::string& utf8Name);
    static std::unique_ptr<FileLink> open(const VM5_FileParams& source);
    explicit FileLink(platform::File file) : file(std::move(file)) {}

    /// Throws when the file ends before the range does.
    void read(uint64_t offset, void* destination, uint64_t length) const;
    uint64_t size() const;
    /// True if this link reads the file, or the block of memory, that is being written.
    bool reads(const platform::File& written) const;
    bool reads(const void* written, uint64_t size) const;
    /// Closes the file, even if its descriptor was opened by the caller.
    void close();

    std::optional<FileCipher> cipher; ///< deciphers all that is read

  private:
    FileLink(const void* memory, uint64_t size) : memory(static_cast<const uint8_t*>(memory)), length(size) {}

    platform::File file;
    const uint8_t* memory = nullptr; ///< null when a file is read
    uint64_t length = 0;
};

/// Returns the file name in the parameters, in UTF-8. Empty if they name a descriptor or a block of memory.
std::optional<std::string> fileName(const VM5_FileParams& parameters);
/// Returns the descriptor in the parameters, which must have the flag VM5_FILE_DESCRIPTOR.
int fileDescriptor(const VM5_FileParams& parameters);
bool hasUnknownFlags(const VM5_FileParams& parameters);

} // namespace Velmora5
