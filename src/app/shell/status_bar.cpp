/*
 * Lays child windows over the fields of a wxStatusBar and paints nothing itself but the
 * background. Widths come first and places second: applyWidths sets the fields from the text sizes
 * and then calls placeWindows, which moves the children into the resulting rectangles. A change of
 * size needs just the second step. In idle time updateStatus asks the ports whether they are open,
 * and the widths are set anew if a label has appeared or vanished.
 */
#include "app/shell/status_bar.h"

#include <wx/dcclient.h>
#include <wx/gauge.h>

#include "framework/base/translate.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/theme.h"
#include "widgets/windows/run_guarded.h"

namespace {

// The values are field indexes. Ports follow from FirstPortField on, so port n of the vector has
// the field FirstPortField + n, and a new fixed field must be put before it.
enum StatusField { MessageField, ProgressField, AttachedDisplayField, SetupCheckField, FirstPortField };

const wxSize fieldMargin(3, 1);
constexpr int textInset = 5;

wxRect indented(wxRect field) {
    field.x += textInset;
    field.width = std::max(0, field.width - textInset);
    return field;
}

/// Returns a window's place in its field: as high as its text, and in the middle of the line.
wxRect centredLine(const wxRect& field, const wxWindow& window) {
    // A text 15 high in a field 23 high starts 4 below the field's top. A text higher than the
    // field is cut to the field's height.
    const int height = std::min(window.GetBestSize().y, field.height);
    return {field.x, field.y + (field.height - height) / 2, field.width, height};
}

} // namespace

StatusBar::StatusBar(wxWindow* frame)
    : wxStatusBar(frame, wxID_ANY, wxFULL_REPAINT_ON_RESIZE),
      message(new qwx::Label(this, " ", wxST_NO_AUTORESIZE | wxST_ELLIPSIZE_END)),
      gauge(
          new wxGauge(this, wxID_ANY, 100, wxDefaultPosition, wxDefaultSize, wxGA_HORIZONTAL | wxGA_SMOOTH)) {
    // This style leaves the background to the paint handler below. That handler doesn't skip its
    // event, so the toolkit's own borders and texts aren't drawn.
    SetBackgroundStyle(wxBG_STYLE_PAINT);
    const auto takeColours = [this] {
        SetBackgroundColour(qwx::SmartColour("Preferences/StatusBar"));
        SetForegroundColour(qwx::SmartColour("Preferences/StatusText"));
        message->SetForegroundColour(GetForegroundColour());
        Refresh();
    };
    takeColours();
    qwx::systemColoursChanged().connect(this, takeColours);
    gauge->Hide();
    applyWidths();

    Bind(wxEVT_PAINT, [this](wxPaintEvent&) {
        wxPaintDC dc(this);
        dc.SetBackground(GetBackgroundColour());
        dc.Clear();
    });
    Bind(wxEVT_SIZE, [this](wxSizeEvent& event) {
        event.Skip();
        placeWindows();
    });
    Bind(wxEVT_IDLE, [this](wxIdleEvent& event) {
        event.Skip();
        updateStatus();
    });
}

void StatusBar::setIndicator(Indicator field, wxWindow* window) {
    // The bar keeps the bare pointer and moves the window at each later layout, so the window has
    // to live as long as the bar does.
    const bool isCheck = field == Indicator::SetupCheck;
    (isCheck ? setupCheck : attachedDisplay) = window;
    quor::AssignHelpId(isCheck ? "StatusBar/SetupCheck" : "StatusBar/attachedDisplay", window);
    placeWindows();
}

void StatusBar::addCanPort(std::function<bool()> isOpen, std::function<void()> showWindow) {
    // Ports are numbered from 1 in the order of the calls: the first becomes CAN1 with the help
    // key "StatusBar/can1". If that key isn't registered, its tip is made from the pattern
    // "StatusBar/can%0".
    const int number = int(ports.size()) + 1;
    auto* const label =
        new qwx::IconLabel(this, FindThemedPng("connect"), quor::translate("CAN%0").arg(number));
    const std::string key = "StatusBar/can" + std::to_string(number);
    if (!quor::helpIdRegistry().find(key))
        quor::helpIdRegistry().merge({.key = key, .tip = quor::helpId("StatusBar/can%0").status.arg(number)});
    quor::AssignHelpId(key, label);
    // The label stays hidden, with a field of width 0, until updateStatus finds the port open.
    label->Hide();
    label->SetBackgroundColour(GetBackgroundColour());
    label->SetForegroundColour(GetForegroundColour());
    label->clicked.connect(this, [this, show = std::move(showWindow)] { runGuarded(this, show); });
    ports.push_back({label, std::move(isOpen)});
    applyWidths();
}

void StatusBar::updateStatus() {
    bool hasChanged = false;
    // Show returns true only if the visibility changes. The operator |= evaluates its right side
    // every time, so no port is skipped after the first change.
    for (const Port& port : ports) hasChanged |= port.label->Show(port.isOpen());
    if (hasChanged) applyWidths();
}

void StatusBar::DoUpdateStatusText(int field) {
    // The message label shows the text, since the paint handler draws none.
    message->SetLabelText(GetStatusText(field));
}

/// Adapts the fields to the present size of the texts.
bool StatusBar::Layout() {
    applyWidths();
    return true;
}

void StatusBar::applyWidths() {
    const int indicatorWidth = GetTextExtent(wxS("8888888888888888")).x;
    gauge->SetSize(wxSize(indicatorWidth, 15));
    // The -1 below gives the message all the width that is left. If the sample text is 112 wide,
    // the three indicator fields get 118 each, and an open port with a label 60 wide gets 66.
    std::vector<int> widths(FirstPortField, indicatorWidth + 2 * fieldMargin.x);
    widths[MessageField] = -1;
    for (const Port& port : ports)
        widths.push_back(port.label->IsShown() ? port.label->GetBestSize().x + 2 * fieldMargin.x : 0);
    SetFieldsCount(int(widths.size()), widths.data());
    placeWindows();
}

void StatusBar::placeWindows() {
    message->SetSize(centredLine(indented(fieldRect(MessageField)), *message));
    gauge->Move(fieldRect(ProgressField).GetPosition() + fieldMargin);
    if (attachedDisplay) attachedDisplay->SetSize(indented(fieldRect(AttachedDisplayField)));
    if (setupCheck) setupCheck->SetSize(fieldRect(SetupCheckField).Deflate(fieldMargin));
    for (int field = FirstPortField; const Port& port : ports) {
        if (port.label->IsShown()) port.label->SetSize(fieldRect(field).Deflate(fieldMargin));
        // Hidden ports are counted too, because they keep their fields.
        ++field;
    }
}

wxRect StatusBar::fieldRect(int field) const {
    wxRect area;
    GetFieldRect(field, area);
    // The toolkit has subtracted borders, which aren't drawn here.
    area.Inflate(GetBorderX(), 0);
    // A closed port's field can come out narrower than nothing once borders are subtracted.
    area.width = std::max(area.width, 0);
    return area;
}
