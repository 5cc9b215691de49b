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
    /// A custom gradient from the least to the greatest value; without rows, over the range that was set.
    ColourGradient toGradient() const;
    /// Black at 0 outside the table.
    ColourBreakpoint breakpoint(int row) const;
    /// Repeats the first selected row, or else the last one.
    void insertNew(const quor::ModelSelection& selection) override;

  private:
    ColourGradient::Range range{0, 100};
};

/// Edits a gradient's breakpoints. It isn't modal, and leaves the result to whoever opened it.
class ColourMapEditorDialog final : public qwx::Dialog {
  public:
    explicit ColourMapEditorDialog(wxWindow* parent);

    /// The button "Apply".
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
