#pragma once

#include <vector>

namespace quorcom {

class AddressRangeSet;
class EcuObject;
class ICalibration;
struct DataRef;

// They find objects of a calibration's definition, in its order; none without one.

/// The parameters, options, tables and maps that have an element in the range.
std::vector<const EcuObject*> dataObjectsAt(const ICalibration& calibration, const DataRef& range);
/// Those that have one of the bytes. A characteristic also has the bytes of what it depends on.
std::vector<const EcuObject*> objectsIn(const ICalibration& calibration, const AddressRangeSet& bytes);
/// Whether an object that has only some bits of its bytes has them as they were loaded.
bool isUnchangedBitField(const EcuObject& object, const ICalibration& calibration);

} // namespace quorcom
