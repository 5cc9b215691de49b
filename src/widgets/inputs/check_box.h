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

/// A check box that tells the user's clicks from the program's changes. With `wxCHK_3STATE` it has an
/// undetermined state too, which the signals tell as not checked.
class CheckBox : public wxCheckBox, public quor::GuardedObject {
  public:
    explicit CheckBox(wxWindow* parent, const quor::String& label = {}, long style = 0);

    /// The user has clicked: whether the box is checked now.
    const quor::Signal<bool> clicked;
    /// The program has changed the state.
    const quor::Signal<bool> valueChanged;

    void SetValue(bool checked) override;
    /// For a selection of values that differ: undetermined until the user clicks. Needs `wxCHK_3STATE`.
    void setMultiple() { Set3StateValue(wxCHK_UNDETERMINED); }

  protected:
    void DoSet3StateValue(wxCheckBoxState state) override;

  private:
    bool isSet() const { return Get3StateValue() == wxCHK_CHECKED; }

    bool settingState = false;
};

/// Remembers a check box's state under a key. The box may die first: the setting keeps its default then.
std::shared_ptr<quor::SettingsProperty> CheckBoxSetting(CheckBox* box, const quor::String& key);

} // namespace qwx
