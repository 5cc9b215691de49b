/*
 * Filters lists by the text of a search box. Each new text is split into wildcard patterns, and
 * `update` then switches the connected proxies on or off; these ask `hidesRow` about each source
 * row. Proxies, text box and this object may die in different orders, so the first two are held by
 * guarded pointers, and the destructor detaches the proxies that are left.
 */
#include "widgets/inputs/model_search_ui.h"

#include <algorithm>
#include <ranges>

#include <wx/tokenzr.h>

#include "framework/base/exception.h"
#include "framework/models/model_proxy_hide.h"
#include "framework/services/wildcards.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/grid/model_grid.h"
#include "widgets/grid/name_fit.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/app.h"

namespace qwx {

namespace {

/// Returns the list that shows the results.
AbstractModelGrid* findList(const wxWindow& around, const quor::Model& source) {
    // Searches depth first, leaving out hidden windows and other top-level windows. Grids are
    // compared by their root model, since they may show a proxy instead of the source itself.
    for (wxWindow* const child : around.GetChildren()) {
        if (child->IsTopLevel() || !child->IsShown()) continue;
        auto* const grid = dynamic_cast<AbstractModelGrid*>(child);
        if (grid && grid->model() && grid->model()->rootModel() == &source) return grid;
        if (auto* const below = grid ? nullptr : findList(*child, source)) return below;
    }
    return nullptr;
}

/// Moves the focus from the text to the list of results when Down is pressed.
void goToList(const TextEdit& text, quor::Model& searched, wxKeyEvent& event) {
    const bool goes = event.GetKeyCode() == WXK_DOWN && !event.HasAnyModifiers();
    AbstractModelGrid* const list =
        goes ? findList(*wxGetTopLevelParent(text.GetParent()), *searched.rootModel()) : nullptr;
    // Without a list or rows to go to, the key stays with the text box.
    if (!list || list->rowCount() == 0) return event.Skip();
    const quor::Guard guard(list);
    list->SetFocus();
    if (guard.isAlive() && list->selection().isEmpty()) list->moveSelection(0, 1);
}

} // namespace

ModelSearchUI::~ModelSearchUI() {
    for (const auto& model : hideModels) {
        if (!model) continue;
        // The function holds a pointer to this object, so it must not outlive it.
        model->setHideFunction({});
        model->setEnabled(false);
    }
}

wxSizer* ModelSearchUI::createUI(wxWindow* parent) {
    if (searchText) throw quor::Exception("ModelSearchUI::createUI called more than once");
    searchText = new TextEdit(parent);
    auto* clearButton = new Button(parent, FindThemedPng("close"));
    searchText->textChanged.connect(this, &ModelSearchUI::onSearchTextChanged);
    searchText->Bind(wxEVT_KEY_DOWN, [this](wxKeyEvent& event) {
        // Looked up at each key press, as proxies may be connected after the row is created, or
        // destroyed.
        const auto model = std::ranges::find_if(hideModels, [](const auto& known) { return bool(known); });
        if (model == hideModels.end())
            event.Skip();
        else
            goToList(*searchText, **model, event);
    });
    clearButton->clicked.connect(this, [this] {
        clear();
        if (searchText) searchText->SetFocus(); // ready for the next search
    });
    if (externalText) searchText->setText(*externalText);
    return SizerChain::horizontal()
        .add(new ImageWidget(parent, FindThemedPng("search")), 0, wxEXPAND)
        .add(searchText.get(), 1, wxEXPAND)
        .add(clearButton, 0, wxEXPAND | wxSHAPED)
        .build();
}

void ModelSearchUI::connectHideModel(quor::ModelProxyHide* model) {
    // Forgets destroyed proxies. A proxy that is connected twice is listed once and just gets its
    // function again.
    std::erase_if(hideModels, [](const auto& known) { return !known; });
    if (std::ranges::find(hideModels, model) == hideModels.end()) hideModels.emplace_back(model);
    model->setHideFunction([this](quor::Model* source, int row) { return hidesRow(source, row); });
    update();
}

void ModelSearchUI::setAlwaysFilter(bool always) {
    alwaysFilter = always;
    update();
}

void ModelSearchUI::update() {
    const bool isFiltering = alwaysFilter || !patterns.empty();
    const quor::Guard self(this);
    const auto models = hideModels; // a copy, as a slot may connect another proxy
    for (const auto& model : models) {
        if (model) model->setEnabled(isFiltering);
        if (!self.isAlive()) return;
    }
}

void ModelSearchUI::selectHits(AbstractModelGrid& grid, std::function<quor::String(int row)> nameAt) {
    // Needs `createUI` to have been called. The slot reads the patterns and the filtered rows, so
    // it counts on `onSearchTextChanged`, which was connected earlier.
    searchText->textChanged.connect(&grid, [this, &grid, nameAt = std::move(nameAt)](const auto& text) {
        if (patterns.empty() || grid.rowCount() == 0) return;
        const auto typed = quor::String::fromTrimmed(text);
        const auto fit = [&](int row) { return nameAt ? nameFit(nameAt(row), typed) : 0; };
        const int best = *std::ranges::max_element(std::views::iota(0, grid.rowCount()), {}, fit);
        // The first of equally good rows wins, but a selected row that fits as well is kept: with
        // fits of 1, 3 and 3, the best is row 1, yet a selected row 2 stays. Without `nameAt`
        // every fit is 0, so row 0 is selected only if nothing is.
        if (std::ranges::none_of(grid.selection().rows(), [&](int row) { return fit(row) == fit(best); }))
            grid.setSelection(quor::ModelSelection(grid.indexOf(best, 0)));
        grid.ensureIndexVisible(grid.selection().first());
    });
}

void ModelSearchUI::clear() {
    if (searchText) searchText->setText({});
}

void ModelSearchUI::focusSearchText() {
    if (!searchText) return;
    searchText->SetFocus();
    searchText->SelectAll();
}

void ModelSearchUI::focusSearchTextLater() {
    App::postToMainThread(this, [this] { focusSearchText(); });
}

void ModelSearchUI::onSearchTextChanged(const quor::String& text) {
    if (externalText) *externalText = text;
    patterns.clear();
    // Empty parts are dropped: " ab;;c? " gives "*ab*" and "*c?*". A text of only spaces or
    // semicolons gives no pattern and so doesn't filter.
    for (const auto& part : wxStringTokenize(wxString(text).Trim(true).Trim(false), L";", wxTOKEN_STRTOK))
        patterns.push_back(L'*' + part + L'*');
    update();
}

bool ModelSearchUI::hidesRow(quor::Model* source, int row) const {
    if (customMatch) return customMatch(source, row);
    // Reached with `alwaysFilter` and no `customMatch`; an empty text then hides nothing.
    if (patterns.empty()) return false;
    const quor::String text = searchedText ? searchedText(row) : source->getText(source->index(row, 0));
    // One matching pattern is enough to show the row.
    return !quor::matchesAnyWildcard(patterns, text);
}

} // namespace qwx
