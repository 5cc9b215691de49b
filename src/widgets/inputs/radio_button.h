#pragma once

#include <wx/radiobut.h>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"

namespace qwx {

/// A radio button that tells the user's clicks from the program's changes. The first one of a group has the
/// style `wxRB_GROUP`.
class RadioButton : public wxRadioButton, public quor::GuardedObject {
  public:
    explicit RadioButton(wxWindow* parent, const quor::String& label = {}, long style = 0);

    /// The user has chosen the button.
    const quor::Signal<> clicked;
    /// The same with the new value. Comes after `clicked`.
    const quor::Signal<bool> toggled;
    /// The program has given the button another value.
    const quor::Signal<bool> valueChanged;

    void SetValue(bool chosen) override;
};

} // namespace qwx
