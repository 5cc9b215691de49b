#pragma once

#include "setup/pickers/channel_filter_models.h"
#include "widgets/frames/dialog.h"
#include "widgets/grid/generic_model_editor.h"
#include "widgets/windows/panel.h"

class ChannelFilterForm;

/// Lets the user add, remove, order and configure the filters of a chain.
class ChannelFilterListPanel final : public qwx::Panel {
  public:
    /// Bits for the constructor's `options`.
    enum Option { WithoutHeader = 1, KindsInComboBox = 2 };

    explicit ChannelFilterListPanel(wxWindow* parent, int options = 0);
    ~ChannelFilterListPanel() override;

    /// Emitted when the user has changed the chain.
    const quor::Signal<> edited;

    /// The kind of new filters. Ignored if the display lacks this kind.
    uint16_t defaultFilterTid = TID_AVERAGE;

    /// Shows nothing if the chain has no owner.
    void setChain(const InputModifierChain& chain);

  private:
    void add();
    void showSelected();

    std::unique_ptr<ChannelFilter::ListModel> filters;
    qwx::GenericModelEditor editor;
    ChannelFilterForm* const form;
};

/// The dialog "Input Filter". It isn't modal, and can be shown again after it has been closed.
class ChannelFilterListDialog final : public qwx::Dialog {
  public:
    ChannelFilterListDialog(wxWindow* parent, const InputModifierChain& chain);

    /// Shows in the title which of several inputs is filtered.
    void showInput(const InputModifierChain& chain);

    ChannelFilterListPanel* const panel;
};
