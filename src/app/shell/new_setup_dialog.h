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

    /// A type that isn't offered changes nothing.
    void selectDisplayType(uint16_t displayType);
    /// 0 when none is selected.
    uint16_t selectedDisplayType() const;

    /// Tells which setup is converted, and asks how.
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
