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

/// Adds a logic or a notification channel and lets the user set it up. "Ok" leaves one undo step for all of
/// it, "Cancel" none.
class AddChannelDialog final : public qwx::Dialog {
  public:
    /// Null when the user has cancelled. Throws a quor::Exception for other kinds, and when there can't be
    /// such a channel.
    static UnifiedChannel* run(wxWindow* parent, Setup& setup, ChannelKind kind,
                               const quor::String& title = {});

    void accept() override;
    void cancel() override;

  private:
    AddChannelDialog(wxWindow* parent, Setup& setup, ChannelKind kind, const quor::String& title);
    void bindAction(qwx::Action& action, const char* key, const char* icon,
                    std::function<void(quor::CommandHistory&)> step);

    const std::shared_ptr<Setup> setup;
    const int undoStart; // the place in the history before the channel
    quor::GuardedPtr<UnifiedChannel> channel;
    LogicEditor* editor = nullptr;
    qwx::Action undo;
    qwx::Action redo;
};
