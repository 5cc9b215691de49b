/*
 * Keeps the selection of the grid and that of the page's gauges equal, in both directions. A
 * selection made in the grid goes through `takeGridSelection` to the GaugeSelection, and a change
 * there comes back through `showSelection`; `isShowing` stops this circle. While the model
 * rebuilds its layout, `isRebuilding` makes the panel ignore the grid, and `onModelChanged` then
 * restores the grid's selection from the gauges. `setModel` makes and breaks these connections.
 */
#include "gauges/gauge_tree_panel.h"

#include <wx/sizer.h>
#include <wx/wupdlock.h>

#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "gauges/gauge_model.h"
#include "gauges/gauge_page.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/dragging/drag_event_handler.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/grid/bitmap_cell_renderer.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/model_grid_drag_drop.h"
#include "widgets/grid/tree_grid.h"

GaugeTreePanel::GaugeTreePanel(wxWindow* parent)
    : GaugeSelectionPanel(parent, "GaugeTreePanel"),
      tree(new qwx::TreeGridAuto(this, wxBORDER_NONE | wxVSCROLL | wxHSCROLL)),
      dragDrop(std::make_unique<qwx::ModelGridDragDrop>(*tree)) {
    qwx::addHeaderView(*tree);
    tree->setSelectionMode(qwx::SelectionMode::Rows);
    tree->setSelectionPolicy(qwx::SelectionPolicy::Extended);
    tree->behaviour.keepsSelectionByModel = true;
    tree->setDeleteKeyEnabled(false); // the main window's command uses this key
    tree->look.setEllipsize(true);
    tree->look.centreVertically();
    tree->setCellRenderer(new qwx::BitmapGridCellRenderer([this](const qwx::GridCellRenderInfo& cell) {
        // The grid's index has to be mapped to the root model first, since `gaugeAt` is asked of
        // the page's own model. A cell without a gauge gets an empty icon.
        const auto gauge = model ? model->gaugeAt(tree->model()->mapToRoot(cell.index())) : nullptr;
        return gauge ? FindThemedPng(gauge->type().iconName) : qwx::Icon();
    }));
    tree->selectionChanged.connect(this, &GaugeTreePanel::takeGridSelection);
    dragDrop->usesRootModel = true;

    SetSizer(new wxBoxSizer(wxHORIZONTAL));
    GetSizer()->Add(tree, 1, wxEXPAND | wxALL, 1);
    showFocusFrame();
}

GaugeTreePanel::~GaugeTreePanel() {
    setModel(nullptr);
    tree->selectionChanged.disconnect(this);
}

void GaugeTreePanel::setSetup(const std::shared_ptr<Setup>& newSetup) {
    if (model && &model->getSetup() != newSetup.get()) setModel(nullptr);
    AppPanel::setSetup(newSetup);
}

void GaugeTreePanel::setModel(GaugeModel* newModel) {
    // Null isn't caught here even if `model` is null already: the model may have been destroyed,
    // and the grid must still let go of it.
    if (newModel && newModel == model.get()) return;
    if (model) {
        model->layoutAboutToChange.disconnect(this);
        model->changed.disconnect(this);
        // This must come before `model` is assigned, because `selection()` finds the selection
        // through it.
        selection().changed.disconnect(this);
    }
    // Holds until the function returns. Selection signals of the grid during the switch thus don't
    // reach the gauges, and the final `showSelection` doesn't scroll.
    const quor::ValueScope showing(isShowing, true);
    model = newModel;
    // A rebuild that the old model has begun can't end here any more, as its `changed` is
    // disconnected.
    isRebuilding = false;
    // The order matters: `isRebuilding` is set before the grid's own slots run, and reset after them.
    if (model) model->layoutAboutToChange.connect(this, [this] { isRebuilding = true; });
    tree->setModel(newModel);
    if (!model) return;
    model->changed.connect(this, &GaugeTreePanel::onModelChanged);
    selection().changed.connect(this, &GaugeTreePanel::showSelection);
    showSelection();
}

GaugeSelection& GaugeTreePanel::selection() {
    return model ? model->gaugeSelection() : noSelection;
}

void GaugeTreePanel::onModelChanged() {
    // Only the first `changed` after a `layoutAboutToChange` passes. Other changes of the model
    // leave the grid's selection alone.
    if (!std::exchange(isRebuilding, false)) return;
    const quor::ValueScope showing(isShowing, true);
    tree->setModelSelection(selection().modelSelection());
}

void GaugeTreePanel::takeGridSelection() {
    // During a rebuild the grid's selection may be incomplete, and taking it over would deselect
    // gauges.
    if (isShowing || isRebuilding) return;
    // Tells `showSelection`, which `changed` calls during the next line, that the user has just
    // clicked these rows, so that the grid doesn't scroll.
    const quor::ValueScope showing(isShowing, true);
    selection().setModelSelection(tree->modelSelection());
}

void GaugeTreePanel::showSelection() {
    const quor::ModelSelection rows = selection().modelSelection();
    // The check for emptiness also protects the index below: with three rows the last one is 2,
    // with none it would be -1.
    if (!isShowing && !rows.isEmpty()) { // they were selected elsewhere
        tree->ensureSourceIndexVisible(rows.indexAt(rows.count() - 1));
        tree->ensureSourceSelectionVisible(rows);
    }
    // Selecting the same gauges again would lose the row from which Shift extends the selection.
    if (model->gaugesOfSelection(tree->modelSelection()) == selection().gauges()) return;
    const quor::ValueScope showing(isShowing, true);
    tree->setModelSelection(rows);
}

void GaugeTreePanel::selectNone() {
    // The drag ends while its gauges are still selected.
    qwx::DragEventHandler::instance().endDrag(true);
    selection().selectNone();
}

// The whole top-level window stays frozen until the command has returned, so its intermediate
// steps aren't painted. The locker thaws the window even if the command throws, as `cutSelected`
// can.
bool GaugeTreePanel::runFrozen(bool (GaugeSelection::*command)()) {
    const wxWindowUpdateLocker frozen(wxGetTopLevelParent(this));
    return (selection().*command)();
}

bool GaugeTreePanel::canScreenClear() {
    return bool(model);
}

void GaugeTreePanel::screenClear() {
    if (!model) return;
    const uint16_t page = model->page().number();
    const quor::String purpose = pageTypeName(model->getSetup(), page);
    // Must exist before `clear` and outlive it, so that the removals form one step. A page 3 whose
    // type has no name gives "Clear Screen 3".
    const SetupUndoScope step(
        model->getSetup(),
        quor::translate("Clear Screen %0").arg(purpose.empty() ? quor::formatInteger(page) : purpose));
    model->clear();
}

void GaugeTreePanel::addContextMenuItems(qwx::MenuPopup& menu) {
    menu.appendActions({{"actions/editCut", "actions/editCopy", "actions/editPaste", "actions/editDelete"},
                        {"actions/group", "actions/ungroup"},
                        {"actions/raise", "actions/lower", "actions/raiseToTop", "actions/lowerToBottom"}});
}
