#pragma once

#include <functional>
#include <memory>

#include <wx/window.h>

#include "framework/base/value_scope.h"
#include "widgets/inputs/refreshing_forms.h"
#include "widgets/properties/property.h"

namespace qwx {
class Panel;
class TextEdit;
} // namespace qwx

namespace quor {

/// Writes what the user has entered. False when that failed, which is reported.
bool writeEntered(const std::function<void()>& write);

/// Shows a property in its editor for as long as both live: calls `show` now and after each change, whoever
/// makes it. While the selected objects differ, the editor's `setMultiple` follows, so that what the user
/// does starts from the first one's value. The answer does all that once more.
template <class Editor, class Show>
auto followProperty(Property& property, Editor* editor, Show show) {
    const auto refresh = [&property, editor, show] {
        if (property.isExpired() || editor->IsBeingDeleted()) return;
        const bool isCommon = property.hasCommonValue();
        const Guard editorGuard(editor);
        const ValueScope refreshing(qwx::isRefreshingForm, true);
        show();
        if (!isCommon && editorGuard.isAlive()) editor->setMultiple();
    };
    refresh();
    property.changed.connect(editor, refresh);
    return refresh;
}

/// The same for an editor whose signal tells what the user has entered, which `write` gets. When the property
/// keeps another value, the editor shows that. What the editor tells while `show` fills it isn't written.
template <class Editor, class Value, class Show, class Write>
void bindEditor(Property& property, Editor* editor, const Signal<Value>& entered, Show show, Write write) {
    const auto isShowing = std::make_shared<bool>(false);
    const auto refresh = followProperty(property, editor, [isShowing, show] {
        const ValueScope showing(*isShowing, true);
        show();
    });
    entered.connect(&property, [&property, editor, refresh, write, isShowing](const auto& value) {
        if (*isShowing || property.isExpired()) return;
        const Guard propertyGuard(&property);
        const Guard editorGuard(editor);
        writeEntered([&] { write(value); });
        if (propertyGuard.isAlive() && editorGuard.isAlive()) refresh();
    });
}

/// The same for a box with the property's text.
void bindTextEdit(Property& property, qwx::TextEdit* edit);

/// A panel for an editor in a table's cell, in which the editor stands a little away from the top and the
/// left: make the editor in the panel, then place it.
qwx::Panel* createInsetPanel(wxWindow* parent);
void placeInset(qwx::Panel* panel, wxWindow* editor);

} // namespace quor
