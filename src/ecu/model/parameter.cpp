/*
 * Adds a link to a map to what `ComType` provides, both as a dependency and as a stored field.
 */
#include "ecu/model/parameter.h"

#include <stdexcept>

#include "ecu/archive/qin_archive.h"
#include "ecu/model/map.h"
#include "ecu/model/qin.h"

namespace quorcom {

const MetaObject* Parameter::getDependency(int index, const ICalibration* calibration) const {
    if (index > 3) throw std::out_of_range("Channel::getDependency");
    // The link counts from 1: 5 means the map at index 4.
    return index == 3 ? itemAt<Map>(definition(), linkedMapIndex - 1)
                      : ComType::getDependency(index, calibration);
}

void Parameter::serialize(QinArchive& archive) {
    ComType::serialize(archive);
    archive.serialize(linkedMapIndex, parameterFlag);
}

void Parameter::serializeOwnFields(QinArchive& archive) {
    archive.serialize(linkedMapIndex);
    // Older archives have no flag, so loading one leaves the member as it was.
    if (archive.isFrom(QinVersion::V3_12)) archive.serialize(parameterFlag);
}

void Parameter::writeOwnFixedFields(QinArchive& archive) {
    archive.serialize(linkedMapIndex);
    ComType::writeOwnFixedFields(archive);
}

} // namespace quorcom
