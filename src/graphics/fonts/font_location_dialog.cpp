/*
 * Shows font uses as rows of a grid and leads from a row back to its item. Row n of the grid
 * stands for uses[n], so both lists must keep the same order.
 */
#include "graphics/fonts/font_location_dialog.h"

#include "setup/model/setup.h"
#include "setup/panels/current_setup.h"
#include "setup/panels/main_window.h"
#include "widgets/grid/model_grid.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"

bool showFontUse(const FontUse& use) {
    MainWindow* const window = MainWindow::instance();
    // The item may have been removed while the dialog was open, so its validity is checked before
    // the window is asked to show it.
    return window && use.item->isValid() && window->showNode(use.item);
}

FontLocationDialog::FontLocationDialog(wxWindow* parent, const quor::String& title,
                                       std::vector<FontUse> places)
    : Dialog(parent, title, wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER, "FontLocationDialog"),
      uses(std::move(places)) {
    // Reads from the member, as the parameter has been moved from.
    std::deque<quor::String> rows;
    for (const FontUse& use : uses) rows.push_back(use.text);
    texts.assign(std::move(rows));
    auto* const grid = new qwx::ModelGridAuto(this, wxBORDER_THEME);
    grid->setModel(&texts);
    grid->setDeleteKeyEnabled(false);
    grid->activated.connect(this, [this](const quor::ModelIndex& index) {
        if (index.isValid()) runGuarded(this, [&] { showFontUse(uses.at(index.row())); });
    });
    auto content = qwx::SizerChain::vertical();
    content.add(grid, 1, wxEXPAND);
    setContent(content, {400, 600}, "FontLocationDialog/geometry");
    setDestroyWhenEnded(true);
    // The uses were gathered before the change, so the list is closed rather than updated.
    CurrentSetup::instance().changed.connect(this, &FontLocationDialog::cancel);
}

FontLocationDialog::~FontLocationDialog() = default;
