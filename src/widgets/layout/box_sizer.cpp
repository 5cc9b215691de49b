/*
 * Keeps spacer items between the items of a box sizer. Measuring and placing both begin with
 * `updateGaps`, so items can be added or removed freely in between. It rebuilds the gaps only if
 * the alternation of items and gaps is broken, and then matches each gap's visibility to the item
 * before it.
 */
#include "widgets/layout/box_sizer.h"

namespace qwx {

namespace {

/// Marks the gaps among the sizer's items.
class GapMark final : public wxObject {};

bool isGap(const wxSizerItem* item) {
    return dynamic_cast<const GapMark*>(item->GetUserData()) != nullptr;
}

bool showsAnything(wxSizerItem& item) {
    if (!item.IsShown()) return false;
    if (!item.IsSizer()) return true;
    item.CalcMin(); // makes nested sizers hide their own gaps
    return item.GetSizer()->AreAnyItemsShown();
}

} // namespace

wxSize BoxSizer::CalcMin() {
    updateGaps();
    return wxBoxSizer::CalcMin();
}

void BoxSizer::RepositionChildren(const wxSize& minimum) {
    updateGaps();
    wxBoxSizer::RepositionChildren(minimum);
}

void BoxSizer::updateGaps() {
    if (!isInOrder()) {
        removeGaps();
        insertGaps();
    }
    showGaps();
}

bool BoxSizer::isInOrder() const {
    bool isGapNext = false;
    for (const auto* item : GetChildren()) {
        if (isGap(item) != isGapNext) return false;
        isGapNext = !isGapNext;
    }
    // For item, gap, item the flag ends as true; for item, gap it ends as false.
    return isGapNext || GetChildren().empty(); // the last item must not be a gap
}

void BoxSizer::removeGaps() {
    // Goes backwards, so that detaching does not shift the indices still to come.
    for (int index = static_cast<int>(GetItemCount()) - 1; index >= 0; --index) {
        if (isGap(GetItem(index))) Detach(index);
    }
}

void BoxSizer::insertGaps() {
    const wxSize size = GetOrientation() == wxVERTICAL ? wxSize(0, gap) : wxSize(gap, 0);
    // Each insertion moves the rest by one: A B C becomes A gap B C, and the next gap goes to
    // index 3.
    for (std::size_t index = 1; index < GetItemCount(); index += 2) {
        Insert(index, new wxSizerItem(size.x, size.y, 0, 0, 0, new GapMark));
    }
}

void BoxSizer::showGaps() {
    wxSizerItem* previous = nullptr;
    for (auto* item : GetChildren()) {
        // `previous` is not null here, as `updateGaps` has ensured that the first item is no gap.
        if (isGap(item)) item->Show(showsAnything(*previous));
        previous = item;
    }
}

} // namespace qwx
