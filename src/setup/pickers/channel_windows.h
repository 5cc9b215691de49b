#pragma once

#include <cstdint>
#include <functional>

#include "framework/base/rc_object.h"
#include "framework/base/string.h"

class Channel;
class Setup;
class SetupItem;
class UnifiedChannel;
class wxWindow;

namespace qwx {
class Dialog;
}

/// Windows for channels that other parts of the program have, and plug in at its start. Without them, nothing
/// offers them.
struct ChannelWindows {
    /// Lets the user add a logic channel. Null when the user has cancelled.
    std::function<UnifiedChannel*(wxWindow* parent, Setup& setup)> addLogicChannel;
    /// Shows what a channel reacts to on a page. The option is one of the selector's own.
    std::function<wxWindow*(wxWindow* parent, Channel& channel, const quor::String& caption, uint8_t option,
                            const quor::RCPtr<SetupItem>& page)>
        createTriggerSelector;
    /// Edits the conversion of a CAN signal's channel. It isn't shown yet, and destroys itself when it ends.
    std::function<qwx::Dialog*(wxWindow* parent, UnifiedChannel& channel, const quor::String& title)>
        createScalingDialog;
};

ChannelWindows& channelWindows();
