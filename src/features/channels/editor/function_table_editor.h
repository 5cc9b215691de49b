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

    /// In which units the points are.
    quor::units::NumberKindGetter rawKind;
    quor::units::NumberKindGetter realKind;
    /// Asks them again, for the titles of the columns.
    void showUnits();

    /// The user may have changed the table.
    const quor::Signal<> changed;

    /// Drops what is being typed.
    void setTable(const FunctionTable& newTable);
    /// With sorted points and their ranges.
    FunctionTable getTable() const;

    /// All points, as spreadsheets exchange them.
    void copy() const;
    /// Replaces all points, or tells the user that the clipboard has none.
    void paste();

    qwx::AbstractModelGrid& grid() const { return editor.grid(); }

  private:
    using Point = FunctionTable::Point;

    void addColumn(const char* helpKey, quor::TaggedNumber Point::* number);
    void setNumber(int row, quor::TaggedNumber Point::* number, const quor::String& text);
    void connectControls();
    /// -1 without one.
    int firstSelectedRow() const;
    void followPoint(const quor::ModelIndex& cell, const std::vector<Point>& former);
    void insertPoint(int row);
    void removePoint(int row);
    void removeSelection();
    void showMenu(wxPoint position);
    void onKey(wxKeyEvent& event);

    FunctionTable table; // all but the points and what the boxes hold
    quor::VectorModel<Point, quor::FieldTraitsColumns<Point>> points;
    quor::ModelProxyBackInserter withEmptyRow;
    qwx::GenericModelEditor editor;
    qwx::CheckBox* const interpolate;
    qwx::CheckBox* const isSigned;
};
