#pragma once

#include "features/events/trigger_selector_ui.h"
#include "setup/panels/setup_watcher.h"
#include "widgets/windows/panel.h"

/// Shows and changes what triggers one effect on a channel on a page, as the editor of a row among
/// properties.
class ChannelEventPropertyEditor final : public qwx::Panel {
  public:
    /// The caption names the dialog in which triggers are chosen.
    ChannelEventPropertyEditor(wxWindow* parent, Channel& channel, const quor::String& caption,
                               EventEffectCode effect, const quor::RCPtr<SetupItem>& page);

    TriggerSelectorUI selector;

  private:
    const quor::GuardedPtr<Channel> target;
    SetupWatcher watcher;
};
