#pragma once

#include <functional>
#include <memory>
#include <vector>

#include <wx/clntdata.h>
#include <wx/window.h>

#include "framework/base/value_scope.h"
#include "framework/units/number_kind.h"
#include "widgets/inputs/refreshing_forms.h"
#include "widgets/properties/property.h"

namespace qwx {
class Panel;
class TextEdit;
} // namespace qwx

namespace quor {

/// Writes what the user has entered. False when that failed, which is reported.
bool writeEntered(const std::function<void()>& write);

/// Holds together an editor and the property that it shows. The editor owns it.
class EditorTie final : public wxClientData, public GuardedObject {
  public:
    ~EditorTie() override {
        for (const SignalConnection& connection : connections) connection.disconnect();
    }

    /// Until the tie ends. A signal would hold the slot of a dead receiver until it is emitted, and that of a
    /// property that many editors show one after the other may never be.
    template <class Signal, class Callable>
    void connect(const Signal& signal, Callable slot) {
        connections.push_back(signal.connect(this, std::move(slot)));
    }

  private:
    std::vector<SignalConnection> connections;
};

/// Gives an editor another tie, and so takes it from the property that it has shown.
EditorTie* renewTie(wxWindow* editor);
/// Null for an editor that shows its property in a way of its own. Such a one can't be handed on.
EditorTie* tieOf(const wxWindow* editor);

/// The editor that a property of the same type has left, or else a new one. Whoever calls it sets all that
/// depends on the policy, for both.
template <class Editor, class... Arguments>
Editor* takeEditor(const PropertyEditorContext& context, Arguments&&... arguments) {
    auto* editor = dynamic_cast<Editor*>(context.former);
    if (!editor) editor = new Editor(context.parent, std::forward<Arguments>(arguments)...);
    renewTie(editor);
    return editor;
}

/// Shows a property in its editor until either is gone or the editor shows another one: calls `show` now and
/// after each change, whoever makes it. While the selected objects differ, the editor's `setMultiple`
/// follows, so that what the user does starts from the first one's value. The answer does all that once more.
template <class Editor, class Show>
auto followProperty(Property& property, Editor* editor, Show show) {
    EditorTie* const tie = renewTie(editor);
    const auto refresh = [&property, editor, isTied = Guard(tie), show] {
        if (!isTied.isAlive() || property.isExpired() || editor->IsBeingDeleted()) return;
        const bool isCommon = property.hasCommonValue();
        const ValueScope refreshing(qwx::isRefreshingForm, true);
        show();
        if (!isCommon && isTied.isAlive()) editor->setMultiple();
    };
    refresh();
    tie->connect(property.changed, refresh);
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
    tieOf(editor)->connect(
        entered, [&property, propertyGuard = Guard(&property), refresh, write, isShowing](const auto& value) {
            if (*isShowing || !propertyGuard.isAlive() || property.isExpired()) return;
            writeEntered([&] { write(value); });
            if (propertyGuard.isAlive()) refresh();
        });
}

/// The same for a box with the property's text.
void bindTextEdit(Property& property, qwx::TextEdit* edit);

/// Shows the unit of a property's number behind its editor. Those of several objects may differ: they show
/// none.
void showNumberKind(const Property& property, wxWindow& editor, const units::NumberKindGetter& kind);

/// A panel for an editor in a table's cell, in which the editor stands a little away from the top and the
/// left: make the editor in the panel, then place it.
qwx::Panel* createInsetPanel(wxWindow* parent);
void placeInset(qwx::Panel* panel, wxWindow* editor);

} // namespace quor
