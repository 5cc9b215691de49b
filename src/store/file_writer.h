#pragma once

#include <cstdint>
#include <string>

#include "store/velmora5.h"

namespace Velmora5 {

class TreeSession;

/// Writes the session's tree, or one item of it. Returns an error code, or throws. A file that is given by
/// its name is replaced as a whole, or stays as it was.
uint32_t saveFile(TreeSession& session, const VM5_FileParams& target);
/// Returns how many bytes `saveFile` would write.
uint64_t savedSize(TreeSession& session, const VM5_FileParams& target);

/// Sets the folder for temporary files; empty for the system's own. May be called from any thread.
void setTemporaryFolder(std::string utf8Folder);

} // namespace Velmora5
