/*
 * Turns the callbacks of a drag into a marked area: `dragStart` creates the hint, each move clips
 * and reports the band, and the end destroys the hint.
 */
#include "widgets/dragging/rubber_band_select.h"

namespace qwx {

RubberBandSelect::~RubberBandSelect() {
    removeHint();
}

void RubberBandSelect::dragStart(const DragInfo&) {
    removeHint();
    if (target) hint = new AreaHint(target);
}

void RubberBandSelect::dragMove(const DragInfo& info) {
    if (!hint) return;
    const wxRect window = target->GetScreenRect();
    wxRect band = wxRect(info.startPosition, info.position).Intersect(window);
    // In a window at (100, 50), the screen position (130, 70) becomes (30, 20).
    band.Offset(-window.GetPosition());
    hint->mark(band);
    rectChanged.emit(band);
}

bool RubberBandSelect::dragDrop(bool, const DragInfo&) {
    if (!hint) return false;
    finished.emit();
    return true;
}

void RubberBandSelect::dragEnd(bool, const DragInfo&) {
    removeHint();
}

void RubberBandSelect::removeHint() {
    if (!hint) return;
    hint->Hide();
    hint->Destroy();
    hint = nullptr;
}

} // namespace qwx
