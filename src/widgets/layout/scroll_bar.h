#pragma once

#include <memory>

#include <wx/scrolbar.h>

#include "framework/base/guarded_object.h"

namespace qwx {

class ScrollBarImpl;

/// A scroll bar that isn't a part of a scrolled window. With the program's own theme, it is drawn by the
/// program. Otherwise it is the desktop's scroll bar.
class ScrollBar : public wxScrollBar, public quor::GuardedObject {
  public:
    /// The orientation is `wxVERTICAL` or `wxHORIZONTAL`.
    ScrollBar(wxWindow* parent, int orientation);
    ~ScrollBar() override;

    void SetScrollbar(int position, int thumbSize, int range, int pageSize, bool refresh = true) override;
    /// Sets the position. Sends `wxEVT_SCROLL_CHANGED` only if the program draws the scroll bar.
    void SetThumbPosition(int position) override;
    int GetThumbPosition() const override;
    int GetThumbSize() const override;
    int GetPageSize() const override;
    int GetRange() const override;
    bool ScrollLines(int lines) override;

    bool AcceptsFocus() const override { return !impl && wxScrollBar::AcceptsFocus(); }
    bool AcceptsFocusFromKeyboard() const override { return AcceptsFocus(); }

  private:
    friend class ScrollBarImpl;

    void bindEvents();
    void lineStep(int direction);
    void pageStep(int direction);
    void trackThumbPosition(int position);
    void send(wxEventType type);

    std::unique_ptr<ScrollBarImpl> impl; // null for the desktop's scroll bar
};

} // namespace qwx
