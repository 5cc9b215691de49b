#pragma once

#include <cstdint>

#include "store/velmora5.h"

namespace Velmora5 {

class TreeSession;

/// The most levels of items that a file may have, the root included.
inline constexpr int mostLevels = 1000;

/// Replaces the session's tree by that of a file. Returns an error code, or throws. If reading fails, the
/// session may have a part of the new tree.
uint32_t openFile(TreeSession& session, const VM5_FileParams& source);

} // namespace Velmora5
