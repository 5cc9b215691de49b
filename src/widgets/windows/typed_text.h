#pragma once

#include <functional>

namespace qwx {

/// A control that holds what the user is typing until it is committed. Nobody else knows the text before.
class TypedText {
  public:
    /// Whether the user has changed the text since the last commit.
    virtual bool isUnfinished() const = 0;
    /// Commits the text. While `doesTypingGoOn`, it stays as it is typed, and unfinished if nobody can read
    /// it yet.
    virtual void finish() = 0;
    /// Shows what stood there before.
    virtual void takeBack() = 0;

  protected:
    ~TypedText() = default;
};

/// Whether the focused control holds unfinished typing.
bool isTyping();

/// Commits what is being typed, and the user may type on. Every command begins with it, and so does whatever
/// else needs the setup as the user sees it. False when that was refused: the user has been told, and the
/// command doesn't run.
bool finishTyping();
/// The same for who takes the field from the user. A text that nobody can read gives way to the former one.
bool endTyping();

/// Whether the user hasn't confirmed what is being committed, and may type on.
bool doesTypingGoOn();

/// Takes back what is being typed, and nothing else. False when there is nothing: then Undo and Escape do
/// what they do otherwise.
bool takeBackTyping();

/// How often a command has had the typing finished.
unsigned keptTypings();

/// Runs what commits a text, and answers whether it was accepted.
bool isAccepted(const std::function<void()>& commit);
/// The user has been told that something isn't possible. If that was a text, it is refused.
void noteRefusal();

} // namespace qwx
