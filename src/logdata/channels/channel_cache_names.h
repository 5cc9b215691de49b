#pragma once

#include "framework/base/string.h"

namespace qtr {

/// The digest by which caches know a text.
quor::String digestOfText(const quor::String& text);

/// Where the channels of a log keep their statistics, in the user's cache folder. Nothing is made here. Both
/// are empty for a log without a path.
quor::String cacheFolderFor(const quor::String& logPath);
quor::String cacheFileFor(const quor::String& logPath, const quor::String& channelName);

} // namespace qtr
