#pragma once

#include "features/channels/editor/channel_editor_page_triggered.h"

/// Edits what makes a channel hold the value of its input, and what lets it go on.
class ChannelEditorPageFreeze final : public ChannelEditorPageTriggered {
  public:
    explicit ChannelEditorPageFreeze(wxWindow* parent)
        : ChannelEditorPageTriggered(parent, "ChannelEditorPageFreeze") {
        qwx::SizerChain link = createEventsLink();
        layOut(link,
               {{"triggerStartLabel", EventEffectCode::Start}, {"triggerStopLabel", EventEffectCode::Stop}});
    }
};
