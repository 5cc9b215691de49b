/*
 * Checks files that are mapped into memory in views, each starting at a multiple of the allocation
 * granularity. Bytes written to a view reach the file unless the view is private. A view past the
 * end gives null, while wrong use throws.
 */
#include "framework/services/memory_mapped_file.h"

#include <cstring>

#include <gtest/gtest.h>

#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "support/temporary_folder.h"

using namespace quor;

namespace {

class MappedFile : public testing::Test {
  protected:
    const TemporaryFolder folder;
    const String path = appendPath(fromSystemPath(folder.path), "a");
    const size_t page = MemoryMappedFile::allocationGranularity();
};

} // namespace

TEST_F(MappedFile, IsWrittenThroughItsViews) {
    MemoryMappedFile file(path, FileMode::Read | FileMode::Create);
    EXPECT_THROW(file.map(0), Exception) << "empty";
    // The second page has just three bytes, so the view that starts there covers exactly "end".
    file.resize(static_cast<int64_t>(page + 3));
    std::memcpy(file.map(page), "end", 3);
    // A private view takes the text but does not pass it on, so the file still begins with zeros.
    std::memcpy(file.map(0, 5, MemoryMappedFile::Changes::StayPrivate), "start", 5);
    file.close();
    file.close();
    EXPECT_EQ(readFileBytes(path), std::string(page, '\0') + "end");
}

TEST_F(MappedFile, RefusesWhatItDoesNotHave) {
    writeFileBytes(path, "content");
    MemoryMappedFile file(path, FileMode::Read);
    // Eight bytes are asked of a file that has seven.
    EXPECT_EQ(file.map(0, 8), nullptr);
    EXPECT_EQ(file.map(page), nullptr);
    // Half a page is no permitted start, even apart from where the file ends.
    EXPECT_THROW(file.map(page / 2), InternalException);
    std::byte* const first = file.map(0);
    std::byte* const second = file.map(0);
    EXPECT_NE(first, second);
    file.unmap(first);
    EXPECT_EQ(std::memcmp(second, "content", 7), 0);
    EXPECT_THROW(file.unmap(first), InternalException);
}

TEST_F(MappedFile, IsNotLengthenedBeyondItsMedium) {
    writeFileBytes(path, "content");
    MemoryMappedFile file(path, FileMode::Read | FileMode::Write);
    // 2 to the power of 55 bytes exceed the medium. The failure must leave the old size and a file
    // that can still be mapped.
    EXPECT_THROW(file.resize(int64_t(1) << 55), SystemException);
    EXPECT_EQ(file.size(), 7);
    EXPECT_EQ(getFileSize(path), 7u);
    EXPECT_NE(file.map(0), nullptr);
}
