/*
 * Shows tool tips drawn by the program itself. A filter watches the program's events: pointer
 * moves restart a timer, and when it runs out with the pointer at rest, the service finds the
 * innermost window under the pointer, asks it and then its parents for a text, and opens a
 * ToolTip. The same timer then counts the show time. Clicks, keys and the wheel hide the tip and
 * stop the timer. `seenText` links these steps: it keeps a text that has had its time from coming
 * back while the pointer stays.
 */
#include "widgets/popups/tool_tip.h"

#include <algorithm>

#include <wx/display.h>
#include <wx/html/htmlwin.h>
#include <wx/utils.h>

#include "framework/serial/xml/xml_codec.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/graphics/smart_colour.h"
#include "widgets/windows/app.h"
#include "widgets/windows/destroy_later.h"

wxDEFINE_EVENT(EVT_TOOL_TIP_QUERY, QwxToolTipQueryEvent);

QwxToolTipQueryEvent::QwxToolTipQueryEvent(wxWindow* window)
    : wxEvent(0, EVT_TOOL_TIP_QUERY), window(window) {
    m_propagationLevel = wxEVENT_PROPAGATE_MAX;
}

namespace qwx {

namespace {

quor::String colourText(wxSystemColour index) {
    return quor::colourToString(toColourRgba(systemColour(index)));
}

const wchar_t* const htmlMark = L"<!--html-->";

quor::String bodyOf(const quor::String& text) {
    if (text.StartsWith(htmlMark)) return text;
    // Escaping comes first; the other way round, the added line break tags would be escaped, too.
    quor::String body = quor::XmlCodec::escaped(text);
    body.Replace(L"\n", L"<br/>");
    return body;
}

/// Returns the height without the empty line that the toolkit adds at the end.
int heightOf(const wxHtmlCell& page) {
    int height = 0;
    wxHtmlTerminalCellsInterator cell(page.GetFirstTerminal(), page.GetLastTerminal());
    for (; cell; ++cell) height = std::max(height, cell->GetAbsPos().y + cell->GetHeight());
    return height;
}

/// Makes the window as large as its page. A wide page is wrapped.
void fitToPage(wxHtmlWindow& view) {
    constexpr int widest = 400;
    constexpr int margin = 5;
    view.SetBorders(margin);
    auto* page = view.GetInternalRepresentation();
    // The first layout finds the width of the content, the second wraps to it. A text of 120
    // pixels gives a window 130 wide, a text of 900 one of 410.
    page->Layout(widest);
    const int width = std::min(page->GetMaxTotalWidth(), widest);
    page->Layout(width);
    view.SetClientSize(width + 2 * margin, heightOf(*page) + 2 * margin);
}

/// Returns a place below the pointer, or above it if there is no room below.
wxPoint placeAt(wxPoint pointer, wxSize size) {
    constexpr int pointerHeight = 20;
    const int display = wxDisplay::GetFromPoint(pointer);
    const auto area = wxDisplay(display == wxNOT_FOUND ? 0U : static_cast<unsigned>(display)).GetClientArea();
    const int below = pointer.y + pointerHeight;
    // With the pointer at y 1000, a height of 60 and a bottom of 1079, the tip would reach 1080,
    // so it goes above the pointer, to 938.
    const int y = below + size.y <= area.GetBottom() ? below : pointer.y - size.y - 2;
    const int x = std::min(pointer.x, area.GetRight() - size.x);
    return {std::max(x, area.x), std::max(y, area.y)};
}

wxWindow* windowAt(wxWindow& window, wxPoint pointer) {
    const auto& children = window.GetChildren();
    // Goes from the last child to the first, so of overlapping siblings the later one wins.
    // Top-level children are windows of their own and don't count.
    for (auto child = children.rbegin(); child != children.rend(); ++child) {
        const bool isInside =
            (*child)->IsShown() && !(*child)->IsTopLevel() && (*child)->GetScreenRect().Contains(pointer);
        if (isInside) return windowAt(**child, pointer);
    }
    return &window;
}

quor::String toolTipOf(wxWindow& window) {
    QwxToolTipQueryEvent question(&window);
    window.GetEventHandler()->ProcessEvent(question);
    const quor::String tip = question.text.isEmpty() ? quor::String(window.GetToolTipText()) : question.text;
    if (tip.isEmpty() || question.cutText.isEmpty()) return tip + question.cutText;
    if (!tip.StartsWith(htmlMark)) return question.cutText + "\n\n" + tip;
    // The mark has to stand at the very front, as bodyOf looks for it only there. The cut text is
    // escaped so that it fits into the HTML.
    return htmlMark + bodyOf(question.cutText) + "<br/><br/>" + tip;
}

} // namespace

quor::String toolTipPage(const quor::String& body) {
    // The body is added after the colours are filled in, so a "%1" in it stays as it is.
    return quor::String("<html><body bgcolor=\"%0\" text=\"%1\" link=\"%2\">\n")
               .arg(colourText(wxSYS_COLOUR_WINDOW))
               .arg(colourText(wxSYS_COLOUR_WINDOWTEXT))
               .arg(colourText(wxSYS_COLOUR_HIGHLIGHT))
               .text() +
           body + "\n</body>\n</html>\n";
}

ToolTip::ToolTip(wxWindow* parent, const quor::String& text, wxPoint pointer)
    : wxPopupWindow(parent, wxBORDER_NONE), shownText(text) {
    SetName(quor::String("toolTip"));
    SetBackgroundColour(systemColour(wxSYS_COLOUR_BTNSHADOW));
    auto* view = new wxHtmlWindow(this, wxID_ANY, {1, 1}, wxDefaultSize,
                                  wxBORDER_NONE | wxHW_SCROLLBAR_NEVER | wxHW_NO_SELECTION);
    view->SetStandardFonts(GetFont().GetPointSize(), GetFont().GetFaceName());
    // The order matters: fitToPage measures the page that was just set, and placeAt needs the
    // final size.
    view->SetPage(toolTipPage(bodyOf(text)));
    fitToPage(*view);
    SetClientSize(view->GetSize() + wxSize(2, 2)); // room for a border of one pixel
    Move(placeAt(pointer, GetSize()));
    gtk::letClicksThrough(*this);
}

ToolTipService& ToolTipService::instance() {
    static auto& service = *new ToolTipService; // never destroyed, so that it outlives the toolkit
    return service;
}

ToolTipService::ToolTipService() {
    timer.Bind(wxEVT_TIMER, [this](wxTimerEvent&) { onTimer(); });
}

void ToolTipService::start() {
    if (active) return;
    active = true;
    gtk::showNativeToolTips(false);
    App::addTransientWindow(this, [this](wxEvent& event) {
        watch(event);
        return wxEventFilter::Event_Skip;
    });
}

void ToolTipService::watch(const wxEvent& event) {
    const auto type = event.GetEventType();
    const auto isOneOf = [type](auto... types) { return ((type == types) || ...); };
    if (type == wxEVT_LEAVE_WINDOW) seenText.clear();
    if (isOneOf(wxEVT_MOTION, wxEVT_ENTER_WINDOW, wxEVT_LEAVE_WINDOW)) {
        onPointerMoved(wxDynamicCast(event.GetEventObject(), wxWindow));
    } else if (isOneOf(wxEVT_LEFT_DOWN, wxEVT_MIDDLE_DOWN, wxEVT_RIGHT_DOWN, wxEVT_MOUSEWHEEL,
                       wxEVT_CHAR_HOOK, wxEVT_ACTIVATE)) {
        hide();
    }
}

void ToolTipService::onPointerMoved(wxWindow* window) {
    if (window) topWindow = wxGetTopLevelParent(window);
    pointer = wxGetMousePosition();
    if (toolTip) {
        // Waits, as the window may be about to change the text of its tool tip.
        App::postToMainThread(this, [this] { hideIfPointerLeft(); });
    } else {
        // Each move starts the wait afresh. While a tip is shown, the timer is left alone, so that
        // moves don't prolong the show time.
        startTimer(dwellSeconds);
    }
}

void ToolTipService::hideIfPointerLeft() {
    // The tip may have gone between the posting and this call.
    if (!toolTip || textAtPointer() == toolTip->text()) return;
    hide();
    seenText.clear();
    startTimer(dwellSeconds);
}

void ToolTipService::onTimer() {
    // With a tip on the screen, the timer has counted its show time. `seenText` stays set, so the
    // same tip doesn't open again at once.
    if (toolTip) return hide();
    const auto position = wxGetMousePosition();
    if (position != pointer) { // over disabled controls, the pointer moves without events
        pointer = position;
        return startTimer(dwellSeconds);
    }
    const auto text = textAtPointer();
    const bool isNew = text != seenText;
    seenText = text;
    if (isNew && !text.isEmpty() && showSeconds > 0) show(text);
}

void ToolTipService::show(const quor::String& text) {
    toolTip = new ToolTip(topWindow, text, pointer);
    toolTip->Show();
    startTimer(showSeconds);
}

void ToolTipService::hide() {
    timer.Stop();
    if (!toolTip) return;
    toolTip->Hide();
    destroyLater(toolTip);
    toolTip = nullptr;
}

quor::String ToolTipService::textAtPointer() const {
    // No tips while a mouse button is down, such as during a drag.
    if (!topWindow || !gtk::isPointerIn(*topWindow) || wxGetMouseState().ButtonIsDown(wxMOUSE_BTN_ANY))
        return {};
    // The innermost window with a text wins; the search ends at the top-level window.
    for (auto* window = windowAt(*topWindow, wxGetMousePosition()); window; window = window->GetParent()) {
        if (const auto text = toolTipOf(*window); !text.isEmpty()) return text;
        if (window->IsTopLevel()) break;
    }
    return {};
}

void ToolTipService::startTimer(double seconds) {
    // Waits at least 1 ms, even for a time of 0. Starting a running timer restarts it, so one
    // timer is enough.
    timer.StartOnce(std::max(1, static_cast<int>(seconds * 1000)));
}

} // namespace qwx
