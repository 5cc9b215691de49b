#pragma once

#include <memory>
#include <vector>

#include "framework/models/model_proxy_sort.h"
#include "widgets/frames/dialog.h"
#include "widgets/inputs/colour_model.h"

namespace qwx {

class Button;
class ModelGridAuto;
class TabControl;

/// Lets the user choose a colour from lists, from a table of swatches, or in the desktop's own dialog. He can
/// also reset the colour to its default, or unset it.
class ColourPickerDialog : public Dialog {
  public:
    ColourPickerDialog(wxWindow* parent, const quor::String& title);
    ~ColourPickerDialog() override;

    /// Selects the colour in the list that contains it.
    void setColour(const SmartColour& colour);
    /// Disables the reset, as several objects with different colours have no common default. Call it in place
    /// of `setColour`.
    void setMultiple();
    const SmartColour& colour() const { return chosen; }
    /// Cancels the dialog if no colour is chosen.
    void accept() override;

  private:
    struct Page {
        Page(std::unique_ptr<GroupColourModel> group, const ColourModel& colours)
            : group(std::move(group)), colours(colours) {}

        const std::unique_ptr<GroupColourModel> group; // null for the recent colours
        const ColourModel& colours;
        quor::ModelProxySort sorted;
        ModelGridAuto* grid = nullptr;
    };

    void addPages();
    void addPage(const quor::String& title, std::unique_ptr<GroupColourModel> group, ColourModel& colours);
    ModelGridAuto* createSwatches();
    void layOut(ModelGridAuto* swatches);

    void takeSelected();
    void onListKey(wxKeyEvent& event);
    void takeSwatch(const quor::ModelIndex& index);
    void chooseCustom();

    SmartColour chosen;
    ColourSwatchModel swatchModel;
    TabControl* const tabs;
    Button* reset = nullptr;
    std::vector<std::unique_ptr<Page>> pages; // in the order of the tabs
};

} // namespace qwx
