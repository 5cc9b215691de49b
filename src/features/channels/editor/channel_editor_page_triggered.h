#pragma once

#include <list>

#include "features/channels/channel_editor_page.h"
#include "features/channels/page_controls.h"
#include "features/events/trigger_selector_ui.h"

/// The base of pages for channels that buttons and other channels change.
class ChannelEditorPageTriggered : public ChannelEditorPage {
  protected:
    struct Trigger {
        const char* labelKey;
        EventEffectCode effect;
    };

    ChannelEditorPageTriggered(wxWindow* parent, const char* helpGroup);

    /// Puts the values above a row of triggers for each effect. To be called once, in the constructor.
    void layOut(qwx::SizerChain& values, std::initializer_list<Trigger> triggers);
    /// Makes a link that opens the page "Events".
    qwx::SizerChain createEventsLink();
    /// Fills the controls. Only called if there is a channel.
    virtual void showValues() {}

    PageControls controls;

  private:
    void refresh() final;
    void followSetup() final;

    qwx::LabelDivider* triggersHeading = nullptr;
    std::list<TriggerSelectorUI> selectors;
};
