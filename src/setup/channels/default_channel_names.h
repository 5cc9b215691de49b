#pragma once

#include <functional>
#include <map>
#include <set>

#include "framework/base/string.h"
#include "setup/model/new_channels.h"

/// Finds the first free name for a new channel, "Channel 7", without trying again all that were taken.
class DefaultChannelNames {
  public:
    quor::String firstFree(ChannelKind kind, const std::function<bool(const quor::String&)>& isTaken);
    /// A channel has given up its name.
    void release(const quor::String& name);

  private:
    struct Numbers {
        int next = 1;           // all below were found taken
        std::set<int> released; // of those, what may be free again
    };
    std::map<quor::String, Numbers> numbersByFormat;
};
