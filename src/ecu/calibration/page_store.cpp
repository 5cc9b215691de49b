#include "ecu/calibration/page_store.h"

#include <algorithm>
#include <utility>

namespace quorcom {

void PageStore::read(uint64_t key, std::span<uint8_t> bytes, std::span<ByteState> states) const {
    static const Page unwritten;
    const size_t size = std::max(bytes.size(), states.size());
    for (size_t done = 0; done < size;) {
        const auto found = pages.find((key + done) / pageSize);
        const Page& page = found == pages.end() ? unwritten : found->second;
        const size_t offset = (key + done) % pageSize, count = std::min(size - done, pageSize - offset);
        if (!bytes.empty()) std::copy_n(&page.bytes[offset], count, &bytes[done]);
        if (!states.empty()) std::copy_n(&page.states[offset], count, &states[done]);
        done += count;
    }
}

PageStore::Changes PageStore::write(uint64_t key, std::span<const uint8_t> bytes, const GivenStates& given) {
    const bool keepsStates = given.each.empty() && given.all == keepState;
    Changes changes;
    for (size_t place = 0; place < bytes.size();) {
        Page& page = pages[(key + place) / pageSize];
        for (size_t offset = (key + place) % pageSize; offset < pageSize && place < bytes.size();
             ++offset, ++place) {
            const ByteState state = keepsStates ? page.states[offset] & ~missingState : given[place];
            changes.ofBytes |= std::exchange(page.bytes[offset], bytes[place]) != bytes[place];
            changes.ofStates |= std::exchange(page.states[offset], state) != state;
        }
    }
    return changes;
}

} // namespace quorcom
