#pragma once

#include "framework/base/string_list.h"
#include "store/velmora5.h"

// The cells of characteristics in a calibration's file. They are stored with the identity of the definition
// and a digest of each characteristic, so that they come back only where they mean the same. Definitions that
// aren't made from A2L files have none.

namespace quorcom {

class CalibrationMemory;
class ItemWriter;
class Qin;

/// Among the settings of a file, this name is that of a snapshot.
inline constexpr const char* snapshotName = "__quor_characteristic_snapshot_v1";

/// Throws a StoreRefusal.
void writeSnapshot(const ItemWriter& root, Qin& definition, const CalibrationMemory& memory);
/// Answers what was left out, and why.
quor::StringList readSnapshot(Velmora5::ItemHandle root, Qin& definition, CalibrationMemory& memory);

} // namespace quorcom
