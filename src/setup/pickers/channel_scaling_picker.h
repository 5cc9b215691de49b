#pragma once

#include "setup/panels/setup_watcher.h"
#include "widgets/inputs/button_edit.h"

class Channel;

namespace qwx {
class Dialog;
}

/// Names the kind of conversion that the channel of a CAN signal has, and opens the window in which it is
/// edited. That window isn't modal, and stays when the picker goes.
class ChannelScalingPicker final : public qwx::ButtonEdit {
  public:
    /// The channel may be null. The title is that of the window.
    ChannelScalingPicker(wxWindow* parent, Channel* channel, const quor::String& title);

    /// What the picker shows; also for cells that aren't being edited.
    static quor::String conversionText(Channel* channel);

  private:
    void openDialog();

    const quor::GuardedPtr<Channel> channel;
    const quor::String title;
    quor::GuardedPtr<qwx::Dialog> dialog;
    SetupWatcher watcher;
};
