#pragma once

#include <vector>

#include "ecu/calibration/log_map_data.h"
#include "framework/base/string_list.h"
#include "store/velmora5.h"

namespace quorcom {

class Calibration;

/// Fills an empty root, in the name of this program. Equal data give equal files. Why a log map isn't whole
/// is added to the messages; what the store refuses throws a StoreRefusal.
void writeCalibration(Velmora5::ItemHandle root, const Calibration& calibration,
                      const std::vector<LogMapRecords::Record*>& logMaps, quor::StringList& messages);

} // namespace quorcom
