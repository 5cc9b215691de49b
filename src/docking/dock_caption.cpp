/*
 * Draws a docked window's caption and turns mouse events on it into button clicks, drags and
 * selection. Painting also lays out the buttons: `drawButtons` stores the area of each visible
 * button, and the mouse handlers use these areas to find the button under the pointer. `current`
 * links the handlers: a press or a hover sets it, a release clicks it, and `letGo` clears it.
 * Changes to the buttons, the title or the focus only ask for a repaint, and `onPaint` then reads
 * the new values.
 */
#include "docking/dock_caption.h"

#include <algorithm>
#include <utility>

#include <wx/dcbuffer.h>
#include <wx/sizer.h>

#include "docking/docked_window.h"
#include "widgets/graphics/elide.h"
#include "widgets/graphics/gradient_groups.h"
#include "widgets/graphics/text_scale.h"
#include "widgets/windows/app.h"
#include "widgets/windows/window_nesting.h"

namespace {

constexpr int gap = 2;
const wxSize dragFrameSize(150, 20);

int buttonSize() {
    return qwx::lengthForTexts(16);
}

wxColour captionColour(bool active) {
    qwx::SmartGradient caption;
    qwx::resolveGradientReference(active ? "Preferences/FrameCaption" : "Preferences/FrameCaptionInactive",
                                  caption);
    return qwx::toWxColour(caption.gradient().colourAt(0));
}

wxColour textColour(bool active) {
    return qwx::SmartColour(active ? "Preferences/FrameCaptionText" : "Preferences/FrameCaptionTextInactive");
}

} // namespace

DockCaption::DockCaption(wxWindow* parent, const quor::String& title, DockedWindow* owner)
    : Panel(parent, wxFULL_REPAINT_ON_RESIZE), owner(owner), text(title) {
    setFocusRule(qwx::FocusRule::Refuses);
    // The wxAutoBufferedPaintDC in `onPaint` needs this style, which also keeps the system from
    // erasing the background first.
    SetBackgroundStyle(wxBG_STYLE_PAINT);
    updateHeight();
    Bind(wxEVT_PAINT, [this](wxPaintEvent&) { onPaint(); });
    Bind(wxEVT_LEFT_DOWN, &DockCaption::onPress, this);
    // The second press of a quick pair arrives as a double click, and would be lost to the buttons
    // without this.
    Bind(wxEVT_LEFT_DCLICK, &DockCaption::onPress, this);
    Bind(wxEVT_LEFT_UP, &DockCaption::onRelease, this);
    Bind(wxEVT_MOTION, &DockCaption::onMove, this);
    Bind(wxEVT_LEAVE_WINDOW, [this](wxMouseEvent&) { letGo(); });
    // wxWidgets demands a handler for this event from a window that captures the mouse.
    Bind(wxEVT_MOUSE_CAPTURE_LOST, [this](wxMouseCaptureLostEvent&) { letGo(); });
    updateActive(FindFocus());
    qwx::App::focusChanged().connect(this, [this](wxWindow*, wxWindow* focused) {
        // When no window has the focus, the caption keeps the look it had.
        if (focused) updateActive(focused);
    });
}

void DockCaption::setTitle(const quor::String& title) {
    text = title;
    Refresh();
}

void DockCaption::setIcon(const qwx::Icon& newIcon) {
    icon = newIcon;
    Refresh();
}

bool DockCaption::SetFont(const wxFont& font) {
    if (!Panel::SetFont(font)) return false;
    updateHeight();
    if (auto* sizer = GetContainingSizer()) sizer->Layout();
    return true;
}

void DockCaption::updateHeight() {
    // Equal limits fix the height, while -1 leaves the width free. If a button is 16 high and the
    // text 15, the caption gets max(16, 15 + 2 * 2) = 19.
    const int height = std::max(buttonSize(), GetCharHeight() + 2 * gap);
    SetMinSize({-1, height});
    SetMaxSize({-1, height});
}

void DockCaption::fitWidthToTitle() {
    const int width = std::max(GetMinWidth(), GetTextExtent(text).x + 2 * gap);
    SetMinSize({width, GetMinHeight()});
}

void DockCaption::updateActive(const wxWindow* focused) {
    const bool inside = qwx::isInside(focused, GetParent());
    if (std::exchange(active, inside) != inside) Refresh();
}

// Buttons

quor::RCPtr<DockButton> DockCaption::addButton(const quor::RCPtr<DockButton>& button,
                                               const quor::String& toolTip) {
    button->toolTip = toolTip;
    ownButtons.push_back(button);
    listenTo(button);
    return button;
}

void DockCaption::setExtraButtons(const Buttons& buttons) {
    // The old buttons may live on elsewhere, so they are disconnected before the list is replaced.
    for (const auto& button : extraButtons) button->changed.disconnect(this);
    extraButtons = buttons;
    for (const auto& button : extraButtons) listenTo(button);
    Refresh();
}

