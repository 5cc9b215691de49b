#pragma once

#include "features/channels/editor/channel_editor_page_triggered.h"
#include "widgets/inputs/data_bound_combo_box.h"

/// Edits a channel that flips between false and true whenever it is triggered.
class ChannelEditorPageToggle final : public ChannelEditorPageTriggered {
  public:
    explicit ChannelEditorPageToggle(wxWindow* parent);

  private:
    void showValues() override;

    qwx::DataBoundComboBox<bool>* const initialState;
};
