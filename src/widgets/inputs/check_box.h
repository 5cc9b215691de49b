#pragma once

#include <memory>

#include <wx/checkbox.h>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"

namespace quor {
class SettingsProperty;
}

namespace qwx {

/// A check box with separate signals for clicks of the user and changes by the program. With `wxCHK_3STATE`
/// it also has an undetermined state, which the signals report as not checked.
class CheckBox : public wxCheckBox, public quor::GuardedObject {
  public:
    explicit CheckBox(wxWindow* parent, const quor::String& label = {}, long style = 0);

    /// Emitted when the user has clicked. True if the box is checked now.
    const quor::Signal<bool> clicked;
    /// Emitted when the program has changed the state.
    const quor::Signal<bool> valueChanged;

    void SetValue(bool checked) override;
    /// Makes the box undetermined until the user clicks. Call it if the selected objects have different
    /// values. Needs `wxCHK_3STATE`.
    void setMultiple() { Set3StateValue(wxCHK_UNDETERMINED); }

  protected:
    void DoSet3StateValue(wxCheckBoxState state) override;

  private:
    bool isSet() const { return Get3StateValue() == wxCHK_CHECKED; }

    bool settingState = false;
};

/// Returns a setting that stores the box's state. The box may be destroyed before the setting.
std::shared_ptr<quor::SettingsProperty> CheckBoxSetting(CheckBox* box, const quor::String& key);

} // namespace qwx