void DockCaption::listenTo(const quor::RCPtr<DockButton>& button) {
    button->changed.connect(this, [this] { Refresh(); });
}

DockCaption::Buttons DockCaption::visibleButtons() const {
    // Own buttons come first and drawing runs from right to left, so the extra ones lie to the
    // left of them.
    Buttons visible = ownButtons;
    visible.insert(visible.end(), extraButtons.begin(), extraButtons.end());
    std::erase_if(visible, [](const auto& button) { return !button->isVisible(); });
    return visible;
}

quor::RCPtr<DockButton> DockCaption::buttonAt(const wxPoint& position) const {
    for (const auto& button : visibleButtons()) {
        if (button->area.Contains(position)) return button;
    }
    return nullptr;
}

// Painting

void DockCaption::onPaint() {
    wxAutoBufferedPaintDC dc(this);
    const wxColour background = captionColour(active);
    dc.SetBackground(background);
    dc.Clear();
    dc.SetFont(GetFont());
    dc.SetTextForeground(textColour(active));
    drawTitle(dc, drawButtons(dc, textColour(active), background));
}

/// Returns the left end of the buttons.
int DockCaption::drawButtons(wxDC& dc, const wxColour& tint, const wxColour& background) {
    const wxSize size = GetClientSize();
    const int side = buttonSize();
    // With a width of 200 and a side of 16, the first button starts at 199 - 18 = 181 and the next
    // at 163. A hidden button takes no room; it keeps its old area, but `buttonAt` doesn't test
    // it.
    int x = size.x - 1;
    for (const auto& button : visibleButtons()) {
        x -= side + gap;
        button->area = {x, (size.y - side) / 2, side, side};
        button->draw(dc, this, tint, background);
    }
    return x;
}

void DockCaption::drawTitle(wxDC& dc, int end) {
    const int height = GetClientSize().y;
    const wxBitmap picture = icon.getBitmap(this);
    int start = gap;
    if (picture.IsOk()) {
        const wxSize size = icon.bitmapSize(this);
        dc.DrawBitmap(picture, gap, (height - size.y) / 2, true);
        start = size.x + 2 * gap;
    }
    // The icon and the buttons have left no room for the title, and the clip below needs a
    // positive width.
    if (end <= start) return;
    const int top = (height - dc.GetCharHeight()) / 2;
    const wxDCClipper clip(dc, start, top, end - start, dc.GetCharHeight());
    dc.DrawText(qwx::ellipsizeEnd(text, end - start, dc), start, top);
}

// The mouse

void DockCaption::onPress(wxMouseEvent& event) {
    if (owner && event.ControlDown()) {
        owner->setSelected(true);
        return;
    }
    if (owner) owner->setFocus();
    const auto pressed = buttonAt(event.GetPosition());
    // Clears the hover or press of another button before `current` moves on, or that button would
    // stay highlighted.
    if (pressed != current) letGo();
    current = pressed;
    if (pressed) {
        pressed->isPressed = pressed->isHovered = true;
        if (!HasCapture()) CaptureMouse();
        Refresh();
    } else if (owner) {
        owner->startDrag(event.GetButton(), ClientToScreen(event.GetPosition()));
    }
}

void DockCaption::onRelease(wxMouseEvent& event) {
    if (HasCapture()) ReleaseMouse();
    const auto released = current;
    // Worked out before `letGo`, which clears `isPressed` and `current`. `released` keeps the
    // button for the click.
    const bool isClick = released && released->isPressed && released->area.Contains(event.GetPosition());
    letGo();
    if (isClick) released->click(); // this may destroy the caption
}

void DockCaption::onMove(wxMouseEvent& event) {
    const auto under = buttonAt(event.GetPosition());
    SetToolTip(under ? under->toolTip : quor::String());
    if (current && HasCapture()) {
        // While the mouse is captured, the pressed button stays current. Moving off it only drops
        // the hover, and moving back restores it.
        current->isHovered = under == current;
    } else if (under != current) {
        letGo();
        current = under;
        if (current) current->isHovered = true;
    }
    Refresh();
}

void DockCaption::letGo() {
    if (!current) return;
    current->isHovered = current->isPressed = false;
    current = nullptr;
    Refresh();
}

qwx::DragFrame* createCaptionDragFrame(wxWindow* parent, const quor::String& title, const qwx::Icon& icon) {
    auto* frame = new qwx::DragFrame(parent);
    auto* caption = new DockCaption(frame, title);
    caption->setIcon(icon);
    // Lifts the fixed height that the constructor set. The minimum has to be set before
    // `fitWidthToTitle`, which only widens it: a title 200 wide gives max(150, 200 + 4) = 204, at
    // a height of 20.
    caption->SetMaxSize(wxDefaultSize);
    caption->SetMinSize(dragFrameSize);
    caption->fitWidthToTitle();
    caption->SetSize(caption->GetMinSize());
    frame->setContent(caption);
    frame->SetSize(caption->GetMinSize());
    return frame;
}
