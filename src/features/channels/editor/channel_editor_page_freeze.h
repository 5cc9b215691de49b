#pragma once

#include "features/channels/editor/channel_editor_page_triggered.h"

/// Edits which events make a channel keep its value, and which make it follow its input again.
class ChannelEditorPageFreeze final : public ChannelEditorPageTriggered {
  public:
    explicit ChannelEditorPageFreeze(wxWindow* parent)
        : ChannelEditorPageTriggered(parent, "ChannelEditorPageFreeze") {
        qwx::SizerChain link = createEventsLink();
        layOut(link,
               {{"triggerStartLabel", EventEffectCode::Start}, {"triggerStopLabel", EventEffectCode::Stop}});
    }
};
