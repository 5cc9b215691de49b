/*
 * Builds a popup from an icon, a title with a close button, a message and a link, and keeps it at
 * its place beside the owner. The setters that change the content all go through `updateLayout`,
 * which fits the popup to its new size and then places it again. Idle events repeat the placing,
 * so the popup follows its owner.
 */
#include "widgets/dialogs/simple_toaster.h"

#include <wx/display.h>

#include "widgets/buttons/button.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/inputs/hyperlink.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/heading_style.h"

namespace qwx {

SimpleToaster::SimpleToaster(wxWindow* owner)
    : FadingPopup(owner, "ToasterFrame"),
      image(new ImageWidget(content)),
      title(new Label(content)),
      message(new Label(content)),
      link(new Hyperlink(content, " ")) { // the toolkit doesn't accept an empty text
    constexpr int margin = 5;
    // Stays hidden until `setLink` gives it a text.
    link->Hide();
    image->setBackgroundSmartColour(SmartColour(wxSYS_COLOUR_WINDOW));
    title->SetFont(mainInstructionFont(*this));
    title->SetForegroundColour(systemColour(wxSYS_COLOUR_HIGHLIGHT));
    link->clicked.connect(this, [this] { linkClicked.emit(); });

    auto head = SizerChain::horizontal(margin);
    head.add(title, 1, wxTOP, margin).add(createCloseButton({32, 20}, SmartColour(*wxRED)));
    auto text = SizerChain::vertical(margin);
    text.add(head, 0, wxEXPAND).add(message, 0, wxRIGHT, margin).add(link);
    content->SetSizer(SizerChain::horizontal(0)
                          .add(image, 0, wxLEFT | wxTOP | wxBOTTOM, margin)
                          .add(text, 1, wxLEFT | wxBOTTOM, margin)
                          .build());
    updateLayout();
    Bind(wxEVT_IDLE, [this](wxIdleEvent& event) { // not every move of the owner sends an event
        event.Skip();
        reposition();
    });
}

void SimpleToaster::setText(const quor::String& newTitle, const quor::String& newMessage) {
    // A "&" in the text would otherwise be taken as the mark of a shortcut key and vanish.
    title->SetLabel(wxControl::EscapeMnemonics(newTitle));
    message->SetLabel(wxControl::EscapeMnemonics(newMessage));
    updateLayout();
}

void SimpleToaster::setIcon(const Icon& icon) {
    image->setIcon(icon);
    updateLayout();
}

void SimpleToaster::setLink(const quor::String& text) {
    link->SetLabel(text);
    link->Show();
    updateLayout();
}

void SimpleToaster::updateLayout() {
    // Without an icon, the hidden image takes no room in the sizer.
    image->Show(!image->icon().isEmpty());
    // The cached best size has to go first, or `Fit` would use the old one. Placing comes last, as
    // it depends on the new size.
    content->InvalidateBestSize();
    Fit();
    content->Layout();
    reposition();
}

void SimpleToaster::setPlacement(wxPoint newOffset, int newAlignment) {
    offset = newOffset;
    alignment = newAlignment;
    reposition();
}

void SimpleToaster::reposition() {
    const auto* const owner = GetParent();
    placeIn(owner ? owner->GetScreenRect() : wxDisplay(0U).GetClientArea(), offset, alignment);
}

} // namespace qwx
