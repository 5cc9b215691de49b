#pragma once

#include "setup/channels/channel_filter.h"
#include "widgets/frames/dialog.h"
#include "widgets/inputs/button_edit.h"

class ChannelFilterForm;

/// Shows the description of a filter in a chain. Its button opens a dialog to configure the filter.
class ChannelFilterPicker final : public qwx::ButtonEdit {
  public:
    ChannelFilterPicker(wxWindow* parent, const InputModifierChain& chain,
                        const quor::RCPtr<SetupItem>& filter);

    /// Emitted when the user has changed the filter.
    const quor::Signal<> edited;

    /// Updates the text. Call it when the filter may have been changed elsewhere.
    void refresh() { setText(ChannelFilter::describe(filter)); }

  private:
    void configure();

    const InputModifierChain chain;
    quor::RCPtr<SetupItem> filter;
};

/// A dialog for the kind and the settings of a filter. Nothing is written before the user clicks "Ok".
class ChannelFilterPickerDialog final : public qwx::Dialog {
  public:
    ChannelFilterPickerDialog(wxWindow* parent, const InputModifierChain& chain,
                              const quor::RCPtr<SetupItem>& filter);

    /// Returns the filter, which may be another item after a change.
    const quor::RCPtr<SetupItem>& getFilter() const;
    void accept() override;

  private:
    ChannelFilterForm* const form;
};
