#pragma once

#include "framework/base/string.h"

namespace qtr {

/// Returns a digest that caches use in place of the text.
quor::String digestOfText(const quor::String& text);

/// Returns the folder for the cache files of a log's channels; empty if the log has no path.
quor::String cacheFolderFor(const quor::String& logPath);
quor::String cacheFileFor(const quor::String& logPath, const quor::String& channelName);

} // namespace qtr
