/*
 * Holds what the modeless dialogs for LED items share: they follow the setup, edit the item's name
 * and keep one window for each item. A committed name is checked and then stored as an undo step;
 * a refused one is reported from the main loop, and the dialog can't be accepted until then.
 * Changes of the setup come back through the watcher, which refreshes the dialog or cancels it if
 * the item is gone. Two helpers ask for the name of a new group or rule.
 */
#include "features/leds/led_item_dialog.h"

#include "features/leds/led_rule_items.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/panels/setup_keys.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/dialogs/text_prompt.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/app.h"
#include "widgets/windows/run_guarded.h"

using quor::String;
using quor::translate;

namespace {

// The texts are kept in English and translated when they are shown.
struct NameQuestion {
    const char* caption;
    const char* prompt;
    const char* takenMessage;
    bool (*isFree)(SetupItem& owner, const String& name, const SetupItem* except);
};

// Asks again until the name is free. The result is empty if the user enters nothing, or if the
// window or the owner goes away meanwhile.
String askForFreeName(wxWindow* window, const quor::RCPtr<SetupItem>& owner, const NameQuestion& question) {
    // The window can be destroyed while a message box or prompt is open; the weak reference then
    // turns null and ends the loop.
    const wxWeakRef<wxWindow> parent(window);
    String name;
    while (parent) {
        // Offers the refused name again, so that the user can correct it instead of retyping it.
        name = qwx::textInputDialog(translate(question.prompt), name, FindThemedPng("plus"), parent,
                                    translate(question.caption));
        if (name.empty() || !parent || !owner->isValid()) break;
        if (question.isFree(*owner, name, nullptr)) return name;
        showErrorMessageBox(translate(question.takenMessage).arg(name), parent);
    }
    return {};
}

} // namespace

String askForGroupName(wxWindow* parent, const quor::RCPtr<SetupItem>& owner) {
    return askForFreeName(
        parent, owner, {"Add Group", "Group Name", "A group named \"%0\" already exists.", isGroupNameFree});
}

String askForRuleName(wxWindow* parent, const quor::RCPtr<SetupItem>& owner) {
    return askForFreeName(parent, owner,
                          {"Add Rule", "Rule Name", "A rule named \"%0\" already exists.", isRuleNameFree});
}

LEDItemDialog::LEDItemDialog(wxWindow* parent, const String& title, const String& name, Item item)
    : Dialog(parent, title, wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER, name), edited(std::move(item)) {
    setDestroyWhenEnded(true);
    watcher.watch(&edited->getSetup());
    watcher.changed.connect(this, &LEDItemDialog::onSetupChanged);
    offerSetupKeys(*this);
}

void LEDItemDialog::bringUp() {
    // Must be read before Show(). Attention is requested just for a dialog that was open already,
    // as a new one is noticed anyway.
    const bool wasShown = IsShown();
    Show();
    Raise();
    if (wasShown) RequestUserAttention();
}

void LEDItemDialog::onSetupChanged() {
    if (hasEnded()) return;
    // The item can be removed elsewhere, for example by undoing its creation, and there is nothing
    // left to edit then.
    if (!edited->isValid()) return cancel();
    // Text that is being typed stays unless the name itself has changed.
    const String name = edited->getString(VID_NAME);
    // Compares the stored name with the one last seen, not with the text in the box. A change of
    // some other value therefore doesn't overwrite a half-typed name.
    if (nameBox && std::exchange(shownName, name) != name) nameBox->setText(shownName);
    update();
}

// ---- The name

void LEDItemDialog::editNameIn(qwx::TextEdit* box, Naming rules) {
    nameBox = box;
    naming = std::move(rules);
    shownName = edited->getString(VID_NAME);
    box->setText(shownName);
    // Connected last, as storeName() relies on `nameBox` and `naming`.
    box->committed.connect(this, &LEDItemDialog::storeName);
}

void LEDItemDialog::storeName() {
    const String name = nameBox->text();
    // An unchanged name makes no undo step, and isn't refused for being taken by this very item.
    if (!edited->isValid() || name == edited->getString(VID_NAME)) return;
    if (!naming.isFree(name)) {
        // No message can be shown while the focus is changing.
        if (!std::exchange(isRefusing, true)) qwx::App::postToMainThread(this, [this] { refuseName(); });
        return;
    }
    runGuarded(this, [&] {
        const SetupUndoScope scope(*edited, naming.stepName);
        edited->setString(VID_NAME, name);
    });
}

void LEDItemDialog::refuseName() {
    if (hasEnded()) return;
    // The message box runs its own event loop, in which this dialog can be destroyed. No member
    // may be touched after it until that is ruled out.
    const quor::Guard self(this);
    showErrorMessageBox(naming.takenMessage.arg(nameBox->text()), this);
    if (!self.isAlive()) return;
    // Cleared after the message, so that accept() can't close the dialog while it is pending.
    isRefusing = false;
    nameBox->SetFocus();
    nameBox->SelectAll();
}

void LEDItemDialog::accept() {
    if (nameBox && edited->isValid()) {
        nameBox->Validate();
        // The box may still have the focus, with text that hasn't been committed. A refusal sets
        // `isRefusing` at once, though its message comes later, so the check below sees it.
        storeName();
    }
    if (!isRefusing) Dialog::accept();
}

// ---- One for each item

LEDItemDialog* LEDItemDialogs::findOrMake(const quor::RCPtr<SetupItem>& item,
                                          const std::function<LEDItemDialog*()>& make) {
    // Forgets dialogs that were destroyed or have ended, so that a closing one isn't brought back
    // for its item.
    std::erase_if(dialogs, [](const auto& dialog) { return !dialog || dialog->hasEnded(); });
    for (const auto& dialog : dialogs)
        if (dialog->item() == item) return dialog.get();
    LEDItemDialog* const made = make();
    dialogs.emplace_back(made);
    return made;
}

void LEDItemDialogs::destroyAll() {
    // Empties the list before destroying, so that nothing called meanwhile finds these dialogs in
    // it.
    for (const auto& dialog : std::exchange(dialogs, {}))
        if (dialog && !dialog->hasEnded()) dialog->Destroy();
}
