#pragma once

#include "widgets/buttons/button.h"

namespace qwx {

/// A button that stays pressed after one click and comes up after the next. In place of `wxEVT_BUTTON` and
/// `clicked`, a click sends `wxEVT_TOGGLEBUTTON` and then emits `toggled`.
class ToggleButton : public Button {
  public:
    explicit ToggleButton(wxWindow* parent, const Icon& icon = {}, const quor::String& label = {});

    /// The user has clicked.
    const quor::Signal<bool> toggled;
    /// The button has another value, whoever gave it. Comes before what tells the click.
    const quor::Signal<bool> valueChanged;

    bool GetValue() const { return value; }
    void SetValue(bool newValue);
    /// Takes over the event's value and passes the event on, as if the user had clicked.
    void Command(wxCommandEvent& event) override;

  protected:
    void activate() override;
    bool isPushed() const override { return value || Button::isPushed(); }
    void DoUpdateWindowUI(wxUpdateUIEvent& event) override;

  private:
    bool value = false;
};

} // namespace qwx
