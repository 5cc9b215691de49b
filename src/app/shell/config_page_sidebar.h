#pragma once

#include <optional>

#include "widgets/windows/animation.h"
#include "widgets/windows/panel.h"

class PageList;

namespace qwx {
class Button;
}

/// The list of pages at the left of the main window. When collapsed, it shows only icons, and slides out over
/// the page while the pointer rests on it.
///
/// The list covers only sibling windows that were made earlier, so make the bar last.
class ConfigPageSidebar final : public qwx::Panel {
  public:
    /// `fill` adds the pages.
    ConfigPageSidebar(wxWindow* parent, const std::function<void(PageList&)>& fill);

    PageList& list() const { return *pages; }

    bool isExpanded() const { return expanded; }
    void setExpanded(bool on);
    bool isLocked() const { return locked; }
    void setLocked(bool on);
    bool isSlidOut() const { return slidOut; }

  private:
    wxSize DoGetBestSize() const override;
    void layOutSheet();
    void applyState();
    void changeState(bool& state, bool on, const char* setting);
    int expandedWidth() const;
    void placeSheet(int width);

    void onPointer(wxMouseEvent& event);
    void beginSliding();
    void slide(double progress);
    void slideBack();
    void watch(const wxEvent& event);

    qwx::Panel* const sheet; ///< contains the list and the buttons
    PageList* const pages;
    qwx::Button* const expandButton;
    qwx::Button* const lockButton;
    std::optional<qwx::Animation> sliding;
    wxPoint lastPointer;
    bool expanded;
    bool locked;
    bool slidOut = false;
    bool hasChosen = false; ///< true if a page was clicked since the pointer came
};
