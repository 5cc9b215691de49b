/*
 * Creates the channel in the setup at once and lets a LogicEditor work on the real thing, so each
 * edit enters the setup's own undo history. The position in the history before the creation is the
 * mark for everything else: undo in the dialog stops just after it, `accept` combines all later
 * steps into one, and `cancel` goes back to it.
 */
#include "features/logic/add_channel_dialog.h"

#include "features/logic/logic_editor.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "framework/models/command_history.h"
#include "framework/services/help_ids.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "widgets/actions/action_handler.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/layout/sizer_chain.h"

using quor::translate;

UnifiedChannel* AddChannelDialog::run(wxWindow* parent, Setup& setup, ChannelKind kind,
                                      const quor::String& title) {
    if (kind != ChannelKind::Logic && kind != ChannelKind::Notification)
        throw quor::Exception(translate("Channel type not supported"));
    AddChannelDialog dialog(parent, setup, kind, title.empty() ? translate("Add Channel") : title);
    // The channel belongs to the setup, so the pointer outlives the dialog. It is null if the
    // channel has been removed meanwhile.
    return dialog.ShowModal() == wxID_OK ? dialog.channel.get() : nullptr;
}

// Relies on the order in which the members are declared: `undoStart` has to be read before
// `createChannel` adds its step.
AddChannelDialog::AddChannelDialog(wxWindow* parent, Setup& open, ChannelKind kind, const quor::String& title)
    : Dialog(parent, title, wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER),
      setup(open.shared_from_this()),
      undoStart(open.getUndoPosition()),
      channel(open.part<UnifiedChannelModel>().createChannel(kind)) {
    if (!channel) throw quor::Exception(translate("Could not create channel"));
    editor = new LogicEditor(this);
    editor->setChannel(channel.get());
    bindAction(undo, "actions/undo", "undo", [this](quor::CommandHistory& history) {
        // If `undoStart` is 5, creating the channel leads to position 6, and undo works from 7 on.
        if (int(history.position()) > undoStart + 1) history.undo(); // keeps the channel itself
    });
    undo.setTakesBackTyping();
    bindAction(redo, "actions/redo", "redo", [](quor::CommandHistory& history) { history.redo(); });

    auto buttons = qwx::SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(qwx::createOkButton(this)).add(qwx::createCancelButton(this));
    auto content = qwx::SizerChain::vertical();
    content.add(editor, 1, wxEXPAND).add(new qwx::LabelDivider(this), 0, wxEXPAND).add(buttons, 0, wxEXPAND);
    setContent(content, {640, 560}, "AddChannelDialog/geometry");
}

void AddChannelDialog::bindAction(qwx::Action& action, const char* key, const char* icon,
                                  std::function<void(quor::CommandHistory&)> step) {
    action.configure(this, quor::helpId(key).title, {}, FindThemedPng(icon));
    // The user may have changed the main window's shortcut.
    if (const qwx::Action* const original = qwx::ActionHandler::instance().findByName(key))
        action.setAccelerator(original->accelerator().GetFlags(), original->accelerator().GetKeyCode());
    action.triggered.connect(this, [this, step = std::move(step)] {
        if (quor::CommandHistory* const history = setup->getUndoHistory()) step(*history);
    });
}

void AddChannelDialog::accept() {
    if (hasEnded() || !Validate()) return; // also reads text that is still being typed
    // The editor lets go of the channel before the history is rewritten or the channel is removed.
    editor->setChannel(nullptr);
    quor::CommandHistory* const history = setup->getUndoHistory();
    if (history && channel) {
        // Steps that the user has undone in the dialog must not come back after "Ok".
        history->discardRedo();
        history->combineUndo(unsigned(undoStart), translate("Add Channel %0").arg(channel->name()));
    }
    endDialog(wxID_OK);
}

void AddChannelDialog::cancel() {
    if (hasEnded()) return;
    editor->setChannel(nullptr);
    if (quor::CommandHistory* const history = setup->getUndoHistory()) {
        // Going back turns the creation and all edits into redo steps, which are then discarded,
        // so that the cancelled channel can't be restored.
        history->moveTo(unsigned(undoStart));
        history->discardRedo();
    } else if (channel) {
        // Without a history there is nothing to go back to, so the channel is removed directly.
        channel->remove();
    }
    Dialog::cancel();
}
