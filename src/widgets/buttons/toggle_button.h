#pragma once

#include "widgets/buttons/button.h"

namespace qwx {

/// A button that stays pressed after a click, until the next click releases it. A click sends
/// `wxEVT_TOGGLEBUTTON` and then emits `toggled`, in place of `wxEVT_BUTTON` and `clicked`.
class ToggleButton : public Button {
  public:
    explicit ToggleButton(wxWindow* parent, const Icon& icon = {}, const quor::String& label = {});

    /// Emitted after a click, with the new value.
    const quor::Signal<bool> toggled;
    /// Emitted when the value changes, by a click or by the program.
    const quor::Signal<bool> valueChanged;

    bool GetValue() const { return value; }
    void SetValue(bool newValue);
    /// Takes the value from the event, and sends the event. Doesn't emit `toggled`.
    void Command(wxCommandEvent& event) override;

  protected:
    void activate() override;
    bool isPushed() const override { return value || Button::isPushed(); }
    void DoUpdateWindowUI(wxUpdateUIEvent& event) override;

  private:
    bool value = false;
};

} // namespace qwx
