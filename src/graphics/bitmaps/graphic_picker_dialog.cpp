/*
 * Shows a list of graphic sources as a grid of thumbnails and lets the user pick one. With a
 * required size, a second list of the matching sources is filled once on construction, and a check
 * box switches the grid between the two. Each switch goes through show, which carries the
 * selection over by source. The OK button is enabled just while a source is selected.
 */
#include "graphics/bitmaps/graphic_picker_dialog.h"

#include "framework/base/translate.h"
#include "graphics/bitmaps/graphic.h"
#include "graphics/bitmaps/graphic_model_renderer.h"
#include "widgets/buttons/button.h"
#include "widgets/grid/empty_notice.h"
#include "widgets/grid/reflow_grid.h"
#include "widgets/inputs/check_box.h"
#include "widgets/layout/sizer_chain.h"

using quor::GuardedPtr;

GraphicPickerDialog::GraphicPickerDialog(wxWindow* parent, GraphicSourceModel& sources,
                                         const quor::String& title, wxSize requiredSize)
    : Dialog(parent, title, wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER, "GraphicPickerDialog"),
      fitting(sources) {
    auto all = qwx::SizerChain::vertical();
    // Both sides have to be given. A size of 320 x 0 doesn't filter, and no check box appears.
    const bool isFiltered = requiredSize.x != 0 && requiredSize.y != 0;
    if (isFiltered) {
        for (int row = 0; row < sources.rowCount(); ++row) {
            const GuardedPtr<Graphic> graphic = sources.graphicAt(row);
            if (graphic && graphic->size() == requiredSize) fitting.append(sources.sourceAt(row));
        }
        auto* const filter = new qwx::CheckBox(
            this, quor::translate("Show %0x%1 only").arg(requiredSize.x).arg(requiredSize.y));
        filter->SetValue(true);
        filter->clicked.connect(this, [this, &sources](bool isOn) { show(isOn ? fitting : sources); });
        all.add(filter);
    }
    grid = new qwx::ReflowGrid(this);
    grid->setSelectionMode(qwx::SelectionMode::Cells);
    grid->setSelectionPolicy(qwx::SelectionPolicy::Single);
    grid->setDeleteKeyEnabled(false);
    emptyNotice = new qwx::EmptyNotice(*grid, {});
    ok = qwx::createOkButton(this);
    auto buttons = qwx::SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(ok).add(qwx::createCancelButton(this));
    all.add(grid, 1, wxEXPAND).add(buttons, 0, wxEXPAND);
    setContent(all, {660, 480}, "GraphicPickerDialog/geometry");

    grid->selectionChanged.connect(this, [this] { ok->Enable(bool(chosen())); });
    grid->activated.connect(this, [this] {
        if (chosen()) accept();
    });
    // Comes after the grid, the notice and the OK button are created, since show uses all three.
    show(isFiltered ? fitting : sources);
    grid->SetFocus();
}

// The grid is a child window and outlives the members of this class, so it must let go of the
// fitting list first. The handler is disconnected before that, as a change of selection would
// otherwise call it during destruction.
GraphicPickerDialog::~GraphicPickerDialog() {
    grid->selectionChanged.disconnect(this);
    grid->setModel(nullptr);
}

void GraphicPickerDialog::select(const GuardedPtr<GraphicSource>& source) {
    const quor::ModelIndex index = shown->findBySource(source);
    if (index.isValid()) {
        grid->setModelSelection(quor::ModelSelection(index));
        // Scrolls later, as the rows change when the dialog is laid out.
        CallAfter([this] { grid->ensureSourceSelectionVisible(grid->modelSelection()); });
    } else {
        grid->clearSelection();
    }
    ok->Enable(index.isValid());
}

// The list is still null during the first call of show, which then finds nothing to keep.
GuardedPtr<GraphicSource> GraphicPickerDialog::chosen() const {
    const std::vector<int> rows = grid->modelSelection().rows();
    return shown && !rows.empty() ? shown->sourceAt(rows.front()) : nullptr;
}

void GraphicPickerDialog::show(GraphicSourceModel& list) {
    // Read before the list is switched, because the grid's rows still refer to the old one. Row 0
    // of the fitting list may be row 7 of the full list, so the source is kept and not the row.
    const GuardedPtr<GraphicSource> kept = chosen();
    shown = &list;
    emptyNotice->setText(&list == &fitting
                             ? quor::translate("No image has this size. Untick the box above to see all.")
                             : quor::translate("No images yet. Import them on the page \"Images\"."));
    showThumbnails(*grid, list);
    select(kept);
}
