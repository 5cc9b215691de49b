#pragma once

#include <memory>

#include <wx/scrolbar.h>

#include "framework/base/guarded_object.h"

namespace qwx {

class ScrollBarImpl;

/// A scroll bar that stands by itself. Where the program's own theme is on, it has the program's look, with
/// an arrow at each end; else it is the desktop's.
class ScrollBar : public wxScrollBar, public quor::GuardedObject {
  public:
    /// `wxVERTICAL`, or `wxHORIZONTAL` for any other value.
    ScrollBar(wxWindow* parent, int orientation);
    ~ScrollBar() override;

    void SetScrollbar(int position, int thumbSize, int range, int pageSize, bool refresh = true) override;
    /// The program's own one keeps to the range, and sends `wxEVT_SCROLL_CHANGED` when it moves.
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

    std::unique_ptr<ScrollBarImpl> impl; // null for the desktop's own one
};

} // namespace qwx
