#pragma once

#include "features/events/on_change_trigger_model.h"
#include "widgets/grid/generic_model_editor.h"
#include "widgets/windows/panel.h"

namespace qwx {
class Dialog;
class DoubleEdit;
} // namespace qwx

/// Lists the channels that open the "On Change Screen", and edits its times. The editor is shown among the
/// properties of that screen.
class OnChangeTriggerEditor final : public qwx::Panel {
  public:
    OnChangeTriggerEditor(wxWindow* parent, Setup& setup);
    ~OnChangeTriggerEditor() override;

    /// Ignores the grey colour of read-only properties, as the user can edit the triggers here.
    bool SetForegroundColour(const wxColour&) override { return false; }

  private:
    qwx::DoubleEdit* createTimeEdit(const char* helpKey, void (OnChangeTriggerModel::*set)(uint16_t));
    void showTimes();
    void openPopup();

    OnChangeTriggerModel model;
    qwx::GenericModelEditor list;
    qwx::DoubleEdit* initialDelay = nullptr;
    qwx::DoubleEdit* revertTimeout = nullptr;
    quor::GuardedPtr<qwx::Dialog> popup;
};
