#pragma once

#include "framework/base/string.h"

namespace quor {
class Archive;
}

namespace quor::units {

class UnitsModel;

/// The quantities and units that a user or an ECU definition adds, as an XML text. Its root element is
/// "units".
String writeUnitsXml(const UnitsModel& units);
/// Adds the quantities of such a text behind those that are there. Factors that it leaves out are unknown
/// until a UnitSystem derives them. What is read before a failure stays; a text that is no XML fails before
/// anything is read.
void readUnitsXml(UnitsModel& units, const String& text);

/// Moves the quantities inside the current element of any structured archive.
void serialize(Archive& archive, UnitsModel& units);

} // namespace quor::units
