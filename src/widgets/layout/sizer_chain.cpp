/*
 * Builds wxWidgets sizers through chained calls. The `add` overloads and `addSpacer` wrap their
 * argument in a `wxSizerItem` and hand it to `append`, which puts it into the sizer. The chain
 * owns that sizer until `build` releases it, so `build` has to be the last call on a chain.
 */
#include "widgets/layout/sizer_chain.h"

namespace qwx {

SizerChain SizerChain::vertical(int gap) {
    return SizerChain(new BoxSizer(wxVERTICAL, gap));
}

SizerChain SizerChain::horizontal(int gap) {
    return SizerChain(new BoxSizer(wxHORIZONTAL, gap));
}

SizerChain SizerChain::flex(int rows, int columns, int verticalGap, int horizontalGap) {
    return SizerChain(new wxFlexGridSizer(rows, columns, verticalGap, horizontalGap));
}

SizerChain& SizerChain::add(wxWindow* window, int proportion, int flags, int border) {
    return window ? append(new wxSizerItem(window, proportion, flags, border, nullptr)) : *this;
}

SizerChain& SizerChain::add(wxSizer* inner, int proportion, int flags, int border) {
    return inner ? append(new wxSizerItem(inner, proportion, flags, border, nullptr)) : *this;
}

// `build` empties the inner chain, so it can be added only once. A second time it yields null, and
// nothing is added.
SizerChain& SizerChain::add(SizerChain& inner, int proportion, int flags, int border) {
    return add(inner.build(), proportion, flags, border);
}

SizerChain& SizerChain::add(SizerChain&& inner, int proportion, int flags, int border) {
    return add(inner, proportion, flags, border);
}

SizerChain& SizerChain::addSpacer(wxSize size, int proportion) {
    return append(new wxSizerItem(size.x, size.y, proportion, 0, 0, nullptr));
}

SizerChain& SizerChain::append(wxSizerItem* item) {
    const auto* box = dynamic_cast<const BoxSizer*>(sizer.get());
    // Centring along a column's own direction has no meaning, and wxWidgets checks for such flags
    // when an item is added. So the flag is removed before `Add`.
    if (box && box->GetOrientation() == wxVERTICAL) item->SetFlag(item->GetFlag() & ~wxALIGN_CENTER_VERTICAL);
    sizer->Add(item);
    return *this;
}

// Throws `std::bad_cast` if the chain wasn't made by `flex`.
wxFlexGridSizer& SizerChain::table() {
    return dynamic_cast<wxFlexGridSizer&>(*sizer);
}

SizerChain& SizerChain::growColumn(int column, int proportion) {
    table().AddGrowableCol(column, proportion);
    return *this;
}

SizerChain& SizerChain::growRow(int row, int proportion) {
    table().AddGrowableRow(row, proportion);
    return *this;
}

} // namespace qwx
