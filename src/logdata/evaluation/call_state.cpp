#include "logdata/evaluation/call_state.h"

namespace qtr {

double ValueSequence::operator[](uint64_t index) const {
    if (index >= storedCount) return newest[index - storedCount];
    double value = 0;
    stored.read(index, {&value, 1});
    return value;
}

void ValueSequence::append(double value, uint64_t sampleCount) {
    // The later half stays in memory, since mostly the newest values are read.
    constexpr size_t half = 2048;
    if (newest.size() == 2 * half) {
        if (!stored.isReserved()) stored.reserve(sampleCount);
        stored.write(storedCount, std::span(newest).first(half));
        storedCount += half;
        newest.erase(newest.begin(), newest.begin() + half);
    }
    newest.push_back(value);
}

} // namespace qtr
