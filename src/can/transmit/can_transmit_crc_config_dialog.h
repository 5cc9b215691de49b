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

/// Lets the user place a CRC and tell how it is computed, for this signal alone or in a shared preset, beside
/// a picture of the bytes that it covers. OK writes one undo step.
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
    /// Shows what it refuses. Whether it has been done.
    bool attempt(const std::function<void()>& action);

    CanTransmitCrcDefinition shownDefinition() const;
    /// Keeps the controls' values for the selected profile. False while they are none.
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
    bool isUpdating = false; // the dialog fills its controls
};
