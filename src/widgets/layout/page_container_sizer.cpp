/*
 * Stacks pages in the same rectangle and shows at most one. `setCurrent` picks the visible item,
 * while `ShowItems` records whether the sizer as a whole is shown, and both states must hold for a
 * page to appear. The methods that take items out first call `forget`, so that `current` does not
 * point to a deleted item.
 */
#include "widgets/layout/page_container_sizer.h"

#include <utility>

#include <wx/window.h>

namespace qwx {

wxSizerItem* PageContainerSizer::addPage(wxWindow* page) {
    auto* item = Add(page, 1, wxEXPAND);
    enablePage(*item);
    return item;
}

wxSizerItem* PageContainerSizer::addPage(wxSizer* page) {
    auto* item = Add(page, 1, wxEXPAND);
    enablePage(*item);
    return item;
}

void PageContainerSizer::setCurrent(wxSizerItem* page) {
    auto* last = std::exchange(current, page);
    // Within a hidden parent, `shown` is false: the page becomes current but appears only with the
    // next `ShowItems(true)`.
    if (page) page->Show(shown);
    // Choosing the current page again must not hide it.
    if (last && last != page) last->Show(false);
    if (auto* window = GetContainingWindow()) window->Layout();
}

void PageContainerSizer::enable(bool enable) {
    // Stored as well as applied, since `addPage` passes this state on to later pages.
    enabled = enable;
    for (const auto* item : GetChildren()) enablePage(*item);
}

void PageContainerSizer::enablePage(const wxSizerItem& page) const {
    if (page.IsWindow()) {
        page.GetWindow()->Enable(enabled);
    } else if (auto* part = dynamic_cast<IEnable*>(page.GetSizer())) {
        part->enable(enabled);
    }
}

wxSize PageContainerSizer::CalcMin() {
    wxSize size;
    for (auto* item : GetChildren()) {
        // A hidden sizer reports no size, so its last known size counts.
        const bool isMeasurable = !item->IsSizer() || item->IsShown();
        size.IncTo(isMeasurable ? item->CalcMin() : item->GetMinSize());
    }
    return size;
}

void PageContainerSizer::RepositionChildren(const wxSize&) {
    for (auto* item : GetChildren()) item->SetDimension(GetPosition(), GetSize());
}

wxSizerItem* PageContainerSizer::DoInsert(std::size_t index, wxSizerItem* item) {
    wxSizer::DoInsert(index, item);
    // Must precede hiding: it records the size that the sizer's own `CalcMin` uses for a nested
    // sizer while that is hidden.
    item->CalcMin();
    item->Show(false);
    return item;
}

void PageContainerSizer::ShowItems(bool show) {
    shown = show;
    if (current) current->Show(show);
}

void PageContainerSizer::forget(const wxSizerItem* page) {
    if (page == current) current = nullptr;
}

void PageContainerSizer::forget(int index) {
    if (index >= 0 && index < static_cast<int>(GetItemCount())) forget(GetItem(index));
}

void PageContainerSizer::Clear(bool deleteWindows) {
    current = nullptr;
    wxSizer::Clear(deleteWindows);
}

bool PageContainerSizer::Remove(wxSizer* page) {
    // The item has to be looked up before the base class removes it.
    forget(GetItem(page));
    return wxSizer::Remove(page);
}

bool PageContainerSizer::Remove(int index) {
    forget(index);
    return wxSizer::Remove(index);
}

bool PageContainerSizer::Detach(wxWindow* page) {
    forget(GetItem(page));
    return wxSizer::Detach(page);
}

bool PageContainerSizer::Detach(wxSizer* page) {
    forget(GetItem(page));
    return wxSizer::Detach(page);
}

bool PageContainerSizer::Detach(int index) {
    forget(index);
    return wxSizer::Detach(index);
}

} // namespace qwx
