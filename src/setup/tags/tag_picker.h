#pragma once

#include "framework/base/string_list.h"
#include "widgets/inputs/grid_picker.h"

class Setup;

/// A field for typing tags. It suggests all tags that can be chosen. Its button opens the dialog in which
/// the user defines tags, and can pick several.
class TagPicker final : public qwx::AbstractModelGridPicker {
  public:
    TagPicker(wxWindow* parent, Setup& setup);

    /// Emitted with the tags that the user has picked in the dialog.
    const quor::Signal<const quor::StringList&> tagsPicked;

    /// Empties the field for the next tag.
    void clear();
    void popup() override;
    /// Does nothing. Otherwise each row that the user passes with the arrow keys would be picked.
    void stepIndex(int) override {}

  private:
    Setup& setup;
};
