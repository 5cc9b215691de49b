#pragma once

#include "features/channels/channel_editor_page.h"
#include "features/channels/page_controls.h"
#include "setup/pickers/channel_input_sources.h"

/// Edits a channel that reacts when any of its inputs changes, and reverts after a time.
class ChannelEditorPageOnChange final : public ChannelEditorPage {
  public:
    explicit ChannelEditorPageOnChange(wxWindow* parent);

  private:
    void refresh() override;
    void followSetup() override;
    qwx::DoubleEdit* createTimeEdit(const char* key, uint16_t vid, const char* stepName);

    PageControls controls{this, "ChannelEditorPageOnChange"};
    qwx::DoubleEdit* const revertTimeout;
    qwx::DoubleEdit* const initialDelay;
    ChannelInputSourcesEditor inputs;
};
