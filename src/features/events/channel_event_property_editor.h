#pragma once

#include "features/events/trigger_selector_ui.h"
#include "setup/panels/setup_watcher.h"
#include "widgets/windows/panel.h"

/// Edits what triggers an effect on a channel while a page is shown.
class ChannelEventPropertyEditor final : public qwx::Panel {
  public:
    /// `caption` is used in the title of the dialog that edits the triggers.
    ChannelEventPropertyEditor(wxWindow* parent, Channel& channel, const quor::String& caption,
                               EventEffectCode effect, const quor::RCPtr<SetupItem>& page);

    TriggerSelectorUI selector;

  private:
    const quor::GuardedPtr<Channel> target;
    SetupWatcher watcher;
};
