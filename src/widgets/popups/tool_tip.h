#pragma once

#include <type_traits> // wx/weakref.h needs it

#include <wx/event.h>
#include <wx/popupwin.h>
#include <wx/timer.h>
#include <wx/weakref.h>

#include "framework/base/guarded_object.h"
#include "framework/base/string.h"

/// Asks for the text of a window's tool tip. It goes to the window itself and then to those that it stands
/// in; whoever knows the text fills it in.
class QwxToolTipQueryEvent final : public wxEvent {
  public:
    explicit QwxToolTipQueryEvent(wxWindow* window = nullptr);
    wxEvent* Clone() const override { return new QwxToolTipQueryEvent(*this); }

    wxWeakRef<wxWindow> window;
    quor::String text;
    quor::String cutText; ///< what the window shows without having the room for it; stands above the tip
};

wxDECLARE_EVENT(EVT_TOOL_TIP_QUERY, QwxToolTipQueryEvent);

namespace qwx {

/// The HTML page that shows a piece of HTML in the theme's colours.
quor::String toolTipPage(const quor::String& body);

/// A small page beside the pointer, which doesn't take clicks. A text that begins with "<!--html-->" is shown
/// as HTML, any other as it is.
class ToolTip final : public wxPopupWindow {
  public:
    ToolTip(wxWindow* parent, const quor::String& text, wxPoint pointer);

    const quor::String& text() const { return shownText; }

  private:
    const quor::String shownText;
};

/// Shows the tool tips of all windows, in place of the desktop's own ones: what a QwxToolTipQueryEvent
/// answers, else what was given to `wxWindow::SetToolTip`.
class ToolTipService : public quor::GuardedObject {
  public:
    static ToolTipService& instance();

    /// Before it, the desktop shows plain tool tips.
    void start();
    bool isActive() const { return active; }

    /// For how many seconds the pointer rests before a tool tip comes.
    double dwellTime() const { return dwellSeconds; }
    void setDwellTime(double seconds) { dwellSeconds = seconds; }
    /// For how many seconds a tool tip stays. With 0 there are none.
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
    wxTimer timer;                 // until a tool tip comes or goes
    wxWeakRef<wxWindow> topWindow; // the pointer was in it last
    wxPoint pointer;
    wxWeakRef<ToolTip> toolTip;
    quor::String seenText; // doesn't come again before the pointer has been elsewhere
};

} // namespace qwx
