#pragma once

#include <cstdint>

namespace Velmora5 {

class FileLink;
class TreeSession;

bool isLegacyLoggerFile(uint16_t fileType);

/// Replaces the session's tree by that of an old logger's file: one logger with its channels, sensors,
/// functions and recorded data. Throws FileError for a damaged file.
void importLegacyLoggerFile(TreeSession& session, const FileLink& link);

} // namespace Velmora5
