/*
 * Works out a multiplier and an offset from two points that the user types. The constructor fills
 * the four fields and connects their signals to calculate(), which reads the fields, replaces
 * `result` by way of scalingThrough() and shows the new formula. A multiplier of 0 stands for "no
 * valid scaling" in all of these steps: it turns the formula into a message, disables OK and makes
 * accept() return early.
 */
#include "features/channels/editor/calculate_scalar_dialog.h"

#include <cmath>

#include "features/channels/page_controls.h"
#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "framework/base/written_number.h"
#include "framework/models/settings.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/inputs/double_edit.h"

using quor::translate;

namespace {

/// Returns the number in the field, also while the user is typing.
double typedValue(const qwx::DoubleEdit& edit) {
    // Text that isn't a number yet, such as a lone minus sign, falls back to the last committed
    // value.
    return edit.isUnfinished() ? quor::writtenNumber(edit.text()).value_or(edit.value()) : edit.value();
}

} // namespace

ChannelScaling scalingThrough(ChannelScaling form, ScalingPoint first, ScalingPoint second) {
    const auto [x1, y1] = first;
    const auto [x2, y2] = second;
    // For the points (0, 32) and (100, 212), the multiplier is 180 / 100 = 1.8 and the offset is
    // 212 - 1.8 * 100 = 32. Equal inputs divide by zero, and the test for finite numbers below
    // catches the result.
    double multiplier = (y2 - y1) / (x2 - x1);
    double offset = y2 - multiplier * x2;
    if (form.isReciprocal) {
        // Multiplying Y = m / X + b by X gives X * Y = m + b * X, so the offset is the slope of X
        // * Y over X. For (1, 10) and (2, 6), it is (10 - 12) / (1 - 2) = 2, and the multiplier is
        // (10 - 2) * 1 = 8. Check: 8 / 2 + 2 = 6.
        offset = (y1 * x1 - y2 * x2) / (x1 - x2);
        multiplier = (y1 - offset) * x1;
    }
    // An input of 0 needs its own test in the reciprocal form: the formulas above still give
    // finite numbers, although m / X has no value there.
    const bool exists = y1 != y2 && std::isfinite(multiplier) && std::isfinite(offset) &&
                        !(form.isReciprocal && (x1 == 0 || x2 == 0));
    form.multiplier = exists ? multiplier : 0;
    // Without a solution, the offset stays as it was in `form`.
    if (exists) form.offset = offset;
    return form;
}

CalculateScalarDialog::CalculateScalarDialog(wxWindow* parent, const ChannelScaling& present,
                                             const quor::units::NumberKind& inputKind,
                                             const quor::units::NumberKind& outputKind)
    : Dialog(parent, translate("Calculate Scaling Function"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER),
      result(present) {
    const PageControls controls(this, "CalculateScalarDialog");
    auto table = qwx::SizerChain::flex(0, 2);
    table.growColumn(0, 1).growColumn(1, 1);
    for (const auto& [key, kind] :
         {std::pair("inputLabel", &inputKind), std::pair("outputLabel", &outputKind)}) {
        qwx::Label* const heading = controls.label(key);
        if (const quor::String unit = kind->abbreviation(); !unit.empty())
            heading->SetLabel(heading->GetLabel() + L" [" + unit + L"]");
        table.add(heading);
    }
    for (size_t point = 0; point < points.size(); ++point) {
        // The inputs default to 0 and 1, or to 1 and 2 in the reciprocal form, which can't use 0.
        const double usual = double(point) + (result.isReciprocal ? 1 : 0);
        const double input = quor::appSettings().getValue(settingKey(point), usual).toDouble();
        // The outputs come from the present scaling, so the two points describe it until the user
        // changes a field.
        points[point] = {controls.number(point == 0 ? "inputA" : "inputB", input),
                         controls.number(point == 0 ? "outputA" : "outputB", result.rawToValue(input))};
        for (qwx::DoubleEdit* const edit : {points[point].input, points[point].output}) {
            table.add(edit, 0, wxEXPAND);
            edit->valueCommitted.connect(this, &CalculateScalarDialog::calculate);
            edit->textChanged.connect(this,
                                      &CalculateScalarDialog::calculate); // also if Escape restores text
        }
    }
    formula = controls.label("infoLabel");
    okButton = controls.named("ok", qwx::createOkButton(this));
    showFormula();

    auto buttons = qwx::SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(okButton).add(controls.named("cancel", qwx::createCancelButton(this)));
    auto content = qwx::SizerChain::vertical();
    content.add(table, 0, wxEXPAND).add(formula, 1, wxEXPAND).add(buttons, 0, wxEXPAND);
    setConfirmedByFields();
    setContent(content, {300, 200}, "CalculateScalarDialog/geometry");
}

quor::String CalculateScalarDialog::settingKey(size_t point) const {
    // The two forms keep separate inputs, since a stored 0 suits the linear form but not the
    // reciprocal one.
    return quor::String("CalculateScalarDialog/values/") + (result.isReciprocal ? "ri" : "i") +
           (point == 0 ? "a" : "b");
}

void CalculateScalarDialog::calculate() {
    const auto pointOf = [](const PointEdits& edits) {
        return ScalingPoint{typedValue(*edits.input), typedValue(*edits.output)};
    };
    result = scalingThrough(result, pointOf(points[0]), pointOf(points[1]));
    showFormula();
}

void CalculateScalarDialog::showFormula() {
    const quor::String form = translate(result.isReciprocal ? "Y = (%0 / X) + %1" : "Y = (%0 * X) + %1");
    const bool isValid = result.multiplier != 0;
    formula->SetLabel(isValid ? form.arg(result.multiplier).arg(result.offset).text()
                              : translate("Invalid Scaling"));
    okButton->Enable(isValid);
}

void CalculateScalarDialog::accept() {
    if (!Validate() || result.multiplier == 0) return; // also reads a number that is still being typed
    // The inputs are stored without the outputs, which the constructor derives from the scaling.
    for (size_t point = 0; point < points.size(); ++point)
        quor::appSettings().setValue(settingKey(point), points[point].input->value());
    Dialog::accept();
}
