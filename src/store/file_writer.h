#pragma once

#include <cstdint>
#include <string>

#include "store/velmora5.h"

namespace Velmora5 {

class TreeSession;

/// Writes the session's tree, or one item of it, and answers an error code or throws. A named file is
/// replaced as a whole or stays as it was. A session that reads its values from that file goes on with the
/// new one.
uint32_t saveFile(TreeSession& session, const VM5_FileParams& target);
/// How many bytes that takes.
uint64_t savedSize(TreeSession& session, const VM5_FileParams& target);

/// Where new contents of files are written until they are whole; empty for the system's own folder. May be
/// called from any thread.
void setTemporaryFolder(std::string utf8Folder);

} // namespace Velmora5
