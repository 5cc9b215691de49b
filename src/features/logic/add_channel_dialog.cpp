#include "features/logic/add_channel_dialog.h"

#include <vector>

#include "features/logic/logic_editor.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "framework/models/command.h"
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

using quor::Command;
using quor::translate;

namespace {

/// An edit that stays here while it is undone.
class SharedCommand final : public Command {
  public:
    explicit SharedCommand(std::shared_ptr<Command> command) : command(std::move(command)) {}
    void redo() override { command->redo(); }
    void undo() override { command->undo(); }
    bool changesPositions() const override { return command->changesPositions(); }
    quor::String getName() const override { return command->getName(); }

    const std::shared_ptr<Command> command;
};

/// Does its work when it is cancelled.
class ReplayCommand final : public Command {
  public:
    ReplayCommand(Command& command, void (Command::*action)()) : command(command), action(action) {}
    void redo() override {}
    void undo() override {
        if (const auto run = std::exchange(action, nullptr)) (command.*run)();
    }
    quor::String getName() const override { return {}; }

  private:
    Command& command;
    void (Command::*action)();
};

} // namespace

/// The edits of the dialog, in a macro that stays open: what was undone before can still be redone when they
/// are cancelled.
class AddChannelDialog::Steps {
  public:
    explicit Steps(Setup& setup) : setup(setup), history(setup.getUndoHistory()) {
        if (history) macro = static_cast<Macro*>(history->beginMacro(std::make_unique<Macro>()));
    }
    Steps(const Steps&) = delete;
    Steps& operator=(const Steps&) = delete;
    ~Steps() {
        if (macro) history->endMacro();
    }

    /// The channel itself stays.
    void undo() {
        if (!macro || macro->commands().size() < 2) return;
        const Command* const last = macro->commands().back().get();
        std::shared_ptr<Command> command = static_cast<const SharedCommand*>(last)->command;
        replay(*command, &Command::undo);
        macro->remove(last);
        macro->undone.push_back(std::move(command));
    }
    void redo() {
        if (!macro || macro->undone.empty()) return;
        replay(*macro->undone.back(), &Command::redo);
        macro->restore();
    }
    void finish(const quor::String& name) {
        if (!macro) return;
        macro->forgetUndone();
        macro = nullptr;
        history->endMacro(name);
    }
    /// False without a history.
    bool cancel() {
        if (std::exchange(macro, nullptr)) history->cancelMacro();
        return history;
    }

  private:
    struct Macro final : quor::MacroCommand {
        ~Macro() override { forgetUndone(); }
        void add(std::unique_ptr<Command> command) override {
            forgetUndone();
            MacroCommand::add(std::make_unique<SharedCommand>(std::move(command)));
        }
        void restore() {
            MacroCommand::add(std::make_unique<SharedCommand>(std::move(undone.back())));
            undone.pop_back();
        }

        void forgetUndone() {
            // Later edits, which come first, may refer to what earlier ones own.
            for (std::shared_ptr<Command>& command : undone) command.reset();
            undone.clear();
        }

        std::vector<std::shared_ptr<Command>> undone;
    };

    void replay(Command& command, void (Command::*action)()) {
        SetupUndoScope scope(setup, quor::String());
        history->addCommand(std::make_unique<ReplayCommand>(command, action));
        scope.cancel();
    }

    Setup& setup;
    quor::CommandHistory* const history;
    Macro* macro = nullptr;
};

UnifiedChannel* AddChannelDialog::run(wxWindow* parent, Setup& setup, ChannelKind kind,
                                      const quor::String& title) {
    if (kind != ChannelKind::Logic && kind != ChannelKind::Notification)
        throw quor::Exception(translate("Channel type not supported"));
    AddChannelDialog dialog(parent, setup, kind, title.empty() ? translate("Add Channel") : title);
    return dialog.ShowModal() == wxID_OK ? dialog.channel.get() : nullptr;
}

AddChannelDialog::AddChannelDialog(wxWindow* parent, Setup& open, ChannelKind kind, const quor::String& title)
    : Dialog(parent, title, wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER),
      setup(open.shared_from_this()),
      steps(std::make_unique<Steps>(open)),
      channel(open.part<UnifiedChannelModel>().createChannel(kind)) {
    if (!channel) throw quor::Exception(translate("Could not create channel"));
    editor = new LogicEditor(this);
    editor->setChannel(channel.get());
    bindAction(undo, "actions/undo", "undo", &Steps::undo);
    undo.setTakesBackTyping();
    bindAction(redo, "actions/redo", "redo", &Steps::redo);

    auto buttons = qwx::SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(qwx::createOkButton(this)).add(qwx::createCancelButton(this));
    auto content = qwx::SizerChain::vertical();
    content.add(editor, 1, wxEXPAND).add(new qwx::LabelDivider(this), 0, wxEXPAND).add(buttons, 0, wxEXPAND);
    setContent(content, {640, 560}, "AddChannelDialog/geometry");
}

AddChannelDialog::~AddChannelDialog() = default;

void AddChannelDialog::bindAction(qwx::Action& action, const char* key, const char* icon,
                                  void (Steps::*step)()) {
    action.configure(this, quor::helpId(key).title, {}, FindThemedPng(icon));
    // The user may have given the main window's command another shortcut.
    if (const qwx::Action* const original = qwx::ActionHandler::instance().findByName(key))
        action.setAccelerator(original->accelerator().GetFlags(), original->accelerator().GetKeyCode());
    action.triggered.connect(this, [this, step] { ((*steps).*step)(); });
}

void AddChannelDialog::accept() {
    if (hasEnded() || !Validate()) return; // takes what is still being typed
    editor->setChannel(nullptr);
    if (channel) steps->finish(translate("Add Channel %0").arg(channel->name()));
    endDialog(wxID_OK);
}

void AddChannelDialog::cancel() {
    if (hasEnded()) return;
    editor->setChannel(nullptr);
    if (!steps->cancel() && channel) channel->remove();
    Dialog::cancel();
}
