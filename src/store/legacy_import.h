#pragma once

#include <cstdint>

namespace Velmora5 {

class FileLink;
class TreeSession;

bool isLegacyLoggerFile(uint16_t fileType);

/// Replaces the session's tree by one logger with its channels, sensors and functions, as a file of the two
/// old generations holds them, and with what was recorded if there is any. Throws FileError for a damaged
/// file; the session then has what was read.
void importLegacyLoggerFile(TreeSession& session, const FileLink& link);

} // namespace Velmora5
