#pragma once

#include "ecu/calibration/calibration_details.h"
#include "ecu/model/ecu_identity.h"
#include "framework/base/string_list.h"
#include "store/velmora5.h"

// The parts of a calibration's file, each from its root. What doesn't fit the definition is added to the
// messages.

namespace quorcom {

class ICalibration;
class LogMapRecords;
class Qin;
class RegionImages;

/// As an item tells it, by its name and version where it has nothing else.
EcuIdentity identityOfItem(Velmora5::ItemHandle item);
/// That of its definition; empty when it tells none.
EcuIdentity readIdentity(Velmora5::ItemHandle root);
/// Throws a CalibrationException when it names a maker other than this program's.
void requireAcceptedVendor(Velmora5::ItemHandle root);
CalibrationDetails readCalibrationDetails(Velmora5::ItemHandle root);
/// Fills data, reference and states by addresses. In old files a region is found by its name, and only one
/// that stays unfilled by its position.
void readRegions(Velmora5::ItemHandle root, const Qin& definition, RegionImages& images,
                 quor::StringList& messages);
/// One that the definition lacks is made from what the file tells of it.
void readLogMaps(Velmora5::ItemHandle root, const ICalibration& calibration, LogMapRecords& records,
                 quor::StringList& messages);

} // namespace quorcom
