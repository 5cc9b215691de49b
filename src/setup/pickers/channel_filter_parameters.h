#pragma once

#include "setup/channels/channel_filter.h"

class Properties;

namespace ChannelFilter {

/// Adds what can be set for filters of a kind. The properties write into the parameters, which must outlive
/// them, and not into the setup. The parameters need an item.
void defineProperties(const Type& type, Params& params, Properties& properties);

} // namespace ChannelFilter
