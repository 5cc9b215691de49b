#pragma once

#include "ecu/calibration/calibration_details.h"
#include "ecu/model/ecu_identity.h"
#include "framework/base/string_list.h"
#include "store/velmora5.h"

// These functions read the parts of a calibration file from its root item. Data that doesn't fit the
// definition is reported in `messages`.

namespace quorcom {

class ICalibration;
class LogMapRecords;
class Qin;
class RegionImages;

/// Returns the identity in an item. If it has none, the identity consists of the item's name and version.
EcuIdentity identityOfItem(Velmora5::ItemHandle item);
/// Returns the identity of the file's definition, or an empty one if there is none.
EcuIdentity readIdentity(Velmora5::ItemHandle root);
/// Throws a CalibrationException if the file names a maker other than this program's.
void requireAcceptedVendor(Velmora5::ItemHandle root);
CalibrationDetails readCalibrationDetails(Velmora5::ItemHandle root);
/// Reads the data and the states of the regions. In old files, which have no addresses, regions are found by
/// name or position.
void readRegions(Velmora5::ItemHandle root, const Qin& definition, RegionImages& images,
                 quor::StringList& messages);
/// Reads the log maps. A log map that the definition doesn't have is created from its description in the
/// file.
void readLogMaps(Velmora5::ItemHandle root, const ICalibration& calibration, LogMapRecords& records,
                 quor::StringList& messages);

} // namespace quorcom
