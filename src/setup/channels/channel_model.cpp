/*
 * Sets up one column that reads the channel's name on request, after checking the guarded pointer
 * for null.
 */
#include "setup/channels/channel_model.h"

#include "framework/base/translate.h"

ChannelModelTraits::ChannelModelTraits() {
    Column& name = columns.emplace_back();
    name.text = quor::translate("Channel");
    name.textGetter = [](const quor::GuardedPtr<Channel>& channel) {
        return channel ? channel->name() : quor::String();
    };
}
