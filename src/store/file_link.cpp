#include "store/file_link.h"

#include <cstring>
#include <functional>

#include "store/text_encoding.h"

namespace Velmora5 {

FileError::FileError(const std::system_error& error) : FileError() {
    systemErrorCode = error.code().value();
    if (error.code() == std::errc::no_such_file_or_directory) errorCode = VM5_ERROR_FILE_NOT_FOUND;
    if (error.code() == std::errc::device_or_resource_busy) errorCode = VM5_ERROR_FILE_IN_USE;
}

std::unique_ptr<FileLink> FileLink::open(const std::string& utf8Name) {
    using platform::FileMode;
    return withFileErrors([&] {
        return std::make_unique<FileLink>(platform::File(utf8Name, FileMode::Read | FileMode::ShareAll));
    });
}

std::unique_ptr<FileLink> FileLink::open(const VM5_FileParams& source) {
    if (const auto name = fileName(source)) return open(*name);
    if (source.flags & VM5_FILE_DESCRIPTOR)
        return std::make_unique<FileLink>(platform::File::borrow(fileDescriptor(source)));
    if (source.flags & VM5_FILE_MEMORY)
        return std::unique_ptr<FileLink>(new FileLink(source.source, source.size));
    throw FileError(VM5_ERROR_INVALID_PARAMETER);
}

void FileLink::read(uint64_t offset, void* destination, uint64_t count) const {
    if (count == 0) return;
    if (memory) {
        if (offset > length || count > length - offset) throw FileError();
        std::memcpy(destination, memory + offset, count);
    } else {
        const auto done =
            withFileErrors([&] { return file.read(destination, count, static_cast<int64_t>(offset)); });
        if (done != count) throw FileError();
    }
    if (cipher) cipher->apply(offset, destination, count);
}

uint64_t FileLink::size() const {
    if (!file.isOpen()) return length;
    return withFileErrors([&] { return static_cast<uint64_t>(file.size()); });
}

bool FileLink::reads(const platform::File& written) const {
    return file.isOpen() && withFileErrors([&] { return file.isSameFile(written); });
}

bool FileLink::reads(const void* written, uint64_t size) const {
    const auto* start = static_cast<const uint8_t*>(written);
    const std::less<const uint8_t*> isBefore;
    return memory && isBefore(start, memory + length) && isBefore(memory, start + size);
}

void FileLink::close() {
    file.closeBorrowed();
}

std::optional<std::string> fileName(const VM5_FileParams& parameters) {
    if (parameters.flags & VM5_FILE_NAME) return static_cast<const char*>(parameters.source);
    if (parameters.flags & VM5_FILE_NAME_UTF16)
        return utf8FromUtf16(static_cast<const char16_t*>(parameters.source));
    return std::nullopt;
}

int fileDescriptor(const VM5_FileParams& parameters) {
    return static_cast<int>(reinterpret_cast<intptr_t>(parameters.source));
}

bool hasUnknownFlags(const VM5_FileParams& parameters) {
    constexpr uint32_t known = VM5_FILE_NAME | VM5_FILE_NAME_UTF16 | VM5_FILE_DESCRIPTOR | VM5_FILE_MEMORY |
                               VM5_FILE_BODY_ONLY | VM5_FILE_KEEP_OPEN;
    return (parameters.flags & ~known) != 0;
}

} // namespace Velmora5
