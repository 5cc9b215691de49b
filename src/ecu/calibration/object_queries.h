#pragma once

#include <vector>

namespace quorcom {

class AddressRangeSet;
class EcuObject;
class ICalibration;
struct DataRef;

// The first two functions find objects of a calibration's definition, in its order. Without a definition,
// they find none.

/// Returns the parameters, options, tables and maps that have an element in the range.
std::vector<const EcuObject*> dataObjectsAt(const ICalibration& calibration, const DataRef& range);
/// Returns the objects that have one of the bytes. For a characteristic, the bytes of everything on which it
/// depends are included.
std::vector<const EcuObject*> objectsIn(const ICalibration& calibration, const AddressRangeSet& bytes);
/// True if the object uses only some bits of its bytes, and these bits haven't changed since the calibration
/// was loaded.
bool isUnchangedBitField(const EcuObject& object, const ICalibration& calibration);

} // namespace quorcom
