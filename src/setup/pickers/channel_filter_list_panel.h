#pragma once

#include "setup/pickers/channel_filter_models.h"
#include "widgets/frames/dialog.h"
#include "widgets/grid/generic_model_editor.h"
#include "widgets/windows/panel.h"

class ChannelFilterForm;

/// Lets the user add, remove, order and configure the filters of a chain.
class ChannelFilterListPanel final : public qwx::Panel {
  public:
    /// Bits of the constructor's options.
    enum Option { WithoutHeader = 1, KindsInComboBox = 2 };

    explicit ChannelFilterListPanel(wxWindow* parent, int options = 0);
    ~ChannelFilterListPanel() override;

    /// The user has changed the chain.
    const quor::Signal<> edited;

    /// What new filters are, if the display has such filters.
    uint16_t defaultFilterTid = TID_AVERAGE;

    /// A chain without an owner shows nothing.
    void setChain(const InputModifierChain& chain);

  private:
    void add();
    void showSelected();

    std::unique_ptr<ChannelFilter::ListModel> filters;
    qwx::GenericModelEditor editor;
    ChannelFilterForm* const form;
};

/// "Input Filter": isn't modal, and may be shown again after its end.
class ChannelFilterListDialog final : public qwx::Dialog {
  public:
    ChannelFilterListDialog(wxWindow* parent, const InputModifierChain& chain);

    /// The title tells which of several inputs is filtered.
    void showInput(const InputModifierChain& chain);

    ChannelFilterListPanel* const panel;
};
