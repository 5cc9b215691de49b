/*
 * Offers the entries of a source model that suit the typed text in a pop-up list, and emits the
 * one that the user takes. Matching model indexes are collected in `entries`, `sorted` puts them
 * in order, and the list shows `sorted`. A list row is therefore not an entry number, and
 * selections are mapped through both models in either direction. The pop-up and its list are
 * created on first use and kept, so code that dereferences them must run after `popupGrid()`.
 */
#include "widgets/grid/auto_complete_handler.h"

#include <algorithm>
#include <utility>

#include <wx/event.h>
#include <wx/recguard.h>
#include <wx/sizer.h>

#include "framework/base/edit_distance.h"
#include "framework/models/model.h"
#include "widgets/grid/name_fit.h"
#include "widgets/grid/popup_list.h"
#include "widgets/popups/popup_placement.h"
#include "widgets/popups/transient_window.h"
#include "widgets/windows/destroy_later.h"
#include "widgets/windows/typed_text.h"

namespace qwx {

using quor::ModelIndex;

namespace {

constexpr int borders = 2; // above and below the list

// Stops at the end of the shorter string, so neither is read too far: "metre" and "meter" give 3.
// Case counts, so callers pass lower-case text.
int commonPrefix(const wxString& left, const wxString& right) {
    const auto [end, other] = std::mismatch(left.begin(), left.end(), right.begin(), right.end());
    return int(end - left.begin());
}

/// Returns how well a name fits the typed text. If the name doesn't contain the text, the length of their
/// common beginning counts.
std::pair<int, int> fitOf(const wxString& name, const wxString& typed) {
    // Pairs compare by their first number, so a positive fit beats a shared beginning of whatever
    // length.
    const int fit = nameFit(name, typed);
    return {fit, fit > 0 ? 0 : commonPrefix(name, typed)};
}

} // namespace

AutoCompleteHandler::AutoCompleteHandler(wxWindow* textWindow, wxWindow* anchorWindow)
    : textWindow(*textWindow), anchorWindow(anchorWindow ? *anchorWindow : *textWindow) {
    sorted.setSourceModel(&entries);
    sorted.setSorted(true);
    // The binding belongs to the window and can outlive this handler, hence the guard. `this->` is
    // needed because the parameter hides the member of the same name.
    textWindow->Bind(wxEVT_TEXT, [this, self = quor::Guard(this)](wxCommandEvent& event) {
        event.Skip();
        const auto* const text = self.isAlive() ? dynamic_cast<TypedText*>(&this->textWindow) : nullptr;
        if (text && !text->isUnfinished()) close(); // the typed text was taken back
    });
}

AutoCompleteHandler::~AutoCompleteHandler() {
    close();
    destroyLater(popup.get());
}

void AutoCompleteHandler::setModel(quor::Model* model) {
    close();
    source = model;
    entries.setSource(model);
    entries.notifyChanged();
}

// The list gets the renderer when it is next filled.
void AutoCompleteHandler::setCellRenderer(quor::RCPtr<IGridCellRenderer> newRenderer) {
    close();
    renderer = std::move(newRenderer);
}

// The pop-up.

AbstractModelGrid& AutoCompleteHandler::popupGrid() {
    if (!list) createPopup();
    return *list;
}

void AutoCompleteHandler::createPopup() {
    popup = new TransientWindow(&anchorWindow, wxBORDER_NONE);
    popup->SetCursor(*wxSTANDARD_CURSOR);
    popup->dismissed.connect(this, [this] { closed.emit(); });
    list = new PopupList(popup.get());
    list->setModel(&sorted);
    list->activated.connect(this, [this] { acceptCurrent(); });
    auto* const sizer = new wxBoxSizer(wxVERTICAL);
    sizer->Add(list.get(), 1, wxEXPAND);
    popup->SetSizer(sizer);
}

bool AutoCompleteHandler::isPopupShown() const {
    return popup && popup->IsShown();
}

void AutoCompleteHandler::close() {
    if (isPopupShown()) popup->dismiss();
}

// The start of the row after the last visible one equals the height of the rows above it. Three
// rows of 20 pixels, if that many may be visible, give 60 + 2 = 62.
int AutoCompleteHandler::listHeight(const AbstractGrid& grid) const {
    return grid.rowAxis().itemStart(std::min(grid.rowCount(), maxVisibleRows)) + borders;
}

// Suggestions.

void AutoCompleteHandler::showSuggestions(const quor::String& text, const wxRect& anchor) {
    // Filling or showing the list can lead back here; such a nested call returns without changing
    // anything.
    const wxRecursionGuard guard(updating);
    if (guard.IsInside()) return;
    // Must be read before `fillList` replaces the entries. A choice survives only a repeated call
    // with the same text; new text is judged afresh.
    const ModelIndex chosen = isPopupShown() && text == lastText ? currentSuggestion() : ModelIndex();
    lastText = text;
    lastAnchor = anchor;
    fillList(text);
    if (entries.entries.empty()) return close();
    placePopup(*popup, listHeight(*list), anchor);
    // `fillList` has already selected the former suggestion or the first row. The best one
    // replaces that, unless the user's choice for this text is still listed.
    if (selectsAtOnce && !entries.mapFromDelegate(chosen).isValid()) selectBest(text.Lower());
    list->keepSelectionAtRest();
    popup->popup();
}

// Returns true if the key was an arrow step for a closed pop-up, even if there was nothing to
// show. The empty text lists entries only if the filter isn't `Matching`.
bool AutoCompleteHandler::openByArrow(const wxKeyEvent& event, const wxRect& anchor, const ModelIndex& held) {
    if (isPopupShown() || event.HasModifiers() || !highlightStep(event.GetKeyCode())) return false;
    showSuggestions({}, anchor);
    if (!isPopupShown()) return true;
    const ModelIndex entry = entries.mapFromDelegate(held);
    if (entry.isValid())
        selectEntry(entry.row());
    else
        list->clearSelection();
    return true;
}

/// Shows the suggestions for a text. The selected suggestion stays selected if it is still there.
void AutoCompleteHandler::fillList(const quor::String& text) {
    AbstractModelGrid& grid = popupGrid();
    if (renderer) grid.setCellRenderer(renderer);
    grid.SetFont(textWindow.GetFont());
    // Taken as an index of the source before the entries change, because row numbers mean nothing
    // afterwards.
    const ModelIndex selected = currentSuggestion();
    grid.clearSelection();
    entries.entries = source ? suggestionsFor(text) : std::vector<ModelIndex>();
    entries.notifyChanged();
    const ModelIndex entry = entries.mapFromDelegate(selected);
    if (entry.isValid()) selectEntry(entry.row());
    if (selectsAtOnce && list->selection().isEmpty()) list->selectRow(0);
}

// Needs a source. Exclusions apply even when everything is taken, and `matches` receives the text
// as typed, not in lower case.
std::vector<ModelIndex> AutoCompleteHandler::suggestionsFor(const quor::String& text) const {
    std::vector<ModelIndex> found;
    if (text.empty() && filter == SuggestionFilter::Matching) return found;
    const wxString query = text.Lower();
    const bool takesAll = text.empty() || filter == SuggestionFilter::All;
    for (ModelIndex index = source->nextIndex({}); index.isValid(); index = source->nextIndex(index)) {
        if (excludes && excludes(index)) continue;
        const bool isFound = takesAll  ? true
                             : matches ? matches(text, index)
                                       : source->getText(index).Lower().Contains(query);
        if (isFound) found.push_back(index);
    }
    return found;
}

// Goes from the list row through `sorted` to an entry, and from there to the source. Invalid if
// there is no list yet or nothing is selected.
ModelIndex AutoCompleteHandler::currentSuggestion() const {
    if (!list || list->selection().isEmpty()) return {};
    return entries.mapToDelegate(sorted.mapToDelegate({list->selection().first().row(), 0}));
}

void AutoCompleteHandler::selectEntry(int entry) {
    list->selectRow(sorted.mapFromDelegate({entry, 0}).row());
}

// The best suggestion.

wxString AutoCompleteHandler::entryText(int entry) const {
    return source->getText(entries.entries[entry]).Lower();
}

// Expects lower-case text. If no entry is found, the present selection stays.
void AutoCompleteHandler::selectBest(const wxString& query) {
    const auto entry = best == BestSuggestion::LongestPrefix   ? longestPrefix(query)
                       : best == BestSuggestion::LeastDistance ? leastDistance(query)
                                                               : std::nullopt;
    if (entry) selectEntry(*entry);
}

/// Returns the entry that fits best. Also compares the names alone, as the entries' texts may contain units.
std::optional<int> AutoCompleteHandler::longestPrefix(const wxString& query) const {
    std::optional<int> found;
    std::pair<int, int> best;
    // Walks in displayed order and replaces only on a better fit, so the upper of two equals wins.
    // Starting from {0, 0}, an entry that shares nothing is never chosen. If no name contains
    // "kix", "kilo" with {0, 2} beats "kg" with {0, 1}.
    for (int row = 0; row < sorted.rowCount(); ++row) {
        const int entry = sorted.mapToDelegate({row, 0}).row();
        const wxString text = entryText(entry);
        if (query.empty() && !text.empty()) continue; // an empty text only fits an empty entry
        const wxString name = source->getText(entries.entries[entry], quor::ValueRole::Name).Lower();
        const std::pair<int, int> fit = std::max(fitOf(text, query), fitOf(name, query));
        if (fit <= best) continue;
        best = fit;
        found = entry;
    }
    return found;
}

std::optional<int> AutoCompleteHandler::leastDistance(const wxString& query) const {
    std::vector<int> distances(entries.rowCount());
    for (int entry = 0; entry < entries.rowCount(); ++entry) {
        distances[entry] =
            quor::editDistance(quor::String(entryText(entry)).view(), quor::String(query).view());
    }
    // The first of equal distances wins, in the source's order: 3, 1, 1 gives entry 1. There must
    // be at least one entry, which `showSuggestions` ensures by returning early.
    return int(std::ranges::min_element(distances) - distances.begin());
}

// Keys and mouse.

void AutoCompleteHandler::onKeyDown(wxKeyEvent& event) {
    // After an undo, the suggestions no longer fit the text.
    if (event.GetKeyCode() == 'Z' && event.GetModifiers() == wxMOD_CONTROL) close();
    // Skipped keys reach the text window, including the Ctrl+Z that has just closed the list.
    // Handled keys aren't skipped, so arrows don't also move the caret.
    if (!isPopupShown() || event.HasModifiers()) return event.Skip();
    if (const int rows = highlightStep(event.GetKeyCode())) return moveHighlight(rows);
    switch (event.GetKeyCode()) {
        case WXK_TAB:
        case WXK_RETURN:
        case WXK_NUMPAD_ENTER:
            return acceptCurrent();
        case WXK_ESCAPE:
        case WXK_CANCEL:
            return close();
        default:
            event.Skip();
    }
}

void AutoCompleteHandler::onMouseWheel(wxMouseEvent& event) {
    if (isPopupShown()) {
        list->ProcessWindowEvent(event);
    } else {
        event.Skip();
    }
}

void AutoCompleteHandler::moveHighlight(int rows) {
    if (!isPopupShown()) return;
    list->moveHighlight(rows);
    currentChanged.emit();
}

void AutoCompleteHandler::acceptCurrent() {
    const ModelIndex current = currentSuggestion();
    // A receiver of `accepted` may destroy this handler, so members are touched afterwards only if
    // it is still alive. Without a valid suggestion, the pop-up just closes.
    const quor::Guard guard(this);
    if (source && source->isValid(current)) accepted.emit(current);
    if (guard.isAlive()) close();
}

} // namespace qwx
