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

/// Functions that create windows for channels. Other parts of the program set them at its start. If a
/// function isn't set, the program doesn't offer its window.
struct ChannelWindows {
    /// Lets the user add a logic channel, and returns it. Null if the user has cancelled.
    std::function<UnifiedChannel*(wxWindow* parent, Setup& setup)> addLogicChannel;
    /// Creates a window that shows what a channel triggers on a page. `option` is an EventEffectCode.
    std::function<wxWindow*(wxWindow* parent, Channel& channel, const quor::String& caption, uint8_t option,
                            const quor::RCPtr<SetupItem>& page)>
        createTriggerSelector;
    /// Creates a dialog for the conversion of a CAN signal's channel. The caller must show it. It destroys
    /// itself when it is closed.
    std::function<qwx::Dialog*(wxWindow* parent, UnifiedChannel& channel, const quor::String& title)>
        createScalingDialog;
};

ChannelWindows& channelWindows();
