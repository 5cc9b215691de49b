/*
 * Holds the one shared set of window functions, created at first use.
 */
#include "setup/pickers/channel_windows.h"

ChannelWindows& channelWindows() {
    static ChannelWindows windows;
    return windows;
}
