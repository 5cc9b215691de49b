#pragma once

#include "setup/channels/input_modifier_chain.h"
#include "setup/model/setup_update_listener.h"
#include "widgets/inputs/button_edit.h"

class ChannelFilterListDialog;

/// Tells in a few words what the filters of a chain do, and opens the dialog in which they are edited. The
/// dialog goes when the picker is no longer on the screen.
class ChannelFilterListPicker final : public qwx::ButtonEdit, private SetupUpdateListener {
  public:
    explicit ChannelFilterListPicker(wxWindow* parent, const InputModifierChain& chain = {}, long style = 0);
    ~ChannelFilterListPicker() override;

    /// The user has changed the chain.
    const quor::Signal<> chainChanged;

    /// What new filters are, if the display has such filters.
    uint16_t defaultFilterTid;

    /// One without an owner shows nothing.
    void setChain(const InputModifierChain& chain);
    /// For a selection of chains that differ: none of them is edited.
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
