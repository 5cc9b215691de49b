#pragma once

#include "framework/base/string.h"

/// Begins this run's log, a file of its own in the folder of logs, and deletes old ones. The toolkit's
/// messages go into it too. Answers the file's path; empty when there can be none, and the program goes on
/// without.
quor::String startApplicationLog();
