#include "ecu/calibration/characteristics.h"

#include <unordered_set>

#include "ecu/model/address_ranges.h"
#include "ecu/model/com_array.h"
#include "ecu/model/qin.h"
#include "framework/base/hex.h"
#include "framework/services/digests.h"

namespace quorcom {

bool Characteristics::contains(const EcuObject& object) const {
    return object.definition() == noValues.definition() && object.definition()->fromA2l &&
           !object.flags.excluded;
}

std::vector<const MetaObject*> Characteristics::withDependencies(const EcuObject& object) const {
    std::vector<const MetaObject*> found, waiting{&object};
    std::unordered_set<const MetaObject*> seen;
    while (!waiting.empty()) {
        const MetaObject* const next = waiting.back();
        waiting.pop_back();
        const auto* const stored = next->as<EcuObject>();
        if ((stored && stored->flags.excluded) || !seen.insert(next).second) continue;
        found.push_back(next);
        for (int index = next->dependencyCount(&noValues); index-- > 0;)
            if (const MetaObject* const dependency = next->getDependency(index, &noValues))
                waiting.push_back(dependency);
    }
    return found;
}

uint32_t Characteristics::capacityOf(const MetaObject& object) const {
    const auto* const array = object.as<ComArray>();
    if (!array || !array->hasVariableSize(&noValues)) return object.elementCount(&noValues);
    Dimensions room;
    for (uint32_t dimension = 0; dimension < array->dimensionCount(&noValues); ++dimension) {
        const Axis& axis = array->axis(dimension);
        const uint32_t share = axis.settings().usesSizeOption() && axis.allocatedSize() == 0
                                   ? array->roomFor(axis, &noValues)
                                   : axis.settings().size;
        room.append(axis.allocatedSize() != 0 ? axis.allocatedSize() : std::max(share, 1U));
    }
    // Two axes without an allocated size share the same room.
    const auto isUnbounded = [&](uint32_t dimension) {
        return array->axis(dimension).settings().usesSizeOption() &&
               array->axis(dimension).allocatedSize() == 0;
    };
    return room.size() == 2 && isUnbounded(0) && isUnbounded(1) ? room[0] : room.product();
}

std::vector<DataRef> Characteristics::ownRangesOf(const EcuObject& object) const {
    const DataRef& first = object.storage().dataRef;
    if (object.kind() == ItemKind::String) return {first.size <= 2 ? object.dataRange(&noValues) : DataRef()};
    const uint64_t stride = uint64_t(first.size) + object.elementPadding(), count = capacityOf(object);
    if (first.isEmpty() || count == 0) return {};
    const uint64_t extent = object.hasVariableSize(&noValues)
                                ? std::min<uint64_t>(stride, UINT32_MAX) * count - object.elementPadding()
                                : object.dataSize(&noValues);
    const auto size = uint32_t(std::min<uint64_t>(extent, DataRef::noAddress - first.address));
    if (object.elementPadding() == 0) return {{first.address, size, first.extension}};
    std::vector<DataRef> elements;
    for (uint64_t offset = 0; offset < size; offset += stride)
        elements.push_back({uint32_t(first.address + offset), std::min(first.size, uint32_t(size - offset)),
                            first.extension});
    return elements;
}

std::vector<DataRef> Characteristics::rangesOf(const EcuObject& object) const {
    AddressRangeSet ranges;
    for (const MetaObject* const each : withDependencies(object))
        if (const auto* const stored = each->as<EcuObject>()) ranges.insertAll(ownRangesOf(*stored));
    return ranges.ranges();
}

std::vector<Characteristics::Entry> Characteristics::all() const {
    std::vector<Entry> entries;
    if (!noValues.definition()->fromA2l) return entries;
    for (const QinItem* const item : noValues.definition()->objects())
        if (const auto* const object = item->as<EcuObject>(); object && contains(*object))
            if (auto ranges = rangesOf(*object); !ranges.empty())
                entries.push_back({object, std::move(ranges)});
    return entries;
}

std::string Characteristics::definitionDigest(const Entry& entry) const {
    std::string text;
    const auto addLine = [&](std::initializer_list<uint64_t> numbers) {
        for (const uint64_t number : numbers) text += std::to_string(number) + ':';
        text.back() = '\n';
    };
    addLine({uint64_t(noValues.definition()->byteOrder)});
    for (const MetaObject* const object : withDependencies(*entry.object)) {
        const DataRef first = object->dataReference(defaultPosition, &noValues);
        const auto* const stored = object->as<EcuObject>();
        text += object->name().toUtf8() + '\n';
        addLine({first.startKey(), first.size, object->rawType(&noValues),
                 stored ? uint64_t(stored->resolvedEndianMode()) : 0, object->dimensionCount(&noValues),
                 capacityOf(*object), object->elementPadding(), object->isReadOnly(&noValues),
                 object->bitMask()});
        if (const auto* const string = object->as<EcuString>())
            text += "string:" + std::to_string(string->length()) + '\n';
    }
    for (const DataRef& range : entry.ranges) addLine({range.startKey(), range.size});
    return quor::toHex(quor::Sha256::of(text));
}

} // namespace quorcom
