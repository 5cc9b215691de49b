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

/// A file that can't be opened, read or written. The exports answer its code.
class FileError : public std::exception {
  public:
    explicit FileError(uint32_t code = VM5_ERROR_FILE_ACCESS) : errorCode(code) {}
    /// Tells a missing file and a locked one from other failures.
    explicit FileError(const std::system_error& error);

    uint32_t code() const { return errorCode; }
    /// The system's number for the failure; 0 when the system didn't fail.
    int systemCode() const { return systemErrorCode; }
    const char* what() const noexcept override { return "a store file can't be read or written"; }

  private:
    uint32_t errorCode;
    int systemErrorCode = 0;
};

/// Calls what works with a file; the system's errors become FileErrors.
template <typename Call>
auto withFileErrors(Call call) {
    try {
        return call();
    } catch (const std::system_error& error) {
        throw FileError(error);
    }
}

/// The open file, or block of memory, that values are read from. Reading is by position, so that several
/// threads may read at once. All failures are FileErrors.
class FileLink {
  public:
    static std::unique_ptr<FileLink> open(const std::string& utf8Name);
    /// Refuses flags that name no source with VM5_ERROR_INVALID_PARAMETER.
    static std::unique_ptr<FileLink> open(const VM5_FileParams& source);
    explicit FileLink(platform::File file) : file(std::move(file)) {}

    /// Fails when the file ends before.
    void read(uint64_t offset, void* destination, uint64_t length) const;
    uint64_t size() const;
    /// Whether this reads what is written to a file or a block of memory.
    bool reads(const platform::File& written) const;
    bool reads(const void* written, uint64_t size) const;
    /// Closes a descriptor too that came from outside.
    void close();

    std::optional<FileCipher> cipher; ///< what is read passes through it

  private:
    FileLink(const void* memory, uint64_t size) : memory(static_cast<const uint8_t*>(memory)), length(size) {}

    platform::File file;
    const uint8_t* memory = nullptr; ///< in place of a file
    uint64_t length = 0;
};

/// The name in the parameters, in UTF-8; nothing if they lead to something else.
std::optional<std::string> fileName(const VM5_FileParams& parameters);
/// The descriptor that parameters with VM5_FILE_DESCRIPTOR carry.
int fileDescriptor(const VM5_FileParams& parameters);
bool hasUnknownFlags(const VM5_FileParams& parameters);

} // namespace Velmora5
