#pragma once

#include "setup/channels/input_modifier_chain.h"
#include "setup/model/setup_update_listener.h"
#include "widgets/inputs/button_edit.h"

class ChannelFilterListDialog;

/// Shows a short description of the filters of a chain. Its button opens the dialog to edit them. The dialog
/// closes when the picker is no longer visible.
class ChannelFilterListPicker final : public qwx::ButtonEdit, private SetupUpdateListener {
  public:
    explicit ChannelFilterListPicker(wxWindow* parent, const InputModifierChain& chain = {}, long style = 0);
    ~ChannelFilterListPicker() override;

    /// Emitted when the user has changed the chain.
    const quor::Signal<> chainChanged;

    /// The kind of new filters. Ignored if the display lacks this kind.
    uint16_t defaultFilterTid;

    /// Shows nothing if the chain has no owner.
    void setChain(const InputModifierChain& chain);
    /// Shows that several chains with different filters are selected. None of them can then be edited.
    void setMultiple();

  private:
    void onEndUpdate(bool hadEvents) override {
        if (hadEvents) showSummary();
    }
    void listen(bool on);
    void showSummary();
    void openDialog();

    InputModifierChain chain;
    std::weak_ptr<Setup> setup;
    quor::GuardedPtr<ChannelFilterListDialog> dialog;
};
