#pragma once

#include "framework/base/string_list.h"
#include "widgets/inputs/grid_picker.h"

class Setup;

/// A field in which tags are typed, with all that can be chosen as suggestions. Its button opens the dialog
/// in which they are defined, to pick several there.
class TagPicker final : public qwx::AbstractModelGridPicker {
  public:
    TagPicker(wxWindow* parent, Setup& setup);

    /// Tags that were chosen in the dialog.
    const quor::Signal<const quor::StringList&> tagsPicked;

    /// Empties the field for the next tag.
    void clear();
    void popup() override;
    /// Does nothing: each row that the user passes would be picked.
    void stepIndex(int) override {}

  private:
    Setup& setup;
};
