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

/// Writes a value that the user has entered. If that throws, reports the error and returns false.
bool writeEntered(const std::function<void()>& write);

/// The connections between an editor and the property that it shows. The editor owns this object.
class EditorTie final : public wxClientData, public GuardedObject {
  public:
    ~EditorTie() override {
        for (const SignalConnection& connection : connections) connection.disconnect();
    }

    /// Connects a slot until this object is destroyed. Otherwise a property would collect the slots of all
    /// its former editors.
    template <class Signal, class Callable>
    void connect(const Signal& signal, Callable slot) {
        connections.push_back(signal.connect(this, std::move(slot)));
    }

  private:
    std::vector<SignalConnection> connections;
};

/// Gives an editor a new tie, and so disconnects it from its former property.
EditorTie* renewTie(wxWindow* editor);
/// Returns the editor's tie, or null. An editor without a tie can't be used for another property.
EditorTie* tieOf(const wxWindow* editor);

/// Returns an editor that another property no longer needs, or creates one. The caller must set everything
/// that depends on the policy, as a reused editor has its old settings.
template <class Editor, class... Arguments>
Editor* takeEditor(const PropertyEditorContext& context, Arguments&&... arguments) {
    auto* editor = dynamic_cast<Editor*>(context.former);
    if (!editor) editor = new Editor(context.parent, std::forward<Arguments>(arguments)...);
    renewTie(editor);
    return editor;
}

/// Shows a property in its editor: calls `show` at once and after each change. If the selected objects have
/// different values, also calls `setMultiple`. Returns a function that updates the editor.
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

/// Like `followProperty`, but also calls `write` with each value that the editor emits by `entered`. Values
/// that are emitted during `show` aren't written.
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

/// Connects a text box with the property's text.
void bindTextEdit(Property& property, qwx::TextEdit* edit);

/// Shows the unit of a property's number at the end of its editor, unless several objects are edited.
void showNumberKind(const Property& property, wxWindow& editor, const units::NumberKindGetter& kind);

/// Place an editor in a table's cell with a small margin: create the panel, then the editor in it, then call
/// `placeInset`.
qwx::Panel* createInsetPanel(wxWindow* parent);
void placeInset(qwx::Panel* panel, wxWindow* editor);

} // namespace quor
