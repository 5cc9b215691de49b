#pragma once

#include "framework/base/string.h"

namespace quor {
class Archive;
}

namespace quor::units {

class UnitsModel;

/// Returns the quantities and units of a user or an ECU definition as an XML text. Its root element is
/// "units".
String writeUnitsXml(const UnitsModel& units);
/// Reads a text that `writeUnitsXml` has written, and adds its quantities behind the present ones. Factors
/// that are missing in the text are unknown until a UnitSystem computes them. After a failure, everything
/// that was read before stays. If the text is no XML, nothing is read.
void readUnitsXml(UnitsModel& units, const String& text);

/// Stores or loads the quantities, in the current element of any structured archive.
void serialize(Archive& archive, UnitsModel& units);

} // namespace quor::units
