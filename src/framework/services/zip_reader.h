#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "framework/base/string.h"

namespace quor {

/// Reads the entries of a ZIP file, quickest in the order of its directory. Nothing is unpacked unasked, so
/// the caller can hold the sizes against its own limits first.
class ZipReader {
  public:
    /// What the directory says; none of it is checked.
    struct Entry {
        std::string name; ///< the stored bytes
        uint64_t size = 0;
        uint32_t crc = 0;
    };

    explicit ZipReader(const String& path);
    ZipReader(const ZipReader&) = delete;
    ZipReader& operator=(const ZipReader&) = delete;
    ~ZipReader();

    /// False for a file that can't be read, or is no ZIP file. It has no entries then.
    bool isOpen() const { return file != nullptr; }
    uint64_t entryCount() const { return count; }

    /// Nothing where the directory is damaged.
    std::optional<Entry> entry(uint64_t index);
    /// Nothing unless as many bytes come out as the directory says. Compare their `zipCrc` with the entry's.
    std::optional<std::string> unpack(uint64_t index);

  private:
    bool seek(uint64_t index);

    void* file = nullptr;
    uint64_t count = 0;
    std::optional<uint64_t> position;
};

/// The CRC-32 of ZIP files and of zlib.
uint32_t zipCrc(std::string_view bytes);

} // namespace quor
