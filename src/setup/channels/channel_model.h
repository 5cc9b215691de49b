#pragma once

#include "framework/models/random_access_model.h"
#include "setup/channels/channel.h"

/// One column with the channels' names.
class ChannelModelTraits : public quor::FieldTraitsColumns<quor::GuardedPtr<Channel>> {
  public:
    ChannelModelTraits();
};

/// A list of channels that somebody has chosen. The row of a channel that is gone is empty.
using ChannelModel = quor::DequeModel<quor::GuardedPtr<Channel>, ChannelModelTraits>;
