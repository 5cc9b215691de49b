#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "framework/base/string.h"

namespace quor {

/// Reads the entries of a ZIP file. Reading is quickest in the order of the file's directory.
class ZipReader {
  public:
    /// An entry of the ZIP file's directory. Its values aren't checked.
    struct Entry {
        std::string name; ///< the stored bytes
        uint64_t size = 0;
        uint32_t crc = 0;
    };

    explicit ZipReader(const String& path);
    ZipReader(const ZipReader&) = delete;
    ZipReader& operator=(const ZipReader&) = delete;
    ~ZipReader();

    /// Returns false if the file can't be read, or is no ZIP file.
    bool isOpen() const { return file != nullptr; }
    uint64_t entryCount() const { return count; }

    /// Returns nothing if the directory is damaged.
    std::optional<Entry> entry(uint64_t index);
    /// Returns the content of an entry, or nothing if its size is wrong. To check the content, compare its
    /// `zipCrc` with the entry's CRC.
    std::optional<std::string> unpack(uint64_t index);

  private:
    bool seek(uint64_t index);

    void* file = nullptr;
    uint64_t count = 0;
    std::optional<uint64_t> position;
};

/// Returns the CRC-32 that ZIP files and zlib use.
uint32_t zipCrc(std::string_view bytes);

} // namespace quor
