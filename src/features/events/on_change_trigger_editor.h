#pragma once

#include "features/events/on_change_trigger_model.h"
#include "widgets/grid/generic_model_editor.h"
#include "widgets/windows/panel.h"

namespace qwx {
class Dialog;
class DoubleEdit;
} // namespace qwx

/// Lists the channels that open the "On Change Screen", and edits its times. The editor is shown among the
/// properties of that screen. The channels are chosen in a dialog that isn't modal.
class OnChangeTriggerEditor final : public qwx::Panel {
  public:
    OnChangeTriggerEditor(wxWindow* parent, Setup& setup);
    ~OnChangeTriggerEditor() override;

    /// Ignores the grey colour that forms give to editors of read-only properties: this editor can change the
    /// setup although its property is read-only.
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
