#pragma once

#include "framework/models/random_access_model.h"
#include "setup/sensors/colour_gradient.h"
#include "widgets/frames/dialog.h"
#include "widgets/grid/generic_model_editor.h"

class ColourMapPreviewPanel;

namespace qwx {
class DoubleEdit;
}

/// A colour at a value in the units of the gauge's channel.
struct ColourBreakpoint {
    quor::ColourRgba colour{0, 0, 0};
    double value = 0;
};

/// The stops of a gradient as a table of breakpoints, which need not be sorted.
class ColourMapModel final
    : public quor::VectorModel<ColourBreakpoint, quor::FieldTraitsColumns<ColourBreakpoint>> {
  public:
    static constexpr int valueColumn = 0;
    static constexpr int colourColumn = 1;

    ColourMapModel();

    void setGradient(const ColourGradient& gradient);
    /// Returns a custom gradient from the lowest to the highest value.
    ColourGradient toGradient() const;
    /// Returns the breakpoint of a row, or black at 0 if there is no such row.
    ColourBreakpoint breakpoint(int row) const;
    /// Inserts a copy of the first selected row, or of the last row if none is selected.
    void insertNew(const quor::ModelSelection& selection) override;

  private:
    ColourGradient::Range range{0, 100};
};

/// Edits a gradient's breakpoints. The dialog isn't modal, and changes no setup: its caller applies the
/// result.
class ColourMapEditorDialog final : public qwx::Dialog {
  public:
    explicit ColourMapEditorDialog(wxWindow* parent);

    /// Emitted by the button "Apply".
    const quor::Signal<const ColourGradient&> applied;

    void setValue(const ColourGradient& value);
    const ColourGradient& gradient() const { return edited; }
    void accept() override;

  private:
    qwx::SizerChain createButtons();
    void takeBreakpoints();
    void takeRange();
    void showGradient();

    ColourGradient edited;
    ColourMapModel model;
    qwx::GenericModelEditor table;
    qwx::DoubleEdit* start = nullptr;
    qwx::DoubleEdit* end = nullptr;
    ColourMapPreviewPanel* preview = nullptr;
    bool isUpdating = false;
};
