#pragma once

#include "widgets/inputs/text_edit.h"

namespace qwx {

/// Looks like a label, but its text can be selected and copied.
class LabelSelectable : public TextEdit {
  public:
    explicit LabelSelectable(wxWindow* parent, const quor::String& text = {});

  private:
    void copySelection();
    void onContextMenu(wxContextMenuEvent& event);
};

} // namespace qwx
