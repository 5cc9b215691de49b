#pragma once

#include "setup/channels/unified_channel_model.h"
#include "setup/model/open_setup.h"
#include "setup/model/setup_undo_scope.h"

/// Makes all setups that are opened from now on have channels.
inline void plugInOnce() {
    static const bool isPlugged = (plugInChannels(), true);
    (void)isPlugged;
}

/// A new setup with an undo history, and with its channels.
struct ChannelSetup : OpenSetup {
    explicit ChannelSetup(uint16_t displayType = DISPLAY_JW24) : OpenSetup(plugged(displayType)) {}

    UnifiedChannelModel& channels = setup->part<UnifiedChannelModel>();

    UnifiedChannel& add(ChannelKind kind, const char* name) { return *channels.createChannel(kind, name); }
    quor::RCPtr<SetupItem> addItem(uint16_t tid, const char* name) {
        const SetupUndoScope scope(*setup, "Add item");
        const quor::RCPtr<SetupItem> item = info->appendItem(tid);
        item->setUtf8(VID_NAME, name);
        return item;
    }

  private:
    static uint16_t plugged(uint16_t displayType) {
        plugInOnce();
        return displayType;
    }
};
