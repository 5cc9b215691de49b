#pragma once

#include <initializer_list>

#include "setup/channels/channel_setup.h"
#include "setup/predefined/predefined_channel_builder.h"
#include "support/edit_checks.h"

/// A new setup, as the program creates it, with pages, predefined channels and an empty undo history. It has
/// `setup`, `info`, `history` and `channels`, and `add` creates a channel.
///
///     class LapTimes : public WindowTest, protected NewSetup {
///       protected:
///         LapTimes() : NewSetup(DISPLAY_JW24, {plugInLapTiming}) {}
///     };
///
/// Plug-ins stay for the rest of the process. Plugging one in again does nothing.
struct NewSetup : ChannelSetup {
    using PlugIns = std::initializer_list<void (*)()>;

    /// `plugIns` are the functions that the test needs, such as `plugInFonts`.
    explicit NewSetup(uint16_t displayType = DISPLAY_JW24, PlugIns plugIns = {})
        : ChannelSetup((plugIn(plugIns), displayType)) {}

  private:
    static void plugIn(PlugIns plugIns) {
        plugInPredefinedChannels();
        plugInChannels();
        for (const auto each : plugIns) each();
    }
};
