#pragma once

#include "features/leds/led_rule_items.h"
#include "screens/library/screens_list_grid_ui.h"
#include "widgets/frames/dialog.h"

/// Lets the user choose screens of a setup, or "All Screens". Chosen screens stay chosen while the list hides
/// them.
class ScreensPickerDialog final : public qwx::Dialog {
  public:
    ScreensPickerDialog(wxWindow* parent, const std::shared_ptr<Setup>& setup);

    void setSelectedScreens(const ScreenIds& screens);
    const ScreenIds& selectedScreens() const { return chosen; }

    ScreensListGridUI list;
    qwx::CheckBox* selectAll = nullptr;

  private:
    ScreenIds listedScreens() const;
    void showChosen();
    void readSelection();
    void toggleAll();
    void updateSelectAll();

    ScreenIds chosen;
    bool showsUnused = false; // the state of "Show unused" in the last call of `showChosen`
    bool isSelecting = false;
};
