#pragma once

#include <functional>
#include <memory>

#include "setup/channels/unified_channel.h"
#include "setup/model/new_channels.h"
#include "widgets/actions/action.h"
#include "widgets/frames/dialog.h"

class LogicEditor;

namespace quor {
class CommandHistory;
}

/// Adds a logic or a notification channel, and lets the user edit it. "Ok" leaves one undo step for
/// everything, "Cancel" leaves none.
class AddChannelDialog final : public qwx::Dialog {
  public:
    /// Shows the dialog and returns the new channel; null if the user has cancelled. Throws a quor::Exception
    /// if the channel can't be created.
    static UnifiedChannel* run(wxWindow* parent, Setup& setup, ChannelKind kind,
                               const quor::String& title = {});

    void accept() override;
    void cancel() override;

  private:
    AddChannelDialog(wxWindow* parent, Setup& setup, ChannelKind kind, const quor::String& title);
    void bindAction(qwx::Action& action, const char* key, const char* icon,
                    std::function<void(quor::CommandHistory&)> step);

    const std::shared_ptr<Setup> setup;
    const int undoStart; // the position in the history before the channel was added
    quor::GuardedPtr<UnifiedChannel> channel;
    LogicEditor* editor = nullptr;
    qwx::Action undo;
    qwx::Action redo;
};
