#include "framework/services/memory_mapped_file.h"

#include <algorithm>
#include <system_error>

#include "framework/base/paths.h"
#include "framework/base/translate.h"

namespace quor {

namespace {

/// Restores the file's length, since a failed `reserve` may have changed it.
void giveBack(platform::File& file, int64_t oldLength) {
    try {
        file.resize(oldLength);
    } catch (const std::system_error&) {
        // Only the failure that led here is reported.
    }
}

} // namespace

MemoryMappedFile::MemoryMappedFile(const String& path, FileMode mode) {
    open(path, mode);
}

void MemoryMappedFile::open(const String& path, FileMode mode) {
    close();
    try {
        file = platform::File(toSystemPath(path), mode);
        length = file.size();
    } catch (const std::system_error& error) {
        throw SystemException(translate("Failed to open file '%0'").arg(path), error.code().value());
    }
    isWritable = has(mode, FileMode::Write | FileMode::Create);
}

void MemoryMappedFile::close() {
    unmapAll();
    file.close();
    length = 0;
    isWritable = false;
}

void MemoryMappedFile::resize(int64_t newLength) {
    unmapAll();
    try {
        if (newLength > 0) file.reserve(newLength);
        file.resize(newLength);
        length = newLength;
    } catch (const std::system_error& error) {
        giveBack(file, length);
        throw SystemException(translate("Could not create file mapping object:"), error.code().value());
    }
}

std::byte* MemoryMappedFile::map(uint64_t offset, size_t viewLength, Changes changes) {
    if (!isOpen()) throw InternalException("MemoryMappedFile::map: File is not open");
    if (length == 0) throw Exception("MemoryMappedFile::map: File is zero size");
    if (offset != alignOffset(offset))
        throw InternalException("MemoryMappedFile::map: Invalid offset alignment");

    const auto end = static_cast<uint64_t>(length);
    if (offset >= end || viewLength > end - offset) return nullptr;
    using platform::MappingMode;
    const MappingMode mode = changes == Changes::StayPrivate ? MappingMode::CopyOnWrite
                             : isWritable                    ? MappingMode::Write
                                                             : MappingMode::Read;
    try {
        return views.emplace_back(file, offset, viewLength ? viewLength : end - offset, mode).data();
    } catch (const std::system_error&) {
        return nullptr;
    }
}

void MemoryMappedFile::unmap(const std::byte* address) {
    const auto view = std::find_if(views.begin(), views.end(),
                                   [&](const platform::MappedView& view) { return view.data() == address; });
    if (view == views.end()) throw InternalException("Address is not mapped");
    views.erase(view);
}

uint64_t MemoryMappedFile::alignOffset(uint64_t offset) {
    return offset - offset % allocationGranularity();
}

} // namespace quor
