#pragma once

#include "framework/base/string_list.h"
#include "store/velmora5.h"

// A snapshot stores the cells of characteristics in a calibration file. Cells are only restored if the
// identity of the definition and the digest of the characteristic are still the same.

namespace quorcom {

class CalibrationMemory;
class ItemWriter;
class Qin;

/// Snapshots are stored among the settings of a file, with this name.
inline constexpr const char* snapshotName = "__quor_characteristic_snapshot_v1";

/// Throws a StoreRefusal if the store refuses any data.
void writeSnapshot(const ItemWriter& root, Qin& definition, const CalibrationMemory& memory);
/// Returns messages about the data that wasn't restored.
quor::StringList readSnapshot(Velmora5::ItemHandle root, Qin& definition, CalibrationMemory& memory);

} // namespace quorcom
