#pragma once

#include "setup/channels/channel_filter.h"

class Properties;

namespace ChannelFilter {

/// Adds the properties for the settings of a kind of filter. They write to `params`, and not to the setup.
/// `params` must have an item, and must outlive the properties.
void defineProperties(const Type& type, Params& params, Properties& properties);

} // namespace ChannelFilter
