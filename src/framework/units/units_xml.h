#pragma once

#include "framework/base/string.h"

namespace quor {
class Archive;
}

namespace quor::units {

class UnitsModel;

/// Returns the quantities and units as an XML text.
String writeUnitsXml(const UnitsModel& units);
/// Adds the quantities of a text that `writeUnitsXml` has written. Missing factors are unknown until a
/// UnitSystem computes them.
void readUnitsXml(UnitsModel& units, const String& text);

/// Stores or loads the quantities, in the current element of any structured archive.
void serialize(Archive& archive, UnitsModel& units);

} // namespace quor::units
