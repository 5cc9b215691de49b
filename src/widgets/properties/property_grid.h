#pragma once

#include <map>

#include "widgets/grid/tree_grid.h"
#include "widgets/properties/property_model.h"
#include "widgets/windows/panel.h"

namespace qwx {

class RichTextEdit;
class Splitter;

/// Properties below their headings: labels at the left, values at the right. Whatever cell of a row is
/// clicked, its value is edited.
///
/// While a value is edited, Page Up and Page Down go on to the next one, Enter and Shift+Tab end the edit,
/// and Tab leaves the grid.
class PropertyGrid : public TreeGrid {
  public:
    explicit PropertyGrid(wxWindow* parent);

    wxWindow* editCell(int row, int column, bool focus) override;
    /// The whole of a text that is cut off. The rest stands in the description.
    quor::String cellToolTip(int row, int column) const override;
    /// Gives the labels the room that they need, and at least a width.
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

/// A property grid above the description of the current property.
class PropertyGridPanel : public Panel {
  public:
    explicit PropertyGridPanel(wxWindow* parent, long style = 0);

    PropertyGrid& grid() const { return *properties; }

    /// Shows the properties' values as they are now.
    void refresh();
    /// Expands or collapses the headings as the user last left them. They are known by their labels, also in
    /// another model.
    void restoreExpansion();
    /// Moves the height of the description in an attribute of the archive's current element.
    void serializeLayout(quor::Archive& archive);

    void SetFocusFromKbd() override { properties->SetFocusFromKbd(); }

  protected:
    /// Whether the description tells by which name scripts and files know the property.
    bool showsNames = true;

  private:
    void updateDescription();
    void rememberExpansion(const quor::ModelIndex& index, bool expanded);

    Splitter* const splitter;
    PropertyGrid* const properties;
    RichTextEdit* const description;
    std::map<quor::String, bool> expansions;
};

/// The same with a model of its own, for whoever shows the same properties all the time.
class SimplePropertyPanel final : public PropertyGridPanel {
  public:
    explicit SimplePropertyPanel(wxWindow* parent);
    ~SimplePropertyPanel() override;

    quor::PropertyModel& model() { return shown; }

  private:
    quor::PropertyModel shown;
};

} // namespace qwx
