/*
 * Builds transfers of a full length on the `read` and `write` of the derived ports.
 */
#include "can/ports/port_base.h"

#include <thread>

namespace quor {

CommsResult PortBase::readExact(std::vector<uint8_t>& bytes, size_t count, const PortCanRunChecker& canRun) {
    size_t filled = bytes.size();
    // Bytes already held stay in front: with 3 held and 4 wanted the buffer grows to 7, and if
    // only 2 arrive before a failure, it is cut back to 5.
    bytes.resize(filled + count);
    CommsResult result;
    while (filled < bytes.size() && mayRun(canRun)) {
        const CommsCount got = read(std::span(bytes).subspan(filled), canRun);
        filled += got.count;
        result = got.result;
        if (failed(result) || filled == bytes.size()) break;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    bytes.resize(filled);
    return result;
}

CommsResult PortBase::writeAll(std::span<const uint8_t> bytes) {
    const auto locked = lockIo();
    const CommsCount written = write(bytes);
    return written.result.withIf(!failed(written.result) && written.count < bytes.size(),
                                 CommsError::Incomplete);
}

} // namespace quor
