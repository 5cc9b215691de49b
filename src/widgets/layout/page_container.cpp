/*
 * Holds child windows of which at most one is visible, stretched over the client area. `showPage`
 * swaps the visible page, and `layoutPage` fits it again on each resize. The page list holds plain
 * pointers, which `RemoveChild` keeps valid by erasing a child that leaves.
 */
#include "widgets/layout/page_container.h"

#include <algorithm>

#include <wx/sizer.h>

namespace qwx {

PageContainer::PageContainer(wxWindow* parent) : Panel(parent, 0) {
    Bind(wxEVT_SIZE, [this](wxSizeEvent& event) {
        event.Skip();
        layoutPage();
    });
}

void PageContainer::addPage(wxWindow* page) {
    // Otherwise the old sizer would go on placing a window that now has another parent.
    if (auto* sizer = page->GetContainingSizer()) sizer->Detach(page);
    page->Reparent(this);
    pages.push_back(page);
    page->Hide();
    if (!current) showPage(page);
    InvalidateBestSize();
}

void PageContainer::showPage(wxWindow* page) {
    if (page == current) return;
    // An unknown window leaves the current page in place; it is merely laid out and shown again.
    if (!page || hasPage(page)) {
        if (current) current->Hide();
        current = page;
    }
    if (!current) return;
    layoutPage();
    current->Show();
    current->SendSizeEvent(); // updates pages that ignore changes while they are hidden
}

void PageContainer::showPageAt(int index) {
    if (index < 0) {
        showPage(nullptr);
    } else if (auto* page = pageAt(index)) {
        showPage(page);
    }
}

int PageContainer::indexOf(const wxWindow* page) const {
    const auto found = std::ranges::find(pages, page);
    return found == pages.end() ? -1 : static_cast<int>(found - pages.begin());
}

void PageContainer::RemoveChild(wxWindowBase* child) {
    std::erase(pages, child);
    // No other page takes over, but the next one added becomes current.
    if (current == child) current = nullptr;
    Panel::RemoveChild(child);
}

void PageContainer::layoutPage() {
    if (!current) return;
    current->SetSize(wxRect(GetClientSize()));
    current->Layout();
}

wxSize PageContainer::DoGetBestSize() const {
    if (pages.empty()) return {16, 16};
    wxSize best;
    for (const auto* page : pages) best.IncTo(page->GetBestSize());
    return best;
}

} // namespace qwx
