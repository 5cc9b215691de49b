#pragma once

#include <functional>

class Setup;
class UnifiedChannel;
class wxWindow;

/// Windows for channels that other parts of the program have, and plug in at its start. Without them, nothing
/// offers them.
struct ChannelWindows {
    /// Lets the user add a logic channel. Null when the user has cancelled.
    std::function<UnifiedChannel*(wxWindow* parent, Setup& setup)> addLogicChannel;
};

ChannelWindows& channelWindows();
