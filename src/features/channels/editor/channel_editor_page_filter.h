#pragma once

#include "features/channels/channel_editor_page.h"
#include "features/channels/page_controls.h"

class ChannelFilterListPanel;

/// Edits a channel that is a filter, and the filters before it.
class ChannelEditorPageFilter final : public ChannelEditorPage {
  public:
    explicit ChannelEditorPageFilter(wxWindow* parent);

  private:
    void refresh() override;

    PageControls controls{this, "ChannelEditorPageFilter"};
    ChannelFilterListPanel* const filters;
    quor::RCPtr<SetupItem> owner; // the owner of the filters
};
