#pragma once

#include "widgets/windows/panel.h"

class AlarmTriggerModel;
class Setup;

namespace qwx {
class AbstractModelGrid;
class CheckBox;
} // namespace qwx

/// Lets the user tick the logic channels that open the alarm page, one by one or all at once. It stands among
/// the properties of that page.
class AlarmTriggerModelEditor final : public qwx::Panel {
  public:
    explicit AlarmTriggerModelEditor(wxWindow* parent);

    /// The setup may go first.
    void setSetup(Setup& setup);
    /// A form greys the editor of a property that it can't write, but this one writes by itself.
    bool SetForegroundColour(const wxColour&) override { return false; }

    qwx::AbstractModelGrid* const grid;
    qwx::CheckBox* const selectAll;

  private:
    void updateSelectAll();
    void setAll(bool isOn);

    quor::GuardedPtr<AlarmTriggerModel> model;
};

/// Gives the alarm page's properties their editor. Called once, at program start.
void plugInAlarmTriggerEditor();
