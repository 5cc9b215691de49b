/*
 * Pairs a type selector with a repeat rate field, which refresh() fills from the channel's item
 * and apply() writes back.
 */
#pragma once

#include "features/channels/channel_editor_page.h"
#include "features/channels/page_controls.h"
#include "widgets/inputs/data_bound_combo_box.h"
#include "widgets/inputs/integer_edit.h"

/// Edits how a channel controls the display's volume.
class ChannelEditorPageAudioControl final : public ChannelEditorPage {
  public:
    explicit ChannelEditorPageAudioControl(wxWindow* parent);

  private:
    void refresh() override;
    void apply();

    // Must stay declared before the pointers below, as their initializers use it.
    PageControls controls{this, "ChannelEditorPageAudioControl"};
    qwx::DataBoundComboBox<uint32_t>* const type;
    qwx::Label* const repeatRateLabel;
    qwx::UIntEdit* const repeatRate;
};
