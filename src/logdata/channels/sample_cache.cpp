#include "logdata/channels/sample_cache.h"

#include <algorithm>
#include <cstring>
#include <system_error>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "framework/services/temporary_files.h"

namespace qtr {

namespace {

constexpr uint64_t mebibyte = 1 << 20, spareSpace = 10 * mebibyte;

void requireSpace(const quor::String& folder, uint64_t bytes) {
    const auto space = quor::getDiskSpace(folder);
    if (!space)
        throw quor::Exception(quor::translate("Error getting free space for temp folder: %0").arg(folder));
    if (space->available >= spareSpace && space->available - spareSpace >= bytes) return;
    throw quor::Exception(
        quor::translate("Insufficient space in temp folder: %0, Requested: %1MB, Free: (%2MB)")
            .arg(folder)
            .arg(double(bytes) / mebibyte)
            .arg(double(space->available) / mebibyte));
}

platform::File namelessFile(uint64_t bytes) {
    const quor::String path = quor::temporaryFileName("SampleCache");
    requireSpace(quor::parentPath(path), bytes);
    try {
        using enum platform::FileMode;
        platform::File file(quor::toSystemPath(path), Read | Write | Create);
        quor::deleteFile(path);
        file.resize(int64_t(bytes));
        return file;
    } catch (const std::system_error&) {
        throw quor::Exception(
            quor::translate("Failed to create temporary cache file of %0 bytes, '%1'.").arg(bytes).arg(path));
    }
}

} // namespace

void SampleCacheBase::reserve(uint64_t count) {
    clear();
    const uint64_t bytes = std::min(count, UINT64_MAX / recordSize) * recordSize;
    if (bytes <= mostBytesInMemory)
        memory.resize(bytes);
    else
        file = namelessFile(bytes);
}

void SampleCacheBase::clear() {
    filled.clear();
    memory = std::vector<std::byte>();
    file.close();
}

uint64_t SampleCacheBase::available(uint64_t index) const {
    const auto next = filled.upper_bound(index);
    return next == filled.begin() ? 0 : std::max(std::prev(next)->second, index) - index;
}

std::optional<uint64_t> SampleCacheBase::lastFilledBefore(uint64_t index) const {
    const auto next = filled.lower_bound(index);
    if (next == filled.begin()) return std::nullopt;
    return std::min(std::prev(next)->second, index) - 1;
}

size_t SampleCacheBase::readRecords(uint64_t index, void* records, size_t count) const {
    count = std::min(count, available(index));
    const size_t start = index * recordSize, bytes = count * recordSize;
    if (count == 0) return 0;
    if (!isInFile()) {
        std::memcpy(records, &memory[start], bytes);
        return count;
    }
    int failure = EIO;
    try {
        if (file.read(records, bytes, int64_t(start)) == bytes) return count;
    } catch (const std::system_error& error) {
        failure = error.code().value();
    }
    throw quor::SystemException(quor::translate("Seek failed in SampleCache read"), failure);
}

void SampleCacheBase::writeRecords(uint64_t index, const void* records, size_t count) {
    const size_t start = index * recordSize, bytes = count * recordSize;
    if (count == 0) return;
    if (isInFile()) {
        try {
            file.write(records, bytes, int64_t(start));
        } catch (const std::system_error& error) {
            throw quor::SystemException(quor::translate("Failed to seek sample cache file"),
                                        error.code().value());
        }
    } else {
        if (memory.size() < start + bytes) memory.resize(start + bytes);
        std::memcpy(&memory[start], records, bytes);
    }
    noteFilled(index, index + count);
}

void SampleCacheBase::noteFilled(uint64_t first, uint64_t end) {
    auto next = filled.upper_bound(first);
    const bool extends = next != filled.begin() && std::prev(next)->second >= first;
    uint64_t& ownEnd = (extends ? std::prev(next) : filled.emplace_hint(next, first, end))->second;
    ownEnd = std::max(ownEnd, end);
    for (; next != filled.end() && next->first <= ownEnd; next = filled.erase(next))
        ownEnd = std::max(ownEnd, next->second);
}

} // namespace qtr
