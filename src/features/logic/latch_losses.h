#pragma once

#include "framework/base/string_list.h"

class SetupItemAdaptor;
struct DisplayTypeInfo;

/// Collects the logic channels whose latch or latch timeout another display doesn't support.
class LatchLosses {
  public:
    LatchLosses(const DisplayTypeInfo& from, const DisplayTypeInfo& to) : from(from), to(to) {}

    /// Removes from the channel's copy the settings that the other display doesn't support.
    void add(const SetupItemAdaptor& channel, SetupItemAdaptor copy);
    /// Returns messages for the user.
    quor::StringList texts() const;

  private:
    const DisplayTypeInfo &from, &to;
    quor::StringList latches, timeouts; // the names of the channels
};
