#pragma once

#include "framework/base/string_list.h"
#include "widgets/inputs/grid_picker.h"

class Setup;

/// A field for typing tags, with suggestions. Its button opens a dialog to define and pick tags.
class TagPicker final : public qwx::AbstractModelGridPicker {
  public:
    TagPicker(wxWindow* parent, Setup& setup);

    /// Emitted with the tags that the user has picked in the dialog.
    const quor::Signal<const quor::StringList&> tagsPicked;

    /// Empties the field for the next tag.
    void clear();
    void popup() override;
    /// Does nothing, as the arrow keys would otherwise pick each row.
    void stepIndex(int) override {}

  private:
    Setup& setup;
};
