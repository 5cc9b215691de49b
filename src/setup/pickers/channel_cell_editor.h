#pragma once

#include "setup/channels/channel_filter_model.h"
#include "setup/channels/logic_terms.h"
#include "setup/model/setup_item.h"
#include "widgets/properties/cell_editors.h"

/// What the user can choose in a cell.
struct ChannelChoice {
    ChannelFilterWord filter = ChannelFlag::Numeric;
    bool offersNone = true;
    /// The item of a channel that isn't offered, mostly the row's own.
    quor::RCPtr<SetupItem> excluded = {};
    /// What the cell shows in place of a channel that is gone.
    std::optional<LostChannel> lost = {};
};

/// What a cell shows for its channel: the same as its editor, with the units in which limits are told.
quor::String channelCellText(const quor::RCPtr<SetupItem>& channel, const std::optional<LostChannel>& lost);

/// The editor of a cell that holds a channel, as those of widgets/properties/cell_editors.h. The setter gets
/// the item of the chosen channel's member that the filter admits, or null for none.
wxWindow* createChannelEdit(const quor::FieldTraitsEditorParams& cell, Setup& setup,
                            const quor::RCPtr<SetupItem>& channel,
                            quor::CellSetter<quor::RCPtr<SetupItem>> set, const ChannelChoice& choice = {});
