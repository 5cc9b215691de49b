#pragma once

#include <wx/radiobut.h>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"

namespace qwx {

/// A radio button with separate signals for clicks of the user and changes by the program. The first button
/// of a group has the style `wxRB_GROUP`.
class RadioButton : public wxRadioButton, public quor::GuardedObject {
  public:
    explicit RadioButton(wxWindow* parent, const quor::String& label = {}, long style = 0);

    /// Emitted when the user has chosen the button.
    const quor::Signal<> clicked;
    /// Emitted after `clicked`, with the new value.
    const quor::Signal<bool> toggled;
    /// Emitted when the program has changed the value.
    const quor::Signal<bool> valueChanged;

    void SetValue(bool chosen) override;
};

} // namespace qwx
