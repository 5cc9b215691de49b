#pragma once

#include <functional>

namespace qwx {

/// A control in which the user types a text. Nothing else knows the text until it is committed.
class TypedText {
  public:
    /// True if the user has changed the text since the last commit.
    virtual bool isUnfinished() const = 0;
    /// Commits the text. While `doesTypingGoOn` is true, the control keeps the text as it was typed.
    virtual void finish() = 0;
    /// Shows the last committed text again.
    virtual void takeBack() = 0;

  protected:
    ~TypedText() = default;
};

/// True if the focused control has an unfinished text.
bool isTyping();

/// Commits what is being typed, and lets the user type on. Every command calls this function first. Returns
/// false if the text was refused: the user has been told, and the command must not run.
bool finishTyping();
/// Commits what is being typed, as if the user left the field. Returns false if the text was refused.
bool endTyping();

/// True while a text is committed that the user hasn't finished.
bool doesTypingGoOn();

/// Takes back what is being typed. Returns false if the user isn't typing.
bool takeBackTyping();

/// Returns how often `finishTyping` and `endTyping` have been called.
unsigned keptTypings();

/// Runs a function that commits a text. Returns false if the text was refused.
bool isAccepted(const std::function<void()>& commit);
/// Makes a text that is being committed count as refused. Warnings and error messages call this function.
void noteRefusal();

} // namespace qwx
