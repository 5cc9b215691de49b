/*
 * Gives a link the colours of the theme, and turns clicks and keys into one hyperlink event. The
 * handler of that event emits `clicked` if a slot is connected, and otherwise skips it so that the
 * toolkit goes on.
 */
#include "widgets/inputs/hyperlink.h"

#include "widgets/graphics/theme.h"

namespace qwx {

Hyperlink::Hyperlink(wxWindow* parent, const quor::String& label)
    : wxGenericHyperlinkCtrl(parent, wxID_ANY, label, {}, wxDefaultPosition, wxDefaultSize,
                             wxBORDER_NONE | wxHL_CONTEXTMENU | wxHL_ALIGN_LEFT, L"hyperlink") {
    takeColours();
    systemColoursChanged().connect(this, &Hyperlink::takeColours);
    for (const auto& type : {wxEVT_SET_FOCUS, wxEVT_KILL_FOCUS})
        Bind(type, [this](wxFocusEvent& event) {
            event.Skip();
            Refresh(); // a frame shows the focus
        });
    // Handles Enter first, as it would press the dialog's default button otherwise.
    Bind(wxEVT_CHAR_HOOK, [this](wxKeyEvent& event) {
        const int key = event.GetKeyCode();
        const bool follows = key == WXK_RETURN || key == WXK_NUMPAD_ENTER || key == WXK_SPACE;
        // Shift+Enter or Ctrl+Space pass on unhandled, as do all other keys.
        if (!follows || event.HasAnyModifiers()) return event.Skip();
        // Takes the same path as a click, so the choice between `clicked` and the address is made
        // in one place.
        SendEvent();
    });
    Bind(wxEVT_HYPERLINK, [this](wxHyperlinkEvent& event) {
        if (clicked.hasSlots()) {
            clicked.emit();
        } else {
            event.Skip(); // the toolkit opens the address
        }
    });
}

void Hyperlink::takeColours() {
    const bool dark = isDarkTheme();
    const wxColour link = dark ? wxColour(122, 192, 255) : wxColour(0, 74, 255);
    SetNormalColour(link);
    // With the same colour as the normal state, the link doesn't change colour under the pointer.
    SetHoverColour(link);
    SetVisitedColour(dark ? wxColour(241, 241, 241) : wxColour(170, 0, 0));
}

} // namespace qwx
