#pragma once

#include "widgets/inputs/text_edit.h"

namespace qwx {

/// A text box that looks like a label. Its text can be selected and copied, but not changed.
class LabelSelectable : public TextEdit {
  public:
    explicit LabelSelectable(wxWindow* parent, const quor::String& text = {});

  private:
    void copySelection();
    void onContextMenu(wxContextMenuEvent& event);
};

} // namespace qwx
