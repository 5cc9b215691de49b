#pragma once

#include <cstdint>

#include "framework/models/model_proxy_sort.h"
#include "framework/models/random_access_model.h"
#include "widgets/frames/dialog.h"

namespace qwx {
class CheckBox;
class LabelSelectable;
class ModelGrid;
} // namespace qwx

/// A type of display that a setup can be made for.
struct NewSetupItem {
    explicit NewSetupItem(uint16_t displayType);

    uint16_t displayType;
    quor::String name;
    quor::String resolution;
    quor::String description;
    int width;
    int height;

    quor::String toolTip() const;
};

class NewSetupItemTraits : public quor::FieldTraitsColumns<NewSetupItem> {
  public:
    NewSetupItemTraits();
};

/// Lets the user choose a type of display, for a new setup or for one that is converted.
class NewSetupDialog final : public qwx::Dialog {
  public:
    NewSetupDialog(wxWindow* parent, const quor::String& title);

    /// Selects a type of display. Does nothing if the dialog doesn't offer it.
    void selectDisplayType(uint16_t displayType);
    /// Returns 0 if no type is selected.
    uint16_t selectedDisplayType() const;

    /// Shows which setup is converted, and the options of the conversion.
    void showConversionOptions(const quor::String& information);
    bool resizesGaugesAndFonts() const;

    void accept() override;

  private:
    void fill();

    quor::DequeModel<NewSetupItem, NewSetupItemTraits> items;
    quor::ModelProxySort sorted;
    qwx::LabelSelectable* const information;
    qwx::ModelGrid* const grid;
    qwx::CheckBox* const resize;
};
