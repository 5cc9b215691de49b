#pragma once

#include <vector>

#include "setup/tags/tags_model.h"
#include "widgets/windows/panel.h"

class TagButton;
class TagPicker;

/// Edits the tags of an item, with a field to add tags, and buttons to remove them.
class TagsEditor final : public qwx::Panel {
  public:
    TagsEditor(wxWindow* parent, const quor::RCPtr<SetupItem>& item);

    const quor::RCPtr<SetupItem> item;

  private:
    void addTypedTag();
    void onButtonsResized(wxSizeEvent& event);
    void updateLater();
    void updateButtons();
    /// Makes the area with the buttons as high as their lines.
    void fitHeight();

    TagsModel tags;
    TagPicker* const picker;
    qwx::Panel* const buttonArea;
    std::vector<TagButton*> buttons; // one for each tag, in their order
    bool isUpdatePending = false;
};
