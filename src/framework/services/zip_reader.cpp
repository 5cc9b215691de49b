/*
 * Reads the entries of a zip archive by index, by moving minizip's current entry. `seek` does the
 * moving and remembers the place in `position`. `entry` seeks and then reads the name, size and
 * checksum; `unpack` calls it first, which also makes the wanted entry the current one. Both
 * return nothing if a step fails.
 */
#include "framework/services/zip_reader.h"

#include <minizip/unzip.h>

#include "framework/base/paths.h"
#include "framework/services/files.h"

namespace quor {

ZipReader::ZipReader(const String& path) {
    if (isRegularFile(path)) file = unzOpen64(toSystemPath(path).c_str());
    unz_global_info64 info{};
    if (file && unzGetGlobalInfo64(file, &info) == UNZ_OK) count = info.number_entry;
}

ZipReader::~ZipReader() {
    if (file) unzClose(file);
}

bool ZipReader::seek(uint64_t index) {
    if (index >= count) return false;
    // The steps only go forward, so an earlier index needs a restart: from 5 to 7 takes two steps,
    // but from 5 to 3 a return to the first entry and three steps. Ascending order is the fastest.
    if (!position || *position > index) {
        position.reset();
        if (unzGoToFirstFile(file) != UNZ_OK) return false;
        position = 0;
    }
    for (; *position < index; ++*position) {
        if (unzGoToNextFile(file) == UNZ_OK) continue;
        // After a failed step, the current entry is uncertain, so the next call must begin at the
        // first one.
        position.reset();
        return false;
    }
    return true;
}

std::optional<ZipReader::Entry> ZipReader::entry(uint64_t index) {
    unz_file_info64 info{};
    if (!seek(index) || unzGetCurrentFileInfo64(file, &info, nullptr, 0, nullptr, 0, nullptr, 0) != UNZ_OK)
        return std::nullopt;
    // The first query has told the length of the name; the second one fills it in.
    std::string name(info.size_filename, '\0');
    if (unzGetCurrentFileInfo64(file, nullptr, name.data(), name.size(), nullptr, 0, nullptr, 0) != UNZ_OK)
        return std::nullopt;
    return Entry{std::move(name), info.uncompressed_size, uint32_t(info.crc)};
}

std::optional<std::string> ZipReader::unpack(uint64_t index) {
    const std::optional<Entry> told = entry(index);
    if (!told || unzOpenCurrentFile(file) != UNZ_OK) return std::nullopt;
    // Reads in pieces, since the size in the directory may be wrong.
    std::string bytes;
    char piece[16384];
    int length = unzReadCurrentFile(file, piece, sizeof piece);
    for (; length > 0; length = unzReadCurrentFile(file, piece, sizeof piece))
        bytes.append(piece, size_t(length));
    unzCloseCurrentFile(file);
    // The loop ends with 0 at the end of the data and with a negative number on an error.
    // Incomplete data isn't returned.
    if (length < 0 || bytes.size() != told->size) return std::nullopt;
    return bytes;
}

// Computes the CRC-32 that zip archives use, so the result can be compared with the checksum of an
// `Entry`.
uint32_t zipCrc(std::string_view bytes) {
    return uint32_t(crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size()));
}

} // namespace quor
