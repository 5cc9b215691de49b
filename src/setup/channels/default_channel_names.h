#pragma once

#include <functional>
#include <map>
#include <set>

#include "framework/base/string.h"
#include "setup/model/new_channels.h"

/// Finds the first free name for a new channel, such as "Channel 7". Remembers the names that were taken, to
/// be fast.
class DefaultChannelNames {
  public:
    quor::String firstFree(ChannelKind kind, const std::function<bool(const quor::String&)>& isTaken);
    /// Notes that a channel has given up this name.
    void release(const quor::String& name);

  private:
    struct Numbers {
        int next = 1;           // all lower numbers were taken
        std::set<int> released; // the numbers below `next` that may be free again
    };
    std::map<quor::String, Numbers> numbersByFormat;
};
