#pragma once

#include "framework/models/model_proxy_back_inserter.h"
#include "framework/models/random_access_model.h"
#include "framework/units/number_kind.h"
#include "setup/sensors/function_table.h"
#include "widgets/grid/generic_model_editor.h"
#include "widgets/windows/panel.h"

namespace qwx {
class CheckBox;
}

/// Edits a copy of a function table. Its points stay in the order in which the user enters them.
class FunctionTableEditor final : public qwx::Panel {
  public:
    explicit FunctionTableEditor(wxWindow* parent);
    ~FunctionTableEditor() override;

    /// The units of the points.
    quor::units::NumberKindGetter rawKind;
    quor::units::NumberKindGetter realKind;
    /// Updates the units in the titles of the columns.
    void showUnits();

    /// Emitted when the user may have changed the table.
    const quor::Signal<> changed;

    /// Sets the table, and discards text that is being typed.
    void setTable(const FunctionTable& newTable);
    /// Returns the table with sorted points and their ranges.
    FunctionTable getTable() const;

    /// Copies all points to the clipboard, in the format of spreadsheets.
    void copy() const;
    /// Replaces all points by those on the clipboard. If it has none, tells the user.
    void paste();

    qwx::AbstractModelGrid& grid() const { return editor.grid(); }

  private:
    using Point = FunctionTable::Point;

    void addColumn(const char* helpKey, quor::TaggedNumber Point::* number);
    void setNumber(int row, quor::TaggedNumber Point::* number, const quor::String& text);
    void connectControls();
    /// Returns -1 if no row is selected.
    int firstSelectedRow() const;
    void followPoint(const quor::ModelIndex& cell, const std::vector<Point>& former);
    void replacePoints(std::vector<Point> newPoints);
    void insertPoint(int row);
    void removePoint(int row);
    void removeSelection();
    void showMenu(wxPoint position);
    void onKey(wxKeyEvent& event);

    FunctionTable table; // all values but the points and the check boxes
    quor::VectorModel<Point, quor::FieldTraitsColumns<Point>> points;
    quor::ModelProxyBackInserter withEmptyRow;
    qwx::GenericModelEditor editor;
    qwx::CheckBox* const interpolate;
    qwx::CheckBox* const isSigned;
    int insertedRow = -1; ///< the row that was inserted last, while it is selected
};
