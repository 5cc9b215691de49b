#pragma once

#include <type_traits> // wx/weakref.h needs it

#include <wx/event.h>
#include <wx/popupwin.h>
#include <wx/timer.h>
#include <wx/weakref.h>

#include "framework/base/guarded_object.h"
#include "framework/base/string.h"

/// Asks a window, and then its parents, for the text of the window's tool tip.
class QwxToolTipQueryEvent final : public wxEvent {
  public:
    explicit QwxToolTipQueryEvent(wxWindow* window = nullptr);
    wxEvent* Clone() const override { return new QwxToolTipQueryEvent(*this); }

    wxWeakRef<wxWindow> window;
    quor::String text;
    quor::String cutText; ///< a text that the window cuts off; the tool tip begins with it
};

wxDECLARE_EVENT(EVT_TOOL_TIP_QUERY, QwxToolTipQueryEvent);

namespace qwx {

/// Returns an HTML page that shows a piece of HTML in the theme's colours.
quor::String toolTipPage(const quor::String& body);

/// Shows a text beside the pointer. A text that begins with "<!--html-->" is shown as HTML.
class ToolTip final : public wxPopupWindow {
  public:
    ToolTip(wxWindow* parent, const quor::String& text, wxPoint pointer);

    const quor::String& text() const { return shownText; }

  private:
    const quor::String shownText;
};

/// Shows the tool tips of all windows in place of the desktop's own ones. The text is the answer to a
/// QwxToolTipQueryEvent, or else the text from `wxWindow::SetToolTip`.
class ToolTipService : public quor::GuardedObject {
  public:
    static ToolTipService& instance();

    void start();
    bool isActive() const { return active; }

    /// The seconds that the pointer has to rest before a tool tip appears.
    double dwellTime() const { return dwellSeconds; }
    void setDwellTime(double seconds) { dwellSeconds = seconds; }
    /// The seconds that a tool tip stays. With 0, none are shown.
    double showTime() const { return showSeconds; }
    void setShowTime(double seconds) { showSeconds = seconds; }

  private:
    ToolTipService();

    void watch(const wxEvent& event);
    void onPointerMoved(wxWindow* window);
    void onTimer();
    void show(const quor::String& text);
    void hide();
    void hideIfPointerLeft();
    quor::String textAtPointer() const;
    void startTimer(double seconds);

    double dwellSeconds = 0.5;
    double showSeconds = 5;
    bool active = false;
    wxTimer timer;                 // runs until a tool tip appears or disappears
    wxWeakRef<wxWindow> topWindow; // the last window in which the pointer was
    wxPoint pointer;
    wxWeakRef<ToolTip> toolTip;
    quor::String seenText; // the last text, which isn't shown again until the pointer has been elsewhere
};

} // namespace qwx
