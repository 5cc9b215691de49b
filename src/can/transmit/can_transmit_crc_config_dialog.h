#pragma once

#include "can/transmit/can_transmit_place_controls.h"
#include "framework/models/random_access_model.h"
#include "widgets/frames/dialog.h"
#include "widgets/grid/generic_model_editor.h"
#include "widgets/inputs/integer_edit.h"

class CanMessageView;
namespace qwx {
class Label;
}

/// Lets the user set the place of a CRC, and how it is computed. The definition belongs to this signal alone,
/// or is a shared preset. A picture shows the bytes that the CRC covers. OK writes one undo step.
class CanTransmitCrcConfigDialog final : public qwx::Dialog {
  public:
    CanTransmitCrcConfigDialog(wxWindow* parent, const CanTransmitSignal& crcSignal);
    ~CanTransmitCrcConfigDialog() override;

    void accept() override;

    CanTransmitPlaceControls placeControls;
    qwx::DataBoundComboBox<int>* const profile;
    qwx::Button* const addPreset;
    qwx::Button* const renamePreset;
    qwx::Button* const removePreset;
    qwx::DataBoundComboBox<int>* const knownCrc;
    qwx::UIntEdit* const polynomial;
    qwx::UIntEdit* const initialValue;
    qwx::UIntEdit* const xorOut;
    qwx::CheckBox* const reflectInput;
    qwx::CheckBox* const reflectOutput;
    qwx::UIntEdit* const padByte;
    CanMessageView* const preview;
    qwx::GenericModelEditor rangeEditor;

  private:
    wxSizer* layOutDefinition();
    wxSizer* layOutRanges();
    void addRangeColumn(const char* title, int32_t CanTransmitCrcRange::* field);
    void connectControls();
    /// Runs an action. If it throws, shows the reason and returns false.
    bool attempt(const std::function<void()>& action);

    CanTransmitCrcDefinition shownDefinition() const;
    /// Stores the controls' values in the selected profile. Returns false if the pad byte is too large.
    bool readDefinition();
    void showProfile();
    void showNumbers(const CanTransmitCrcDefinition& definition);
    void matchKnownCrc();
    void updatePreview();
    std::optional<int> selectedRange() const;
    void selectRange(int row);

    void onProfileChosen(int index);
    void onKnownCrcChosen(int index);
    quor::String askForPresetName(const char* caption, const quor::String& name);
    void onNewPreset();
    void onRenamePreset();
    void onRemovePreset();
    void onAddRange();
    void onRemoveRange();

    const CanTransmitSignal signal;
    CanTransmitCrcConfig config;
    quor::VectorModel<CanTransmitCrcRange, quor::FieldTraitsColumns<CanTransmitCrcRange>> ranges;
    bool isUpdating = false; // true while the dialog fills its controls
};
