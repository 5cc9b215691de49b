#include "ecu/model/com_array.h"

#include <algorithm>

#include "ecu/archive/qin_archive.h"
#include "ecu/model/region.h"

namespace quorcom {

namespace {

constexpr uint64_t mostCellsOutsideRegions = 0x100000;

} // namespace

ComArray::ComArray(uint32_t dimensionCount, Qin* definition, String name, const DataRef& dataRef)
    : ComType(definition, std::move(name), dataRef), axes(dimensionCount, Axis(definition)) {
    for (Axis& axis : axes) axis.setOwner(this);
}

ComArray::ComArray(const ComArray& other) : ComType(other), axes(other.axes) {
    for (Axis& axis : axes) axis.setOwner(this);
}

uint32_t ComArray::roomFor(const Axis& axis, const ICalibration* calibration) const {
    uint64_t room = mostCellsOutsideRegions;
    if (const Region* const around = region()) {
        const DataRef& first = storage().dataRef;
        const uint64_t bytes = uint64_t(around->endRef.address) + around->endRef.size - first.address;
        room = (bytes + elementPadding()) / std::max<uint64_t>(uint64_t(first.size) + elementPadding(), 1);
    }
    for (const Axis& other : axes) {
        // If both axes ask for room, the second one gets what the first one leaves.
        const bool asksToo = other.settings().usesSizeOption() && other.allocatedSize() == 0;
        if (&other == &axis || (asksToo && &other > &axis)) continue;
        room /= std::max(other.elementCount(calibration), 1U);
    }
    return uint32_t(std::min<uint64_t>(room, UINT32_MAX));
}

void ComArray::setDefinition(Qin* definition) {
    ComType::setDefinition(definition);
    for (Axis& axis : axes) axis.setDefinition(definition);
}

int ComArray::dependencyCount(const ICalibration* calibration) const {
    int count = ComType::dependencyCount(calibration);
    for (const Axis& axis : axes) count += axis.dependencyCount(calibration);
    return count;
}

const MetaObject* ComArray::getDependency(int index, const ICalibration* calibration) const {
    int first = ComType::dependencyCount(calibration);
    if (index < first) return ComType::getDependency(index, calibration);
    for (const Axis& axis : axes) {
        if (index - first < axis.dependencyCount(calibration))
            return axis.getDependency(index - first, calibration);
        first += axis.dependencyCount(calibration);
    }
    return nullptr;
}

void ComArray::writeUserScalarIndexes(QinArchive& archive) const {
    archive.writeValue<int32_t>(userScalarIndex());
    for (const Axis& axis : axes) archive.writeValue<int32_t>(axis.settings().userScalarIndex);
}

} // namespace quorcom
