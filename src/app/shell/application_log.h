#pragma once

#include "framework/base/string.h"

/// Starts the log of this run in a new file, and deletes old logs. Returns the file's path; empty if no file
/// can be written.
quor::String startApplicationLog();
