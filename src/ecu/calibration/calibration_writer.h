#pragma once

#include <vector>

#include "ecu/calibration/log_map_data.h"
#include "framework/base/string_list.h"
#include "store/velmora5.h"

namespace quorcom {

class Calibration;

/// Writes a calibration into an empty root item. The same data always gives the same file. If a log map can't
/// be written completely, the reason is added to `messages`. Throws a StoreRefusal if the store refuses any
/// data.
void writeCalibration(Velmora5::ItemHandle root, const Calibration& calibration,
                      const std::vector<LogMapRecords::Record*>& logMaps, quor::StringList& messages);

} // namespace quorcom
