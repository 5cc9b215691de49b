#pragma once

#include <memory>

#include "framework/models/random_access_model.h"
#include "framework/units/number_kind.h"
#include "graphics/colours/colour_gradient_with_preview.h"
#include "graphics/colours/colour_map_presets.h"
#include "widgets/frames/dialog.h"

class ColourMapEditorDialog;
class ColourMapPreviewPanel;

namespace qwx {
class CheckBox;
class ComboBox;
class DoubleEdit;
class Label;
class ModelComboBox;
} // namespace qwx

/// A row of the list of styles.
struct ColourMapPreset {
    ColourGradient::Style style = ColourGradient::Style::None;
    quor::RCPtr<SetupItem> item; ///< the shared preset; null for other styles

    bool operator==(const ColourMapPreset&) const = default;
};

quor::String displayText(const ColourMapPreset& row);

/// Lets the user choose a gradient's style, range and direction. Changes of shared presets are made in the
/// setup at once, but cancelling the dialog undoes them.
class ColourMapPickerDialog final : public qwx::Dialog {
  public:
    ColourMapPickerDialog(wxWindow* parent, std::shared_ptr<Setup> setup);
    ~ColourMapPickerDialog() override;

    /// Sets the object that previews what the user tries, until the dialog is destroyed.
    void setPreviewTarget(const quor::GuardedPtr<ColourGradientWithPreview>& target) {
        previewTarget = target;
    }
    /// Sets the kind of number for the ends of the range.
    void setNumberKind(const quor::units::NumberKindGetter& kind);
    void setValue(const ColourGradient& gradient);
    /// Shows that the edited objects have different gradients of this type. The button OK changes nothing
    /// unless the user has chosen a gradient.
    void setMultiple(ColourGradient::FillType fillType);
    const ColourGradient& value() const { return current; }
    void accept() override;
    void cancel() override;

    // The commands of the preset menu.
    void newPreset();
    void deletePreset();
    void renamePreset();

  private:
    qwx::SizerChain createOptions();
    qwx::SizerChain createButtons();
    void connectOptions();
    void fillStyles();
    void showValue();
    void chooseRow(const ColourMapPreset& row);

    /// Returns the preset that the gradient uses, or null.
    quor::RCPtr<SetupItem> sharedPreset() const;
    /// Asks for the name of a preset. Returns an empty text if the user enters no new name.
    quor::String askPresetName(const quor::String& prompt, const quor::String& oldName);
    void sharePreset(const quor::String& name);
    void onPresetButton();
    void onEdit();
    void applyEdit(const ColourGradient& edited, bool isOfPreset);

    const std::shared_ptr<Setup> setup;
    const ColourMapPresets presets;
    const int undoPosition;
    quor::DequeModel<ColourMapPreset> styles;
    ColourGradient current;
    bool isMultiple = false;
    bool isUpdating = false;
    bool arePresetsModified = false;
    quor::GuardedPtr<ColourMapEditorDialog> editor;
    quor::GuardedPtr<ColourGradientWithPreview> previewTarget;

    qwx::ModelComboBox* styleBox = nullptr;
    qwx::CheckBox* usePresetRange = nullptr;
    qwx::CheckBox* useGaugeRange = nullptr;
    qwx::DoubleEdit* start = nullptr;
    qwx::DoubleEdit* end = nullptr;
    qwx::Label* directionLabel = nullptr;
    qwx::ComboBox* direction = nullptr;
    ColourMapPreviewPanel* preview = nullptr;
    qwx::Button* presetButton = nullptr;
};
