/*
 * Shows pins as table rows that are listed at once but whose routing is worked out late. `rebuild`
 * asks the derived class for the rows and indexes them by number. `rowAt` fills a row on first
 * access, through `fillRow`, and the result stays until `resetRows` clears the reports after a
 * change of values. Texts and colours of cells go through `rowAt`, while conversions between
 * values and text need only the rows and their index.
 */
#include "ecu/extension/pin_model.h"

#include <algorithm>

#include "ecu/extension/ecu_def_extension.h"
#include "ecu/model/ecu_object.h"
#include "ecu/model/i_calibration.h"
#include "framework/base/numbers.h"
#include "framework/base/translate.h"

namespace quorcom {

using quor::translate;
using quor::ValueRole;

namespace {

String connectorText(const String& pin, const String& label) {
    if (pin.empty()) return {};
    return translate("Pin ") + pin + (label.empty() ? String() : " [" + label + "]");
}

// Black is chosen for a lightness of 128 or more. Orange (255, 127, 0) gives 74.5 + 76.2, cut to
// 150, so its text is black; pure red gives 76 and gets white.
quor::ColourRgba legibleOn(quor::ColourRgba ground) {
    const int lightness = int(0.587 * ground.green + 0.299 * ground.red + 0.114 * ground.blue);
    return 255 - lightness < 128 ? quor::ColourRgba{0, 0, 0} : quor::ColourRgba{255, 255, 255};
}

} // namespace

// It can't call `rebuild` itself, because `makeRows` is still pure virtual while the base class is
// constructed.
PinModel::PinModel(ICalibration& calibration, const char* title) : calibration(&calibration), title(title) {
    calibration.valuesChanged.connect(this, &PinModel::resetRows);
    calibration.runtimeFunctionsChanged.connect(this, &PinModel::rebuild);
}

void PinModel::rebuild() {
    beginRebuild();
    const Qin* const definition = calibration ? calibration->definition() : nullptr;
    rows = definition ? makeRows(*definition) : std::vector<Row>();
    rowByNumber.clear();
    for (size_t index = 0; index < rows.size(); ++index) rowByNumber[rows[index].number] = index;
    // Negated numbers come in a second pass and don't replace an entry, so a row that really has
    // the number -3 keeps it even if row 3 can be inverted.
    for (size_t index = 0; index < rows.size(); ++index)
        if (canInvert(rows[index].number)) rowByNumber.try_emplace(-rows[index].number, index);
    endRebuild();
}

// After one reset the reports are already empty, so further changes only notify until `rowAt` is
// called again.
void PinModel::resetRows() {
    if (!std::exchange(rowsReset, true))
        for (Row& row : rows) row.report = {};
    notifyChanged();
}

const PinModel::Row* PinModel::rowAt(int index) const {
    if (index < 0 || index >= rowCount()) return nullptr;
    rowsReset = false;
    Row& row = rows[index];
    if (row.report.computed) return &row;
    // `fillRow` may append to these texts, so a refill has to start with empty ones. Without an
    // extension the report stays uncomputed, and the next access tries again.
    row.connectorPin = row.shortLabel = row.longLabel = String();
    if (const auto extension = calibration ? calibration->extension() : nullptr) fillRow(row, *extension);
    return &row;
}

void PinModel::fillFromPin(Row& row, const edx::Pin& pin) const {
    row.connectorPin = pin.id;
    row.shortLabel = pin.shortLabel();
    row.longLabel = pin.longLabel();
    row.report.compute(calibration.get(), pin);
}

void PinModel::fillWithoutPin(Row& row, const edx::Pin& numbers) const {
    // The number 0 stands for a pin only among analogue inputs.
    if (row.number == 0 && !numbers.a2d)
        row.report.computed = true;
    else
        row.report.compute(calibration.get(), numbers);
}

String PinModel::valueText(int value) const {
    const auto found = rowByNumber.find(value);
    if (found == rowByNumber.end()) return quor::toString(value);
    const String& text = rows[found->second].text;
    return isInverted(value) ? translate("!%0 (Inverted)").arg(text).text() : text;
}

const PinModel::Row* PinModel::findRow(const String& text) const {
    const String wanted = text.lower();
    const auto found = std::ranges::find_if(rows, [&](const Row& row) { return row.text.lower() == wanted; });
    return found == rows.end() ? nullptr : &*found;
}

int PinModel::valueFromText(const String& text) const {
    if (const Row* const row = findRow(text)) return row->number;
    if (!text.view().starts_with(L'!')) return quor::stringToInt(text).value_or(0);
    // This counts the exclamation mark and the suffix. Untranslated, that is 1 + 11, so "!O5
    // (Inverted)" with its 14 characters leaves "O5" and gives -5. A text of 12 characters or
    // fewer finds no row and gives 0.
    const size_t marks = 1 + translate(" (Inverted)").length();
    const Row* const row =
        text.length() > marks ? findRow(text.view().substr(1, text.length() - marks)) : nullptr;
    return row ? -row->number : 0;
}

String PinModel::getHeaderText(int column, const quor::ModelIndex&) const {
    const char* const titles[] = {title, "Routing", "PU / PD", "Connector Pin"};
    return column >= 0 && column < ColumnCount ? translate(titles[column]) : String();
}

String PinModel::getText(const quor::ModelIndex& index, ValueRole role) const {
    const bool isTip = role == ValueRole::SecondText;
    // Other roles get no row here, so they don't cause one to be filled.
    const Row* const row =
        isValid(index) && (isTip || role == ValueRole::Text) ? rowAt(index.row()) : nullptr;
    if (!row) return {};
    if (index.column() == ConnectorColumn)
        return connectorText(row->connectorPin, isTip ? row->longLabel : row->shortLabel);
    if (isTip) return row->report.errors.empty() ? row->report.routing : row->report.errors;
    if (index.column() == ResourceColumn) return row->text;
    return index.column() == RoutingColumn ? row->report.routing : row->report.pullText;
}

std::optional<quor::ColourRgba> PinModel::getColour(const quor::ModelIndex& index, ValueRole role) const {
    const Row* const row = isValid(index) ? rowAt(index.row()) : nullptr;
    if (!row || !row->report.shared) return std::nullopt;
    if (role == ValueRole::BackgroundColour) return row->report.colour;
    return role == ValueRole::TextColour ? std::optional(legibleOn(row->report.colour)) : std::nullopt;
}

} // namespace quorcom
