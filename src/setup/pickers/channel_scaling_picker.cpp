/*
 * Shows a channel's kind of conversion as read-only text, with a button that opens the dialog to
 * edit it. The text isn't taken from the dialog: the watcher reads it again from the channel when
 * it reports a change. The channel is held by a guarded pointer, and without it the button opens
 * no new dialog.
 */
#include "setup/pickers/channel_scaling_picker.h"

#include "setup/channels/channel_sensors.h"
#include "setup/channels/unified_channel.h"
#include "setup/pickers/channel_windows.h"
#include "setup/sensors/sensor_types.h"
#include "widgets/buttons/button.h"
#include "widgets/frames/dialog.h"
#include "widgets/grid/next_row.h"
#include "widgets/windows/run_guarded.h"

ChannelScalingPicker::ChannelScalingPicker(wxWindow* parent, Channel* channel, const quor::String& title)
    : ButtonEdit(parent, conversionText(channel), "...", wxTE_READONLY), channel(channel), title(title) {
    button->clicked.connect(this, [this] { runGuarded(this, [this] { openDialog(); }); });
    watcher.changed.connect(this, [this] { setText(conversionText(this->channel.get())); });
    if (channel) watcher.watch(&channel->getSetup());
}

quor::String ChannelScalingPicker::conversionText(Channel* channel) {
    // The dialog edits the whole channel, and not only one member.
    if (channel && channel->unifiedChannel()) channel = channel->unifiedChannel();
    return scalingKindName(channel ? scalingKindOfChannel(*channel->item()) : ScalingKind::None);
}

void ChannelScalingPicker::openDialog() {
    // An open dialog is shown and raised again, so repeated clicks don't create a second one.
    if (!dialog || dialog->hasEnded()) {
        UnifiedChannel* const edited = channel ? channel->unifiedChannel() : nullptr;
        const auto& create = channelWindows().createScalingDialog;
        if (!edited || !create) return;
        // The picker's parent owns the window, which lets it outlive the picker.
        dialog = create(GetParent(), *edited, title);
        dialog->cancelled.connect(this, [this] { qwx::endEditSoon(*this); });
    }
    dialog->Show();
    dialog->Raise();
}
