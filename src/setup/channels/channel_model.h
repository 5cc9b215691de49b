#pragma once

#include "framework/models/random_access_model.h"
#include "setup/channels/channel.h"

/// A single column with the names of the channels.
class ChannelModelTraits : public quor::FieldTraitsColumns<quor::GuardedPtr<Channel>> {
  public:
    ChannelModelTraits();
};

/// A list of chosen channels. If a channel has been removed, its row is empty.
using ChannelModel = quor::DequeModel<quor::GuardedPtr<Channel>, ChannelModelTraits>;
