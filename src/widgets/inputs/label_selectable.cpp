/*
 * Turns a read-only text box into a label with a context menu of its own, whose commands write to
 * the clipboard.
 */
#include "widgets/inputs/label_selectable.h"

#include "framework/base/translate.h"
#include "widgets/actions/context_menu.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/desktop/clipboard_text.h"

namespace qwx {

LabelSelectable::LabelSelectable(wxWindow* parent, const quor::String& text)
    : TextEdit(parent, text, wxBORDER_NONE | wxTE_READONLY) {
    SetBackgroundColour(wxTransparentColour);
    Bind(wxEVT_CONTEXT_MENU, &LabelSelectable::onContextMenu, this);
}

void LabelSelectable::copySelection() {
    const quor::String selected = GetStringSelection();
    // With nothing selected, "Copy" takes the whole text, so it doesn't empty the clipboard.
    setClipboardText(selected.empty() ? text() : selected);
}

// Doesn't skip the event, so the text control's own menu doesn't open as well.
void LabelSelectable::onContextMenu(wxContextMenuEvent&) {
    const quor::GuardedPtr<LabelSelectable> self(this); // the label may be destroyed while the menu is open
    MenuPopup menu;
    menu.append(wxID_COPY, quor::translate("Copy\tCtrl-C"), quor::translate("Copy selected text"), [self] {
        if (self) self->copySelection();
    });
    // Takes the whole text even if a part is selected.
    menu.append(wxID_ANY, quor::translate("Copy All"), quor::translate("Copy all text"), [self] {
        if (self) setClipboardText(self->text());
    });
    popUpContextMenu(*this, menu);
}

} // namespace qwx
