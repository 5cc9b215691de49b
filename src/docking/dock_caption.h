#pragma once

#include <vector>

#include "docking/dock_button.h"
#include "widgets/dragging/drag_frame.h"
#include "widgets/windows/panel.h"

class DockedWindow;

/// The title bar of a docked window, by which it is dragged: an icon, the title, and buttons at the right
/// end.
class DockCaption final : public qwx::Panel {
  public:
    /// Without an owner, the caption can't be used for dragging.
    DockCaption(wxWindow* parent, const quor::String& title, DockedWindow* owner = nullptr);

    const quor::String& title() const { return text; }
    void setTitle(const quor::String& title);
    void setIcon(const qwx::Icon& icon);

    /// Adds a button at the left of the earlier buttons.
    quor::RCPtr<DockButton> addButton(const quor::RCPtr<DockButton>& button, const quor::String& toolTip);
    /// Sets the buttons of the window that is shown now.
    void setExtraButtons(const std::vector<quor::RCPtr<DockButton>>& buttons);

    /// True while the keyboard's focus is in the docked window.
    bool isActive() const { return active; }
    /// Makes the caption at least as wide as its title.
    void fitWidthToTitle();
    bool SetFont(const wxFont& font) override;

  private:
    using Buttons = std::vector<quor::RCPtr<DockButton>>;

    void updateHeight();
    void updateActive(const wxWindow* focused);
    void onPaint();
    int drawButtons(wxDC& dc, const wxColour& tint, const wxColour& background);
    void drawTitle(wxDC& dc, int end);
    void onPress(wxMouseEvent& event);
    void onRelease(wxMouseEvent& event);
    void onMove(wxMouseEvent& event);
    void letGo();

    void listenTo(const quor::RCPtr<DockButton>& button);
    Buttons visibleButtons() const;
    quor::RCPtr<DockButton> buttonAt(const wxPoint& position) const;

    DockedWindow* const owner;
    quor::String text;
    qwx::Icon icon;
    Buttons ownButtons;
    Buttons extraButtons;
    quor::RCPtr<DockButton> current; ///< under the pointer, or pressed
    bool active = false;
};

/// Makes the frame that follows the pointer while a docked window or a tab is dragged.
qwx::DragFrame* createCaptionDragFrame(wxWindow* parent, const quor::String& title, const qwx::Icon& icon);
