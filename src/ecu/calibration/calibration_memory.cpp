#include "ecu/calibration/calibration_memory.h"

#include <algorithm>

#include "ecu/calibration/characteristics.h"
#include "ecu/model/address_ranges.h"
#include "ecu/model/qin.h"
#include "framework/base/hex.h"
#include "framework/services/digests.h"

namespace quorcom {

namespace {

ByteState combinedState(std::span<const ByteState> states) {
    ByteState code = 0, flags = 0;
    for (const ByteState state : states) {
        code = std::max<ByteState>(code, state & stateCodeBits);
        flags |= state & ~stateCodeBits;
    }
    return code | flags;
}

void copyFromImage(std::span<const uint8_t> image, size_t offset, std::span<uint8_t> target, uint8_t beyond) {
    const size_t count = std::min(target.size(), image.size() - offset);
    std::ranges::copy(image.subspan(offset, count), target.begin());
    std::ranges::fill(target.subspan(count), beyond);
}

/// Adds the bytes whose offset from the key passes the test.
template <class Test>
void insertBytes(AddressRangeSet& set, uint64_t key, size_t count, Test passes) {
    for (size_t place = 0; place < count; ++place) {
        const size_t start = place;
        while (place < count && passes(place)) ++place;
        if (place > start) set.insert(DataRef::fromKey(key + start, uint32_t(place - start)));
    }
}

} // namespace

CalibrationMemory::CalibrationMemory(Qin* definition) : regions(definition), definition(definition) {}

CalibrationMemory::CalibrationMemory(const CalibrationMemory& other, Qin* definition)
    : regions(other.regions), cells(other.cells), pages(other.pages), definition(definition) {}

CalibrationMemory::~CalibrationMemory() = default;

const std::vector<DataRef>& CalibrationMemory::characteristicRanges() const {
    if (knownRanges) return *knownRanges;
    // The search below may call this function again, which then returns the empty list.
    knownRanges.emplace();
    if (!definition || !definition->fromA2l) return *knownRanges;
    AddressRangeSet all;
    for (const Characteristics::Entry& entry : Characteristics(*definition).all())
        all.insertAll(entry.ranges);
    return *knownRanges = all.ranges();
}

bool CalibrationMemory::isCharacteristic(const DataRef& range) const {
    return definition && definition->fromA2l && liesWithinOne(range, characteristicRanges());
}

bool CalibrationMemory::mayUsePages(const DataRef& range) const {
    return definition && definition->isVolatile(range);
}

CharacteristicCell CalibrationMemory::cellAt(uint64_t key) const {
    if (const RegionImage* const image = regions.loadableAt(key)) {
        const size_t offset = image->offsetOf(key);
        return {image->data[offset], image->reference[offset], image->states[offset],
                CharacteristicCell::referenceValid};
    }
    const auto found = cells.find(key);
    return found == cells.end() ? CharacteristicCell{.state = missingState} : found->second;
}

bool CalibrationMemory::readBytes(const DataRef& range, std::span<uint8_t> bytes,
                                  std::span<ByteState> states) const {
    const uint64_t key = range.startKey();
    if (isCharacteristic(range)) {
        bool isWhole = true;
        for (size_t place = 0; place < range.size; ++place) {
            const CharacteristicCell cell = cellAt(key + place);
            if (place < bytes.size()) bytes[place] = cell.value;
            if (place < states.size()) states[place] = cell.state;
            isWhole &= (cell.state & missingState) == 0;
        }
        return isWhole;
    }
    if (const RegionImage* const image = regions.presentAt(key)) {
        copyFromImage(image->data, image->offsetOf(key), bytes, 0);
        copyFromImage(image->states, image->offsetOf(key), states, missingState);
        return true;
    }
    if (!mayUsePages(range)) return false;
    pages.read(key, bytes, states);
    return true;
}

Reading<EcuRaw> CalibrationMemory::readRaw(const DataRef& range) const {
    uint8_t byteRoom[EcuRaw::mostBytes], stateRoom[EcuRaw::mostBytes];
    const size_t size = EcuRaw(0, range.size).size;
    const std::span bytes(byteRoom, size), states(stateRoom, size);
    const uint64_t key = range.startKey();
    if (isCharacteristic(range)) {
        const bool isWhole = readBytes(range, bytes, states);
        return {isWhole ? EcuRaw::ofBytes(bytes) : EcuRaw(), combinedState(states)};
    }
    if (const RegionImage* const image = regions.presentAt(key)) {
        const size_t offset = image->offsetOf(key);
        if (range.endKey() > image->range.endKey())
            return {{}, ByteState(image->states[offset] | missingState)};
        return {EcuRaw::ofBytes(std::span(image->data).subspan(offset, size)), image->states[offset]};
    }
    pages.read(key, bytes, states);
    return {EcuRaw::ofBytes(bytes), ByteState(combinedState(states) & missingState)};
}

ICalibration::ReferenceRaw CalibrationMemory::readReferenceRaw(const DataRef& range) const {
    EcuRaw raw(0, range.size);
    const uint64_t key = range.startKey();
    if (isCharacteristic(range)) {
        for (size_t place = 0; place < range.size; ++place) {
            const CharacteristicCell cell = cellAt(key + place);
            if ((cell.flags & CharacteristicCell::referenceValid) == 0) return {};
            raw.bytes |= uint64_t(cell.reference) << 8 * place;
        }
        return {raw, true};
    }
    const RegionImage* const image = regions.presentAt(key);
    if (!image) return {raw, false};
    if (range.endKey() > image->range.endKey()) return {};
    return {EcuRaw::ofBytes(std::span(image->reference).subspan(image->offsetOf(key), range.size)), true};
}

bool CalibrationMemory::writeCharacteristic(uint64_t key, std::span<const uint8_t> bytes,
                                            const GivenStates& given) {
    bool isChanged = false;
    for (size_t place = 0; place < bytes.size(); ++place) {
        RegionImage* const image = regions.loadableAt(key + place);
        if (!image) {
            isChanged |= cells[key + place].write(bytes[place], given[place]);
            continue;
        }
        const size_t offset = image->offsetOf(key + place);
        if (image->states[offset] & lockedState) continue;
        const ByteState state =
            (given[place] == keepState ? image->states[offset] : given[place]) & ~staleState;
        isChanged |= std::exchange(image->data[offset], bytes[place]) != bytes[place];
        isChanged |= std::exchange(image->states[offset], state) != state;
    }
    return isChanged;
}

CalibrationMemory::Written CalibrationMemory::writeBytes(const DataRef& range, std::span<const uint8_t> bytes,
                                                         const GivenStates& given) {
    using enum Written;
    if (!range.hasAddress() || bytes.size() < range.size) return Refused;
    bytes = bytes.first(range.size);
    const uint64_t key = range.startKey();
    if (isCharacteristic(range)) return writeCharacteristic(key, bytes, given) ? Changed : Unchanged;
    if (RegionImage* const image = regions.presentAt(key))
        return image->write(image->offsetOf(key), bytes, given) ? Changed : Unchanged;
    if (!mayUsePages(range)) return Refused;
    const PageStore::Changes changes = pages.write(key, bytes, given);
    return changes.ofBytes ? Changed : changes.ofStates ? StatesOfPages : Unchanged;
}

void CalibrationMemory::setAllStates(ByteState state) {
    for (RegionImage& image : regions) std::ranges::fill(image.states, state);
    for (auto& [key, cell] : cells) cell.state = (state & ~missingState) | (cell.state & missingState);
}

std::string CalibrationMemory::dataDigest() const {
    quor::Sha256 digest;
    for (const RegionImage& image : regions)
        digest.update({reinterpret_cast<const char*>(image.data.data()), image.data.size()});
    for (const auto& [key, cell] : cells) {
        if (cell.state & missingState) continue;
        char record[10] = {};
        for (size_t place = 0; place < sizeof key; ++place) record[place] = char(key >> 8 * place);
        record[sizeof key] = char(cell.value);
        digest.update({record, sizeof record});
    }
    return quor::toHex(digest.finish());
}

AddressRangeSet CalibrationMemory::modifiedBytes() const {
    AddressRangeSet set;
    for (const RegionImage& image : regions)
        insertBytes(set, image.range.startKey(), image.dataSize,
                    [&](size_t place) { return image.data[place] != image.reference[place]; });
    for (const auto& [key, cell] : cells)
        if (cell.flags & CharacteristicCell::modified) set.insert(DataRef::fromKey(key, 1));
    return set;
}

AddressRangeSet CalibrationMemory::bytesWithState(ByteState selector) const {
    const ByteState bits = selector <= stateCodeBits ? stateCodeBits : selector & ~stateCodeBits;
    const auto matches = [&](ByteState state) { return (state & bits) == (selector & bits); };
    AddressRangeSet set;
    for (const RegionImage& image : regions)
        insertBytes(set, image.range.startKey(), image.dataSize,
                    [&](size_t place) { return matches(image.states[place]); });
    for (const DataRef& range : characteristicRanges()) {
        const uint64_t key = range.startKey();
        insertBytes(set, key, range.size, [&](size_t place) {
            return !regions.loadableAt(key + place) && matches(cellAt(key + place).state);
        });
    }
    return set;
}

} // namespace quorcom
