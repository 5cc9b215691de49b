#pragma once

#include <vector>

#include "framework/models/model_proxy.h"
#include "framework/models/random_access_model.h"
#include "setup/channels/channel_filter_model.h"

/// Gives the channels of a list the columns of the page that shows it: their names, and what the page adds.
/// A `ChannelListPanel` sets the list.
class ChannelListProxy final : public quor::ModelAddTraits<quor::ModelProxyGet<ChannelFilterModel>,
                                                           quor::FieldTraitsColumns<UnifiedChannel*>> {
  public:
    using Column = quor::FieldTraitsColumn<UnifiedChannel*>;

    /// The title of the column with the names.
    explicit ChannelListProxy(const quor::String& title);

    /// Replaces all columns behind that of the names. They are never asked for a channel that is gone.
    void setFurtherColumns(std::vector<Column> further);

    bool isValid(const quor::ModelIndex& index) const override;
};
