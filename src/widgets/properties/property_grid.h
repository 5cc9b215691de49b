#pragma once

#include <map>

#include "widgets/grid/tree_grid.h"
#include "widgets/properties/property_model.h"
#include "widgets/windows/panel.h"

namespace qwx {

class RichTextEdit;
class Splitter;

/// Shows properties below their headings, with labels on the left and values on the right. A click on any
/// cell of a row edits its value.
///
/// While a value is edited, Tab and Page Down go to the next one, and Page Up to the previous one. Enter and
/// Shift+Tab end the edit.
class PropertyGrid : public TreeGrid {
  public:
    explicit PropertyGrid(wxWindow* parent);

    wxWindow* editCell(int row, int column, bool focus) override;
    /// Returns the cell's whole text if it is cut off.
    quor::String cellToolTip(int row, int column) const override;
    /// Makes the column of labels as wide as they need, and at least `leastWidth`.
    void fitLabels(int leastWidth);

  protected:
    void onKeyDown(wxKeyEvent& event) override;
    void drawExpanderBackground(GridCellRenderInfo& info, const wxRect& area) override;

  private:
    void onEditorKey(wxKeyEvent& event);
    void editNeighbour(int rows);
    void finishEdit();
    void selectFirstRow();
    int missingWidth(int row, int column) const;
};

/// A property grid, with the description of the current property below it.
class PropertyGridPanel : public Panel {
  public:
    explicit PropertyGridPanel(wxWindow* parent, long style = 0);

    PropertyGrid& grid() const { return *properties; }

    /// Shows the present values of the properties.
    void refresh();
    /// Expands or collapses the headings as the user has left them last.
    void restoreExpansion();
    /// Stores or loads the height of the description in an attribute of the archive's current element.
    void serializeLayout(quor::Archive& archive);

    void SetFocusFromKbd() override { properties->SetFocusFromKbd(); }

  protected:
    /// True if the description includes the name that scripts and files use for the property.
    bool showsNames = true;

  private:
    void updateDescription();
    void rememberExpansion(const quor::ModelIndex& index, bool expanded);

    Splitter* const splitter;
    PropertyGrid* const properties;
    RichTextEdit* const description;
    std::map<quor::String, bool> expansions;
};

/// A property grid panel with its own model, for windows that always show the same properties.
class SimplePropertyPanel final : public PropertyGridPanel {
  public:
    explicit SimplePropertyPanel(wxWindow* parent);
    ~SimplePropertyPanel() override;

    quor::PropertyModel& model() { return shown; }

  private:
    quor::PropertyModel shown;
};

} // namespace qwx
