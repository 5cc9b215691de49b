#pragma once

#include <memory>
#include <optional>

#include "features/leds/led_item_dialog.h"
#include "screens/library/screen_library_model.h"
#include "screens/library/screen_library_selection.h"
#include "widgets/grid/generic_model_editor.h"

class ScreenLibrarySourceSetupSelection;

/// Edits the name of a group of LED rules, and the screens on which its rules apply. Cancelling restores
/// both. A predefined group can't be edited.
class LEDRuleGroupDialog final : public LEDItemDialog {
  public:
    LEDRuleGroupDialog(wxWindow* parent, const Item& group);

    void cancel() override;

    qwx::TextEdit* const name;
    qwx::GenericModelEditor screens;

  private:
    wxSizer* createList();
    void update() override;
    void pickScreens();
    void removeScreens();
    void restore();

    const quor::String nameAtStart;
    const std::optional<quor::String> screensAtStart;
    const std::shared_ptr<ScreenLibrarySourceSetupSelection> source;
    ScreenLibraryModel model;
    std::unique_ptr<ScreenLibrarySelection> selection;
};
