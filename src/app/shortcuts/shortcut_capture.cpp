#include "app/shortcuts/shortcut_capture.h"

#include "app/shortcuts/action_groups.h"
#include "framework/base/translate.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/frames/dialog.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/app.h"

using quor::translate;

namespace {

/// Returns the shortcut of a key event; nothing for a modifier alone, and for keys that can't be saved.
std::optional<wxAcceleratorEntry> shortcutOf(const wxKeyEvent& event) {
    const int key = event.GetKeyCode();
    if (key == WXK_SHIFT || key == WXK_ALT || key == WXK_CONTROL || key == WXK_NONE) return std::nullopt;
    int flags = wxACCEL_NORMAL;
    if (event.AltDown()) flags |= wxACCEL_ALT;
    if (event.ControlDown()) flags |= wxACCEL_CTRL;
    if (event.ShiftDown()) flags |= wxACCEL_SHIFT;
    const wxAcceleratorEntry shortcut(flags, key);
    wxAcceleratorEntry read;
    const bool isReadable = read.FromString(wxS("\t") + shortcut.ToRawString()) && read == shortcut;
    return isReadable ? std::optional(shortcut) : std::nullopt;
}

/// True for F1 to F24. Without Ctrl or Alt, other keys are for typing and moving.
bool isFunctionKey(int key) {
    return key >= WXK_F1 && key <= WXK_F24;
}

} // namespace

std::optional<wxAcceleratorEntry> askForShortcut(wxWindow* parent, const wxAcceleratorEntry& usual) {
    qwx::Dialog dialog(parent, translate("Waiting For Key Sequence"));
    auto* const label =
        new qwx::IconLabel(&dialog, FindThemedPng("info"),
                           translate("Press the key sequence you require for the selected action."));
    label->setFocusRule(qwx::FocusRule::Accepts); // only a window with the focus receives keys
    label->SetFocus();
    dialog.SetSizerAndFit(qwx::SizerChain::vertical().add(label, 1, wxEXPAND | wxALL, 5).build());
    dialog.CentreOnParent();

    std::optional<wxAcceleratorEntry> captured;
    // Handles the first event of each key, before any window can use it.
    qwx::App::addTransientWindow(&dialog, [&](wxEvent& event) {
        if (event.GetEventType() != wxEVT_CHAR_HOOK) return int(wxEventFilter::Event_Skip);
        const std::optional<wxAcceleratorEntry> pressed = shortcutOf(static_cast<wxKeyEvent&>(event));
        if (!pressed) return int(wxEventFilter::Event_Processed);
        const bool hasModifier = pressed->GetFlags() & (wxACCEL_CTRL | wxACCEL_ALT);
        if (hasModifier || isFunctionKey(pressed->GetKeyCode()) || isSameShortcut(*pressed, usual)) {
            captured = pressed;
            dialog.endDialog(wxID_OK);
        } else if (pressed->GetKeyCode() == WXK_ESCAPE) {
            dialog.endDialog(wxID_CANCEL);
        }
        return int(wxEventFilter::Event_Processed);
    });
    const int answer = dialog.ShowModal();
    qwx::App::removeTransientWindow(&dialog);
    return answer == wxID_OK ? captured : std::nullopt;
}
