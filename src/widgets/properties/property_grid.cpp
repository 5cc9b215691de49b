#include "widgets/properties/property_grid.h"

#include <algorithm>

#include <wx/combo.h>
#include <wx/dc.h>
#include <wx/sizer.h>
#include <wx/wupdlock.h>

#include "framework/serial/archive/archive.h"
#include "widgets/graphics/theme.h"
#include "widgets/grid/cut_cells.h"
#include "widgets/inputs/rich_text_edit.h"
#include "widgets/layout/splitter.h"
#include "widgets/properties/property_grid_cell_renderer.h"
#include "widgets/windows/app.h"

namespace qwx {

using quor::ModelIndex;
using quor::ValueRole;

namespace {

constexpr int labelColumn = 0;
constexpr int valueColumn = 1;
constexpr int labelWidth = 160;
constexpr int descriptionHeight = 80;
constexpr int nameFontSize = 7;

/// Returns by how many rows a key moves.
int rowsOf(const wxKeyEvent& event) {
    switch (event.GetKeyCode()) {
        case WXK_PAGEUP:
            return -1;
        case WXK_PAGEDOWN:
            return 1;
        default:
            return 0;
    }
}

/// Passes the key to the editor's open list. Returns false if there is none.
bool chooseInOpenList(wxWindow& editor, const wxKeyEvent& key) {
    auto* const box = dynamic_cast<wxComboCtrl*>(&editor);
    if (!box || !box->IsPopupShown()) return false;
    wxKeyEvent offered(wxEVT_KEY_DOWN, key);
    return box->GetPopupControl()->GetControl()->HandleWindowEvent(offered);
}

} // namespace

PropertyGrid::PropertyGrid(wxWindow* parent) : TreeGrid(parent, wxVSCROLL | wxHSCROLL) {
    setCellRenderer(new quor::PropertyGridCellRenderer);
    look.setEllipsize(true);
    setDefaultColumnWidth(labelWidth);
    setColumnCount(valueColumn + 1);
    columnAxis().setItemResizable(labelColumn, true);
    setStretchColumn(valueColumn);
    setResizeMargin(1);
    setSelectionMode(SelectionMode::Rows);
    setCancelsEditOnFocusLoss(true);
    setDeleteKeyEnabled(false);
    setEditTriggers(EditTrigger::MouseDown | EditTrigger::Key);
    viewport().Bind(wxEVT_CHAR_HOOK, &PropertyGrid::onEditorKey, this);
    viewport().Bind(wxEVT_SET_FOCUS, [this](wxFocusEvent& event) {
        event.Skip();
        selectFirstRow();
    });
}

wxWindow* PropertyGrid::editCell(int row, int, bool focus) {
    return TreeGrid::editCell(row, valueColumn, focus);
}

/// Returns by how much a text is cut off. Values are measured in bold, as changed ones are bold.
int PropertyGrid::missingWidth(int row, int column) const {
    return missingCellWidth(*this, row, column, column == valueColumn);
}

quor::String PropertyGrid::cellToolTip(int row, int column) const {
    return missingWidth(row, column) > 0 ? cellText(row, column) : quor::String();
}

void PropertyGrid::fitLabels(int leastWidth) {
    setColumnWidthKeepingStretch(labelColumn, leastWidth);
    int missing = 0;
    for (int row = 0; row < rowCount(); ++row)
        if (columnSpan(row, labelColumn) == 1) missing = std::max(missing, missingWidth(row, labelColumn));
    setColumnWidthKeepingStretch(labelColumn, leastWidth + missing);
}

void PropertyGrid::selectFirstRow() {
    if (selection().isEmpty() && rowCount() > 0) setSelection(quor::ModelSelection(indexOf(0, labelColumn)));
}

void PropertyGrid::editNeighbour(int rows) {
    const quor::Guard guard(this);
    moveSelection(0, rows);
    if (guard.isAlive()) SetFocus();
    if (guard.isAlive()) editCurrentCell(true);
}

void PropertyGrid::finishEdit() {
    const quor::Guard guard(this);
    endEdit(true);
    if (guard.isAlive()) SetFocus();
}

void PropertyGrid::onKeyDown(wxKeyEvent& event) {
    if (const int rows = rowsOf(event)) return editNeighbour(rows);
    if (event.GetKeyCode() != WXK_TAB || event.HasAnyModifiers()) return TreeGrid::onKeyDown(event);
    const quor::Guard guard(this);
    editCurrentCell(true);
    if (guard.isAlive() && !openEditor()) event.Skip();
}

/// Handles a key before the editor gets it.
void PropertyGrid::onEditorKey(wxKeyEvent& event) {
    const int key = event.GetKeyCode();
    if (!openEditor()) {
        event.Skip();
    } else if (const int rows = rowsOf(event)) {
        editNeighbour(rows);
    } else if ((key == WXK_RETURN || key == WXK_NUMPAD_ENTER) && chooseInOpenList(*openEditor(), event)) {
        // Ends the edit only after the editor has handled the list's choice.
        openEditor()->GetEventHandler()->CallAfter([self = quor::GuardedPtr(this)] {
            if (self) App::postToMainThread(self.get(), [grid = self.get()] { grid->finishEdit(); });
        });
    } else if (key == WXK_RETURN || key == WXK_NUMPAD_ENTER) {
        event.DoAllowNextEvent(); // the editor gets the key, but no default button does
        App::postToMainThread(this, [this] { finishEdit(); });
    } else if (key == WXK_TAB && event.ShiftDown()) {
        finishEdit();
    } else {
        event.Skip();
    }
}

/// Also draws a strip at the left edge, which connects the rows with the headings.
void PropertyGrid::drawExpanderBackground(GridCellRenderInfo& info, const wxRect& area) {
    TreeGrid::drawExpanderBackground(info, area);
    info.dc->SetBrush(wxBrush(look.gridLineColour()));
    info.dc->DrawRectangle(area.x, area.y, area.height, area.height);
}

PropertyGridPanel::PropertyGridPanel(wxWindow* parent, long style)
    : Panel(parent, style | wxTAB_TRAVERSAL),
      splitter(new Splitter(this)),
      properties(new PropertyGrid(splitter)),
      description(
          new RichTextEdit(splitter, {}, wxVSCROLL | wxBORDER_NONE | wxRE_MULTILINE | wxRE_READONLY)) {
    description->setFocusable(false);
    properties->setToolTipsEnabled(true);
    properties->gridSelectionChanged.connect(this, &PropertyGridPanel::updateDescription);
    properties->expandedChanged.connect(this, &PropertyGridPanel::rememberExpansion);
    systemColoursChanged().connect(this, &PropertyGridPanel::updateDescription);
    splitter->split(properties, description, SplitDirection::Stacked);
    splitter->panes().setPaneSizes(-1, descriptionHeight);
    auto* const sizer = new wxBoxSizer(wxVERTICAL);
    sizer->Add(splitter, 1, wxEXPAND);
    SetSizer(sizer);
    updateDescription();
}

void PropertyGridPanel::refresh() {
    properties->updateLayout();
    properties->invalidate();
    updateDescription();
}

void PropertyGridPanel::updateDescription() {
    const wxWindowUpdateLocker locker(description);
    description->Clear();
    description->SetBackgroundColour(
        systemColour(isDarkTheme() ? wxSYS_COLOUR_BTNFACE : wxSYS_COLOUR_3DLIGHT));
    description->SetToolTip(quor::String());
    const quor::Model* const model = properties->model();
    if (!model || properties->selection().isEmpty()) return;
    const ModelIndex& selected = properties->selection().first();
    const ModelIndex index = model->index(selected.row(), labelColumn, model->parent(selected));
    const quor::String name = model->getText(index, ValueRole::Name);
    const quor::String text = model->getText(index, ValueRole::Description);
    description->SetToolTip(showsNames ? name + "\n\n" + text : text);
    description->BeginBold();
    description->WriteText(model->getText(index) + "\n");
    description->EndBold();
    if (showsNames) {
        description->BeginFontSize(nameFontSize);
        description->WriteText(name + "\n");
        description->EndFontSize();
    }
    description->WriteText("\n" + text);
    description->ShowPosition(0);
}

void PropertyGridPanel::rememberExpansion(const ModelIndex& index, bool expanded) {
    const quor::Model& model = *properties->model();
    const ModelIndex row = model.mapToRoot(index);
    if (!properties->model()->rootModel()->parent(row).isValid()) expansions[model.getText(index)] = expanded;
}

void PropertyGridPanel::restoreExpansion() {
    quor::Model* const model = properties->model();
    quor::Model* const tree = model ? model->rootModel() : nullptr;
    for (int row = 0; tree && row < tree->rowCount(); ++row) {
        const ModelIndex heading = tree->index(row, labelColumn);
        const auto known = expansions.find(tree->getText(heading));
        if (known != expansions.end()) properties->setSourceExpanded(heading, known->second);
    }
}

void PropertyGridPanel::serializeLayout(quor::Archive& archive) {
    int height = splitter->panes().secondSize();
    const bool exists = archive.serializeAttribute("sash", height);
    if (exists && archive.isLoading()) splitter->panes().setPaneSizes(-1, height);
}

SimplePropertyPanel::SimplePropertyPanel(wxWindow* parent) : PropertyGridPanel(parent, wxBORDER_THEME) {
    showsNames = false;
    grid().setModel(&shown);
    grid().setEditorFactory(&shown);
}

SimplePropertyPanel::~SimplePropertyPanel() {
    grid().endEdit(false);
    grid().setEditorFactory(nullptr);
}

} // namespace qwx
