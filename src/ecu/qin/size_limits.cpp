#include "ecu/qin/size_limits.h"

#include <algorithm>

#include "ecu/model/axis.h"
#include "ecu/model/qin.h"
#include "ecu/model/region.h"
#include "framework/serial/archive/archive_errors.h"

namespace quorcom {

namespace {

constexpr uint64_t mostCells = 0x100000;
// The limit for all regions together.
constexpr uint64_t mostBytes = 0x10000000;

bool holdsValues(const EcuObject& object) {
    return object.kind() != ItemKind::LogBuffer && object.kind() != ItemKind::String;
}

/// Returns the size of an axis, as far as it doesn't depend on a calibration.
uint64_t lengthOf(const Axis& axis) {
    const Axis::Settings& own = axis.settings();
    if (own.usesSizeOption()) return own.allocatedSize;
    // Only a calibration knows which table the option selects, and the table may be short.
    if (own.usesTable() && own.tableOptionIndex >= 0 && own.size <= mostCells) return 1;
    return axis.elementCount(nullptr);
}

bool hasTooManyCells(const QinItem& item) {
    uint64_t cells = 1;
    for (uint32_t index = 0; index < item.dimensionCount(nullptr); ++index) {
        const MetaObject* const dimension = item.dimension(index, nullptr);
        if (const Axis* const axis = dimension ? dimension->as<Axis>() : nullptr)
            cells *= std::max<uint64_t>(lengthOf(*axis), 1);
        if (cells > mostCells) return true;
    }
    return false;
}

bool isTooWide(const QinItem& item) {
    const auto* const object = item.as<EcuObject>();
    return object && holdsValues(*object) && object->storage().dataRef.hasAddress() &&
           object->storage().dataRef.size > EcuRaw::mostBytes;
}

} // namespace

void checkSizes(const Qin& definition) {
    uint64_t bytes = 0;
    bool isSound = true;
    for (const Region& region : definition.items<Region>()) {
        bytes += region.regionSize;
        isSound &= !region.hasChecksum() || region.endRef.size <= EcuRaw::mostBytes;
    }
    isSound &= bytes <= mostBytes;
    for (const QinItem* const item : definition.objects())
        isSound = isSound && !isTooWide(*item) && !hasTooManyCells(*item);
    if (!isSound) throw quor::ArchiveException(quor::translate("Archive appears to be corrupted"));
}

} // namespace quorcom
