#pragma once

#include <list>

#include "features/channels/channel_editor_page.h"
#include "features/channels/page_controls.h"
#include "features/events/trigger_selector_ui.h"

/// The base of pages whose channel is changed by buttons and other channels. Below its values it has a row
/// for each effect.
class ChannelEditorPageTriggered : public ChannelEditorPage {
  protected:
    struct Trigger {
        const char* labelKey;
        EventEffectCode effect;
    };

    ChannelEditorPageTriggered(wxWindow* parent, const char* helpGroup);

    /// The last step in making the page.
    void layOut(qwx::SizerChain& values, std::initializer_list<Trigger> triggers);
    /// Leads to the page "Events".
    qwx::SizerChain createEventsLink();
    /// Fills the controls of a channel that is there.
    virtual void showValues() {}

    PageControls controls;

  private:
    void refresh() final;
    void followSetup() final;

    qwx::LabelDivider* triggersHeading = nullptr;
    std::list<TriggerSelectorUI> selectors;
};
