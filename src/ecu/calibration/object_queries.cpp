#include "ecu/calibration/object_queries.h"

#include <algorithm>

#include "ecu/calibration/characteristics.h"
#include "ecu/model/address_ranges.h"
#include "ecu/model/qin.h"

namespace quorcom {

namespace {

template <class Test>
bool isAnyElement(const EcuObject& object, const ICalibration& calibration, Test passes) {
    const Dimensions shape = object.shape(&calibration);
    for (uint32_t element = 0, count = shape.product(); element < count; ++element)
        if (passes(shape.offsetToAxes(element, IndexMode::LastVariesFastest))) return true;
    return false;
}

bool hasElementIn(const EcuObject& object, const DataRef& range, const ICalibration& calibration) {
    const bool hasGaps = object.elementPadding() != 0 || object.hasStaticLayout();
    if (!hasGaps) return object.elementCount(&calibration) != 0;
    return isAnyElement(object, calibration, [&](const Dimensions& position) {
        return object.dataReference(position, &calibration).overlaps(range);
    });
}

} // namespace

std::vector<const EcuObject*> dataObjectsAt(const ICalibration& calibration, const DataRef& range) {
    std::vector<const EcuObject*> found;
    if (!calibration.definition()) return found;
    for (const EcuObject* const object : calibration.definition()->objectsAt(range))
        if (object->kind() >= ItemKind::Option && object->kind() <= ItemKind::Map &&
            hasElementIn(*object, range, calibration))
            found.push_back(object);
    return found;
}

std::vector<const EcuObject*> objectsIn(const ICalibration& calibration, const AddressRangeSet& bytes) {
    std::vector<const EcuObject*> found;
    Qin* const definition = calibration.definition();
    if (!definition) return found;
    const Characteristics characteristics(*definition);
    const auto isAmong = [&](const DataRef& range) { return bytes.overlaps(range); };
    for (const QinItem* const item : definition->objects()) {
        const auto* const object = item->as<EcuObject>();
        if (!object || (definition->fromA2l && object->flags.excluded)) continue;
        if (isAmong(object->dataRange(&calibration)) ||
            (characteristics.contains(*object) &&
             std::ranges::any_of(characteristics.rangesOf(*object), isAmong)))
            found.push_back(object);
    }
    return found;
}

bool isUnchangedBitField(const EcuObject& object, const ICalibration& calibration) {
    return object.bitMask() != 0 && !isAnyElement(object, calibration, [&](const Dimensions& position) {
               const auto [raw, isValid] =
                   calibration.readReferenceRaw(object.dataReference(position, &calibration));
               return !isValid || object.decodeRaw(raw) != object.readRaw(position, &calibration).value;
           });
}

} // namespace quorcom
