#pragma once

#include "setup/panels/setup_watcher.h"
#include "widgets/inputs/button_edit.h"

class Channel;

namespace qwx {
class Dialog;
}

/// Shows the kind of conversion of a CAN signal's channel. Its button opens a dialog to edit the conversion.
/// The dialog isn't modal, and stays open when the picker is destroyed.
class ChannelScalingPicker final : public qwx::ButtonEdit {
  public:
    /// The channel may be null. The title is that of the dialog.
    ChannelScalingPicker(wxWindow* parent, Channel* channel, const quor::String& title);

    /// Returns the text that the picker shows.
    static quor::String conversionText(Channel* channel);

  private:
    void openDialog();

    const quor::GuardedPtr<Channel> channel;
    const quor::String title;
    quor::GuardedPtr<qwx::Dialog> dialog;
    SetupWatcher watcher;
};
