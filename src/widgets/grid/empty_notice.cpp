/*
 * Shows a centred text with an icon over a grid that has no rows. Idle processing compares the row
 * count and the text with the current visibility, so callers needn't report changes of the model.
 * A new text or a new size of the viewport places the notice again.
 */
#include "widgets/grid/empty_notice.h"

#include <algorithm>
#include <utility>

#include "widgets/buttons/icon_label.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/grid/abstract_grid.h"
#include "widgets/layout/sizer_chain.h"

namespace qwx {

/// The parent is the grid, as the toolkit can't scroll a viewport with hidden children.
EmptyNotice::EmptyNotice(AbstractGrid& grid, const quor::String& text)
    : Panel(&grid, wxBORDER_NONE, "emptyNotice"), grid(grid), label(new Label(this)) {
    Hide();
    auto* const icon = new ImageWidget(this, FindThemedPng("info"));
    for (Panel* const part : {static_cast<Panel*>(this), static_cast<Panel*>(icon)})
        part->setBackgroundSmartColour(SmartColour(wxSYS_COLOUR_WINDOW));
    setForegroundSmartColour(SmartColour(wxSYS_COLOUR_WINDOWTEXT));
    SetSizer(SizerChain::horizontal()
                 .add(icon, 0, wxALIGN_CENTRE_VERTICAL)
                 .add(label, 0, wxALIGN_CENTRE_VERTICAL)
                 .build());
    // The guarded pointer turns the handler into a no-op if the viewport outlives the notice.
    grid.viewport().Bind(wxEVT_SIZE, [self = quor::GuardedPtr<EmptyNotice>(this)](wxSizeEvent& event) {
        event.Skip();
        if (self) self->place();
    });
    setText(text);
}

void EmptyNotice::setText(const quor::String& newText) {
    if (std::exchange(text, newText) != newText) place();
}

void EmptyNotice::OnInternalIdle() {
    Panel::OnInternalIdle();
    // An empty text also hides the notice.
    if (const bool isNeeded = grid.rowCount() == 0 && !text.empty(); isNeeded != IsShown()) {
        if (isNeeded) place();
        Show(isNeeded);
    }
}

void EmptyNotice::place() {
    constexpr int margin = 30, leastWidth = 60; // the margin includes the icon
    const wxRect cells = grid.viewport().GetRect();
    // Starts from the whole text again, so that line breaks for an earlier width don't remain.
    label->SetLabel(text);
    // A width of 200 wraps at 170, and a width of 80 at 60.
    label->Wrap(std::max(cells.width - margin, leastWidth));
    Fit();
    Move(wxRect(GetSize()).CentreIn(cells).GetPosition());
}

} // namespace qwx
