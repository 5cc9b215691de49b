#pragma once

#include "setup/channels/channel_filter_model.h"
#include "setup/channels/logic_terms.h"
#include "setup/model/setup_item.h"
#include "widgets/properties/cell_editors.h"

/// The options of a cell in which the user chooses a channel.
struct ChannelChoice {
    ChannelFilterWord filter = ChannelFlag::Numeric;
    bool offersNone = true;
    /// A channel that isn't offered, usually that of the row itself.
    quor::RCPtr<SetupItem> excluded = {};
    /// The missing channel that the cell shows, if there is one.
    std::optional<LostChannel> lost = {};
};

/// Returns the text of a cell for its channel: the name and the units, as its editor shows them.
quor::String channelCellText(const quor::RCPtr<SetupItem>& channel, const std::optional<LostChannel>& lost);

/// Creates the editor of a cell that holds a channel. Editors for other values are in
/// widgets/properties/cell_editors.h. The setter gets the item of the chosen channel, or null for none.
wxWindow* createChannelEdit(const quor::FieldTraitsEditorParams& cell, Setup& setup,
                            const quor::RCPtr<SetupItem>& channel,
                            quor::CellSetter<quor::RCPtr<SetupItem>> set, const ChannelChoice& choice = {});
