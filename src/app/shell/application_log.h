#pragma once

#include "framework/base/string.h"

/// Starts the log of this run in a new file of the log folder, and deletes old logs. The log also gets the
/// toolkit's messages. Returns the file's path. If no file can be written, returns an empty path, and the
/// program runs without a log.
quor::String startApplicationLog();
