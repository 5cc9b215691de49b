/*
 * Copies sample bytes into memory under a shared budget, to which a copy returns its room when the
 * last owner lets go.
 */
#include "logdata/files/sample_memory.h"

namespace qtr {

SampleMemory& SampleMemory::ofProgram() {
    static SampleMemory memory(256 << 20);
    return memory;
}

stf::SampleBytes::Copy SampleMemory::copy(const stf::SampleBytes& bytes) {
    const uint64_t size = bytes.size();
    // Room is claimed before the check, so threads that copy at the same time can't pass the limit
    // together.
    if (usedBytes.fetch_add(size) + size > mostBytes) {
        usedBytes -= size;
        return nullptr;
    }
    const auto giveBack = [this, size](const std::vector<char>* buffer) {
        delete buffer;
        usedBytes -= size;
    };
    // From here on the deleter gives the room back, even if resizing or reading throws.
    const std::shared_ptr<std::vector<char>> buffer(new std::vector<char>, giveBack);
    buffer->resize(size);
    bytes.read(nullptr, 0, *buffer);
    return buffer;
}

} // namespace qtr
