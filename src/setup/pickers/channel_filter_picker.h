#pragma once

#include "setup/channels/channel_filter.h"
#include "widgets/frames/dialog.h"
#include "widgets/inputs/button_edit.h"

class ChannelFilterForm;

/// Shows what a filter of a chain does, and lets the user configure it in a dialog.
class ChannelFilterPicker final : public qwx::ButtonEdit {
  public:
    ChannelFilterPicker(wxWindow* parent, const InputModifierChain& chain,
                        const quor::RCPtr<SetupItem>& filter);

    /// The user has changed the filter.
    const quor::Signal<> edited;

    /// The filter may have been changed elsewhere.
    void refresh() { setText(ChannelFilter::describe(filter)); }

  private:
    void configure();

    const InputModifierChain chain;
    quor::RCPtr<SetupItem> filter;
};

/// Lets the user choose what a filter does and how it is set. Nothing is written before "Ok".
class ChannelFilterPickerDialog final : public qwx::Dialog {
  public:
    ChannelFilterPickerDialog(wxWindow* parent, const InputModifierChain& chain,
                              const quor::RCPtr<SetupItem>& filter);

    /// The chain has filters of its own after a change.
    const quor::RCPtr<SetupItem>& getFilter() const;
    void accept() override;

  private:
    ChannelFilterForm* const form;
};
