#pragma once

#include <vector>

#include "setup/tags/tags_model.h"
#include "widgets/windows/panel.h"

class TagButton;
class TagPicker;

/// Edits the tags of an item. Tags are typed or picked in a field. Below it, there is a button for each tag,
/// which removes the tag. The buttons use as many lines as they need.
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
