/*
 * Shows the pages of a setup in a grid and reports which ones are selected. Rows pass from `pages`
 * through the filter `usedPages` to the grid, while the selection works on the items of `pages`.
 * Changes of the selection, the numbers or the box lead to `tellSelection`, which compares the
 * result with the one last told and emits only if they differ.
 */
#include "screens/library/screens_list_grid_ui.h"

#include <algorithm>
#include <stdexcept>

#include "framework/base/translate.h"
#include "screens/library/screen_library_model_renderer.h"
#include "screens/library/screen_library_selection.h"
#include "screens/library/screen_library_source_setup.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/check_box.h"
#include "widgets/layout/sizer_chain.h"

ScreensListGridUI::ScreensListGridUI() {
    // The row given to this function counts in `pages`, not in the grid.
    usedPages.setHideFunction([this](quor::Model*, int row) { return isUnused(pages.itemAt(row)); });
    usedPages.setSourceModel(&pages);
}

// Defined here because the header only declares ScreenLibrarySelection, and the unique_ptr needs
// the whole type to delete it.
ScreensListGridUI::~ScreensListGridUI() = default;

wxSizer* ScreensListGridUI::create(wxWindow* parent) {
    if (list) throw std::logic_error("ScreensListGridUI::create already called");
    list = new qwx::ModelGridAuto(parent, wxVSCROLL | wxBORDER_THEME);
    list->setCellRenderer(new ScreenLibraryModelRenderer);
    list->setRowHeight(ScreenLibraryModelRenderer::compactRowHeight);
    list->setResizeMargin(0);
    list->setSelectionMode(qwx::SelectionMode::Rows);
    list->setSelectionPolicy(qwx::SelectionPolicy::Extended);
    list->setDeleteKeyEnabled(false);
    list->setModel(&usedPages);

    selection = std::make_unique<ScreenLibrarySelection>(*list, pages);
    selection->changed.connect(this, &ScreensListGridUI::tellSelection);
    // Selected pages may get other numbers.
    pages.changed.connect(this, &ScreensListGridUI::tellSelection);

    showUnused = new qwx::CheckBox(parent, quor::translate("Show Unused Screens"));
    // Both signals may report the same tick. The second run then emits nothing, as the result
    // equals `toldIds`.
    for (const auto* const toggled : {&showUnused->clicked, &showUnused->valueChanged}) {
        toggled->connect(this, [this](bool areShown) {
            usedPages.setEnabled(!areShown);
            tellSelection();
        });
    }
    return qwx::SizerChain::vertical().add(list, 1, wxEXPAND).add(showUnused).build();
}

void ScreensListGridUI::setSetup(const std::shared_ptr<Setup>& setup) {
    // The selection and `alwaysListed` refer to items of the former setup, so both are emptied
    // before the source changes.
    selection->selectRows({});
    alwaysListed.clear();
    using Source = ScreenLibrarySourceSetup;
    pages.setSource(
        setup ? std::make_shared<Source>(qwx::CacheContext::current(), setup, Source::FirstRow::AllScreens)
              : nullptr);
    selectPageIds({0});
}

void ScreensListGridUI::listAlways(const std::vector<uint16_t>& ids) {
    for (const uint16_t id : ids) alwaysListed.insert(pages.itemAt(pages.source().rowFromPageId(id)));
    // The answers of `isUnused` have changed through a set that the filter doesn't watch, so its
    // rows are rebuilt explicitly.
    usedPages.rebuildRows();
}

bool ScreensListGridUI::isUnused(const ScreenLibraryItem::Pointer& item) const {
    return !item || (item->isDefaultPage() && !alwaysListed.contains(item));
}

// Hidden pages stay selected but aren't returned. With 3 and 5 selected, where 5 is a default page
// that isn't always listed, the result is {3}, and {3, 5} once the box is ticked.
std::vector<uint16_t> ScreensListGridUI::selectedPageIds() const {
    std::vector<uint16_t> ids;
    for (const ScreenLibraryItem::Pointer& item : selection->items())
        if (!usedPages.isEnabled() || !isUnused(item)) ids.push_back(item->pageId());
    std::ranges::sort(ids);
    return ids;
}

void ScreensListGridUI::selectPageIds(const std::vector<uint16_t>& ids) {
    selection->selectPageIds(ids);
    tellSelection();
}

void ScreensListGridUI::tellSelection() {
    const std::vector<uint16_t> ids = selectedPageIds();
    // `toldIds` is replaced before the signal goes out, so a handler that changes the selection
    // again is compared with the new state.
    if (std::exchange(toldIds, ids) != ids) selectionChanged.emit();
}

std::shared_ptr<quor::SettingsProperty> ScreensListGridUI::showUnusedSetting(const quor::String& key) const {
    return qwx::CheckBoxSetting(showUnused, key);
}

// The cast relies on the renderer that `create` has set, so the grid must not be given one of
// another type.
ScreenLibraryModelRenderer& ScreensListGridUI::renderer() const {
    return static_cast<ScreenLibraryModelRenderer&>(list->cellRenderer());
}
