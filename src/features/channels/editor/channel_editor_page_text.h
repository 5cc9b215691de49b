#pragma once

#include "features/channels/channel_editor_page.h"
#include "features/channels/editor/bit_string_model.h"
#include "features/channels/page_controls.h"
#include "widgets/grid/generic_model_editor.h"

namespace qwx {
class CheckBox;
}

/// Edits the texts of a channel: by values, or in the advanced form by masks and priorities.
class ChannelEditorPageText final : public ChannelEditorPage {
  public:
    explicit ChannelEditorPageText(wxWindow* parent);
    ~ChannelEditorPageText() override;

  private:
    void refresh() override;
    void showModel(BitStringModel& model);
    void changeForm(bool wantsAdvanced);
    bool askToSimplify();
    void onKey(wxKeyEvent& event);

    BitStringModel simple{BitStringModel::Form::Simple};
    BitStringModel advanced{BitStringModel::Form::Advanced};
    qwx::GenericModelEditor editor;
    PageControls controls{this, "ChannelEditorPageText"}; // saves the models' column widths
    qwx::CheckBox* const isAdvanced;
};
