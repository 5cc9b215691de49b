#include "widgets/properties/editor_binding.h"

#include <wx/sizer.h>

#include "widgets/inputs/number_validators.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/properties/property_errors.h"
#include "widgets/windows/panel.h"

namespace quor {

EditorTie* renewTie(wxWindow* editor) {
    auto* const tie = new EditorTie;
    editor->wxEvtHandler::SetClientObject(tie);
    return tie;
}

EditorTie* tieOf(const wxWindow* editor) {
    return dynamic_cast<EditorTie*>(editor->wxEvtHandler::GetClientObject());
}

bool writeEntered(const std::function<void()>& write) {
    try {
        write();
        return true;
    } catch (const std::exception& failure) {
        handlePropertyError(failure);
        return false;
    }
}

void bindTextEdit(Property& property, qwx::TextEdit* edit) {
    const auto show = [&property, edit] {
        const String text = property.getStringValue();
        if (text == edit->text() && !text.empty()) return;
        edit->setText(text);
        if (edit->IsEditable() && edit->text() == text) edit->selectAllIfFocused();
    };
    bindEditor(property, edit, edit->committed, show,
               [&property](const String& text) { property.setStringValue(text); });
}

void showNumberKind(const Property& property, wxWindow& editor, const units::NumberKindGetter& kind) {
    if (!kind || property.isMulti()) return qwx::setNumberKind(editor, {});
    qwx::setNumberKind(editor, [&property, isThere = Guard(&property), kind] {
        return isThere.isAlive() && !property.isExpired() ? kind() : units::NumberKind();
    });
}

qwx::Panel* createInsetPanel(wxWindow* parent) {
    auto* const panel = new qwx::Panel(parent, wxBORDER_NONE | wxTAB_TRAVERSAL);
    panel->setBackgroundSmartColour(qwx::SmartColour(wxSYS_COLOUR_WINDOW));
    return panel;
}

void placeInset(qwx::Panel* panel, wxWindow* editor) {
    constexpr int distance = 2;
    auto* const row = new wxBoxSizer(wxHORIZONTAL);
    row->Add(editor, 1, wxLEFT | wxTOP, distance);
    panel->SetSizer(row);
}

} // namespace quor
