/*
 * Checks that heap memory is marked for large pages, by looking up a block's address in the
 * kernel's list of mappings.
 */
#include "platform/heap.h"

#include <cstdint>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>
#include <vector>

#include <gtest/gtest.h>

namespace {

/// Returns the system's flags for the memory at an address, such as "VmFlags: rd wr mr hg".
std::string memoryFlags(const void* address) {
    std::ifstream mappings("/proc/self/smaps");
    bool isWithin = false;
    for (std::string line; std::getline(mappings, line);) {
        uintptr_t begin = 0, end = 0;
        char dash = 0;
        // Only a mapping's first line begins with a range. The unsigned subtraction wraps for
        // addresses below `begin`, so one comparison tests both ends: in 1000-3000, address 3000
        // gives 2000 < 2000, which is false.
        if (std::istringstream range(line); range >> std::hex >> begin >> dash >> end && dash == '-')
            isWithin = reinterpret_cast<uintptr_t>(address) - begin < end - begin;
        if (isWithin && line.starts_with("VmFlags:")) return line;
    }
    return {};
}

TEST(Heaps, GrowInLargePages) {
    if (__has_feature(address_sanitizer) || !std::filesystem::exists("/sys/kernel/mm/transparent_hugepage"))
        GTEST_SKIP() << "Memory comes from elsewhere, or in small pages only";
    platform::useLargePages();
    const std::vector<std::vector<char>> blocks(1000, std::vector<char>(10'000));
    EXPECT_NE(memoryFlags(blocks.back().data()).find(" hg"), std::string::npos);
}

} // namespace
