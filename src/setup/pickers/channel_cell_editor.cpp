/*
 * Provides the text and the editor of a table cell that holds a channel. Both take a missing
 * channel into account, and the editor passes the user's choice to the cell's setter through a
 * writer.
 */
#include "setup/pickers/channel_cell_editor.h"

#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/pickers/channel_picker.h"
#include "widgets/grid/next_row.h"

using quor::RCPtr;

quor::String channelCellText(const RCPtr<SetupItem>& channel, const std::optional<LostChannel>& lost) {
    if (lost) return lostChannelText(lost);
    // An item that isn't a channel shows its own name, and null shows an empty text.
    SetupChannel* const member = channelOfItem(channel);
    if (!member) return channel ? channel->getString(VID_NAME) : quor::String();
    const UnifiedChannel* const shown = member->unifiedChannel();
    return shown ? shown->label() : member->displayName();
}

wxWindow* createChannelEdit(const quor::FieldTraitsEditorParams& cell, Setup& setup,
                            const RCPtr<SetupItem>& channel, quor::CellSetter<RCPtr<SetupItem>> set,
                            const ChannelChoice& choice) {
    auto* const picker = choice.offersNone ? new ChannelPicker(cell.parent)
                                           : new ChannelPicker(cell.parent, ChannelPicker::WithoutNone);
    if (choice.excluded) picker->setExcludedChannel(channelOfItem(choice.excluded));
    picker->setModel(setup.part<UnifiedChannelModel>().getChannelFilterModel(choice.filter));
    picker->setChannelItem(channel, choice.lost);
    // The writer is connected last, as `setChannelItem` also emits `channelChanged`.
    const auto shown = choice.lost ? std::nullopt : std::optional(channel);
    // With a lost channel the writer gets an empty optional. That differs from an optional holding
    // null, which says that the cell shows no channel.
    const quor::CellWriter<RCPtr<SetupItem>> writer(cell, shown, std::move(set));
    // `offersNone` is copied because the connection outlives the reference `choice`.
    picker->channelChanged.connect([picker, writer, offersNone = choice.offersNone] {
        const SetupChannel* const member = picker->matchingMember();
        // Null is written only if none is offered and the picker is empty. A chosen channel
        // without a matching member writes nothing.
        if (member || (offersNone && !picker->channel())) writer.confirm(member ? member->item() : nullptr);
    });
    if (cell.traits->closeAfterEdit) qwx::endEditWhenConfirmed(*picker); // even if the choice changes nothing
    return picker;
}
