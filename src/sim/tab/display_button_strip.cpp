#include "sim/tab/display_button_strip.h"

#include <algorithm>

#include <wx/button.h>
#include <wx/wrapsizer.h>

#include "setup/displaytypes/display_type_info.h"
#include "widgets/buttons/button.h"

using quor::String;

namespace {

class StripButton final : public qwx::Button {
  public:
    using Button::Button;

    const quor::Signal<bool> pressedChanged;

  private:
    void heldChanged(bool held) override { pressedChanged.emit(held); }
};

String stripButtonName(const DisplayButton& button, size_t index) {
    if (!button.name.empty()) return button.name;
    return button.output_name.empty() ? String("B%0").arg(index + 1).text() : String(button.output_name);
}

String shortButtonName(const String& name) {
    if (name == "Paddle L") return "PL";
    if (name == "Paddle R") return "PR";
    const std::wstring_view prefix = L"Button ";
    return name.view().starts_with(prefix) ? String(name.view().substr(prefix.size())) : name;
}

} // namespace

DisplayButtonStrip::DisplayButtonStrip(wxWindow* parent) : Panel(parent) {
    SetSizer(new wxWrapSizer(wxHORIZONTAL, 0));
}

void DisplayButtonStrip::setDisplay(const DisplayTypeInfo* display) {
    GetSizer()->Clear(true);
    if (display)
        for (size_t index = 0; index < display->buttons.size(); ++index)
            addButton(index, stripButtonName(display->buttons[index], index));
    int widest = 0;
    for (wxSizerItem* const button : GetSizer()->GetChildren())
        widest = std::max(widest, button->CalcMin().x);
    SetMinSize({widest, wxDefaultCoord});
    Show(!GetChildren().empty());
    GetParent()->Layout();
    Layout();
}

void DisplayButtonStrip::addButton(size_t index, const String& name) {
    auto* const button = new StripButton(this, shortButtonName(name), wxBU_EXACTFIT);
    button->SetToolTip(name);
    button->pressedChanged.connect(
        this, [this, index](bool isPressed) { buttonChanged.emit(unsigned(index), bool(isPressed)); });
    GetSizer()->Add(button, 0, wxALL, FromDIP(2));
}
