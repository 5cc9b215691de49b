#pragma once

#include "framework/base/string_list.h"

class SetupItemAdaptor;
struct DisplayTypeInfo;

/// Logic channels that don't stay on for as long on another display as they do on theirs.
class LatchLosses {
  public:
    LatchLosses(const DisplayTypeInfo& from, const DisplayTypeInfo& to) : from(from), to(to) {}

    /// Takes from the channel's copy what nobody would see there. Of other kinds of channels it takes no
    /// notice.
    void add(const SetupItemAdaptor& channel, SetupItemAdaptor copy);
    /// For the user.
    quor::StringList texts() const;

  private:
    const DisplayTypeInfo &from, &to;
    quor::StringList latches, timeouts; // the names of the channels
};
