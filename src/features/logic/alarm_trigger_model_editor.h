#pragma once

#include "widgets/windows/panel.h"

class AlarmTriggerModel;
class Setup;

namespace qwx {
class AbstractModelGrid;
class CheckBox;
} // namespace qwx

/// Lets the user choose the logic channels that open the alarm page. The editor is shown among the properties
/// of that page.
class AlarmTriggerModelEditor final : public qwx::Panel {
  public:
    explicit AlarmTriggerModelEditor(wxWindow* parent);

    /// Sets the setup, which may be deleted before the editor.
    void setSetup(Setup& setup);
    /// Ignores the grey colour of read-only properties, as this editor can change the setup.
    bool SetForegroundColour(const wxColour&) override { return false; }

    qwx::AbstractModelGrid* const grid;
    qwx::CheckBox* const selectAll;

  private:
    void updateSelectAll();
    void setAll(bool isOn);

    quor::GuardedPtr<AlarmTriggerModel> model;
};

/// Registers the editor for the alarm page's properties.
void plugInAlarmTriggerEditor();
