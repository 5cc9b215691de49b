#pragma once

#include <vector>

#include "setup/tags/tags_model.h"
#include "widgets/windows/panel.h"

class TagButton;
class TagPicker;

/// Edits the tags of an item: a field in which they are typed or picked, and below it a button for each,
/// which removes it. The buttons take as many lines as they need.
class TagsEditor final : public qwx::Panel {
  public:
    TagsEditor(wxWindow* parent, const quor::RCPtr<SetupItem>& item);

    const quor::RCPtr<SetupItem> item;

  private:
    void addTypedTag();
    void onButtonsResized(wxSizeEvent& event);
    void updateLater();
    void updateButtons();
    /// Gives the buttons the lines that they need.
    void fitHeight();

    TagsModel tags;
    TagPicker* const picker;
    qwx::Panel* const buttonArea;
    std::vector<TagButton*> buttons; // one for each tag, in their order
    bool isUpdatePending = false;
};
