#pragma once

#include <cstdint>

#include "store/velmora5.h"

namespace Velmora5 {

class TreeSession;

/// How deep items of a file may lie within each other, the root included.
inline constexpr int mostLevels = 1000;

/// Replaces the session's tree by that of a file, and answers an error code or throws. When the tree itself
/// can't be read to its end, the session has what was read; when it isn't even reached, all stays as it was
/// but for the file type.
uint32_t openFile(TreeSession& session, const VM5_FileParams& source);

} // namespace Velmora5
