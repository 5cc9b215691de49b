/*
 * Reads and writes bytes in memory as streams. Reading and seeking are shared, while writing goes
 * into a fixed block, is refused, or goes into a container that grows. Seeking, reading and
 * writing keep the position between 0 and the size, and their checks rely on that.
 */
#include "framework/serial/streams/memory_streams.h"

#include <algorithm>
#include <cerrno>
#include <stdexcept>
#include <utility>

#include "framework/base/translate.h"

namespace quor {

bool MemoryStream::seek(std::int64_t offset, Origin origin) {
    const std::int64_t wanted = target(offset, origin);
    if (wanted < 0 || wanted > size()) return false;
    position = wanted;
    return true;
}

void MemoryStream::read(void* target, std::int64_t count) {
    // Compared by subtraction, since position + count could overflow. Nothing is copied if the
    // bytes don't suffice.
    if (count < 0 || count > size() - position)
        throw EReadError(translate("Failed to read from stream"), ENODATA);
    std::copy_n(bytes() + position, count, static_cast<char*>(target));
    position += count;
}

void MemRefStream::write(const void* source, std::int64_t count) {
    if (count < 0 || count > length - position)
        throw EWriteError(translate("Failed to write to stream"), ENOSPC);
    std::copy_n(static_cast<const char*>(source), count, memory + position);
    position += count;
}

void ConstMemRefStream::write(const void*, std::int64_t) {
    throw EWriteError(translate("Failed to write to read-only stream"), EROFS);
}

template <class Bytes>
void GrowingMemStream<Bytes>::write(const void* source, std::int64_t count) {
    if (count < 0) throw EWriteError(translate("Failed to write to stream"), EINVAL);
    if (count > size() - position) {
        if (count > limit - position) throw std::domain_error("Resize of buffer exceeds size limit");
        // With 10 bytes and position 8, writing 4 resizes to 12. The memory may move, so data() is
        // called only afterwards.
        content.resize(std::size_t(position + count));
    }
    std::copy_n(static_cast<const char*>(source), count, reinterpret_cast<char*>(content.data()) + position);
    position += count;
}

template <class Bytes>
Bytes GrowingMemStream<Bytes>::take() {
    // The content is empty afterwards, so any other position would lie behind its end.
    position = 0;
    return std::exchange(content, {});
}

// Other source files can't instantiate the members defined above, so each container type in use
// needs its line here.
template class GrowingMemStream<std::vector<std::uint8_t>>;
template class GrowingMemStream<std::string>;

} // namespace quor
