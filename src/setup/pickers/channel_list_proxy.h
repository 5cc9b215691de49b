#pragma once

#include <vector>

#include "framework/models/model_proxy.h"
#include "framework/models/random_access_model.h"
#include "setup/channels/channel_filter_model.h"

/// A table of channels with a column for the names, and further columns that a page adds. A
/// `ChannelListPanel` sets the list of channels.
class ChannelListProxy final : public quor::ModelAddTraits<quor::ModelProxyGet<ChannelFilterModel>,
                                                           quor::FieldTraitsColumns<UnifiedChannel*>> {
  public:
    using Column = quor::FieldTraitsColumn<UnifiedChannel*>;

    /// The title is that of the column with the names.
    explicit ChannelListProxy(const quor::String& title);

    /// Replaces all columns after the names. Their functions are never called for a removed channel.
    void setFurtherColumns(std::vector<Column> further);

    bool isValid(const quor::ModelIndex& index) const override;
};
