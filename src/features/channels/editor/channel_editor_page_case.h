#pragma once

#include "features/channels/channel_editor_page.h"
#include "features/channels/page_controls.h"

class CaseChannelModel;
class ItemTable;

/// Edits the conditions of a case channel, and its value for each.
class ChannelEditorPageCase final : public ChannelEditorPage {
  public:
    explicit ChannelEditorPageCase(wxWindow* parent);

  private:
    void refresh() override;
    void followSetup() override;
    CaseChannelModel& model() const;
    std::vector<quor::RCPtr<SetupItem>> askAndAdd();

    PageControls controls{this, "ChannelEditorPageCase"};
    ItemTable* const table;
};
