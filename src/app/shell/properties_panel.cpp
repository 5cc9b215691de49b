/*
 * Shows the properties that the last active panel defines, in a grid that follows the focus. A
 * focus change outside this panel posts a call of `followActivePanel`, which calls `refresh` if
 * the active panel is a new one. `refresh` builds a fresh model each time, and runs with null to
 * empty the grid when the source panel is destroyed.
 */
#include "app/shell/properties_panel.h"

#include <utility>

#include <wx/sizer.h>
#include <wx/wupdlock.h>

#include "framework/serial/archive/archive_scope.h"
#include "widgets/properties/property_grid.h"
#include "widgets/properties/property_model.h"
#include "widgets/windows/app.h"
#include "widgets/windows/window_nesting.h"

PropertiesPanel::PropertiesPanel(wxWindow* parent)
    : AppPanel(parent, "PropertiesPanel"), grid(new qwx::PropertyGridPanel(this)) {
    auto* const sizer = new wxBoxSizer(wxVERTICAL);
    sizer->Add(grid, 1, wxEXPAND);
    SetSizer(sizer);
    qwx::App::focusChanged().connect(this, [this](wxWindow*, wxWindow* focused) { onFocusChanged(focused); });
}

// The grid is a child window and so outlives the member `shown`, which is its editor factory.
// Editing has to end before that goes.
PropertiesPanel::~PropertiesPanel() {
    grid->grid().endEdit(false);
    grid->grid().setEditorFactory(nullptr);
}

/// Follows the focus to another panel, once for several changes.
void PropertiesPanel::onFocusChanged(wxWindow* focused) {
    // The exchange comes last, so ignored changes don't set the flag. If it was already set, a
    // call is on its way and will see the latest panel.
    if (!focused || qwx::isInside(focused, this) || std::exchange(isFollowPosted, true)) return;
    qwx::App::postToMainThread(this, [this] {
        isFollowPosted = false;
        followActivePanel();
    });
}

void PropertiesPanel::followActivePanel() {
    AppPanel* const panel = activeAppPanel();
    if (panel && !qwx::isInside(panel, this) && panel != source) refresh(panel);
}

void PropertiesPanel::refresh(AppPanel* panel) {
    const wxWindowUpdateLocker locker(grid);
    grid->grid().endEdit(panel != nullptr);
    const bool isSame = panel && panel == source;
    const wxPoint origin = grid->grid().GetViewStart();
    const quor::ModelIndex current = grid->grid().selection().first();
    // The row is kept only when the same panel is shown again; in another panel it would mean a
    // different property.
    const int row = isSame && current.isValid() ? current.row() : -1;
    auto model = std::make_unique<quor::PropertyModel>();
    if (panel) panel->defineProperties(*model);
    grid->grid().setModel(model.get());
    grid->grid().setEditorFactory(model.get());
    // Frees the former model, which is possible only now that the grid uses the new one.
    shown = std::move(model);
    grid->restoreExpansion();
    // The new model can have fewer rows than the old one.
    if (row >= 0 && row < grid->grid().rowCount())
        grid->grid().setSelection(quor::ModelSelection(grid->grid().indexOf(row, 0)));
    if (isSame) grid->grid().Scroll(origin);
    grid->refresh();

    // Cut first, so that the end of the former panel can't clear the properties of the new one.
    sourceEnd.disconnect();
    source = panel;
    if (panel) sourceEnd = panel->destroying.connect(this, [this] { refresh(nullptr); });
}

void PropertiesPanel::serializeProperties(quor::Archive& archive) {
    AppPanel::serializeProperties(archive);
    if (const quor::ArchiveScope scope("grid", archive); scope) grid->serializeLayout(archive);
}

void PropertiesPanel::SetFocus() {
    grid->SetFocusFromKbd();
}
