#include "widgets/dialogs/call_tip_panel.h"

#include "widgets/buttons/label.h"
#include "widgets/graphics/theme.h"
#include "widgets/layout/sizer_chain.h"

namespace qwx {

CallTipPanel::CallTipPanel(wxWindow* parent, const quor::String& text) : Panel(parent) {
    constexpr int border = 10;
    constexpr int widestLine = 400;
    const bool isDark = isDarkTheme();
    const wxColour background = isDark ? wxColour(66, 66, 69) : wxColour(255, 255, 225);
    SetBackgroundColour(isDark ? wxColour(77, 77, 80) : wxColour(100, 100, 100)); // the colour of the frame
    auto* const page = new Panel(this);
    page->SetBackgroundColour(background);
    auto* const label = new Label(page, wxControl::EscapeMnemonics(text));
    label->SetBackgroundColour(background);
    label->SetForegroundColour(isDark ? wxColour(241, 241, 241) : *wxBLACK);
    label->Wrap(widestLine);
    page->SetSizer(SizerChain::vertical(0).add(label, 0, wxALL, border).build());
    SetSizerAndFit(SizerChain::vertical(0).add(page, 1, wxEXPAND | wxALL, 1).build());
}

} // namespace qwx
