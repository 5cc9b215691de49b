#pragma once

#include <functional>

namespace qwx {

/// A control in which the user types a text. Nothing else knows the text until it is committed.
class TypedText {
  public:
    /// True if the user has changed the text since the last commit.
    virtual bool isUnfinished() const = 0;
    /// Commits the text. While `doesTypingGoOn` is true, the control keeps the text as it was typed, and a
    /// text that can't be read yet stays unfinished.
    virtual void finish() = 0;
    /// Shows the last committed text again.
    virtual void takeBack() = 0;

  protected:
    ~TypedText() = default;
};

/// True if the focused control has an unfinished text.
bool isTyping();

/// Commits what is being typed, and lets the user type on. Every command calls it first, and so does all else
/// that needs the setup as the user sees it. Returns false if the text was refused. The user has been told
/// then, and the command must not run.
bool finishTyping();
/// Commits what is being typed, as if the user left the field. A text that can't be read is replaced by the
/// last committed one. Returns false if the text was refused.
bool endTyping();

/// True while a text is committed that the user hasn't confirmed, so that he may type on.
bool doesTypingGoOn();

/// Takes back only what is being typed. Returns false if the user isn't typing: then Undo and Escape work as
/// usual.
bool takeBackTyping();

/// Returns how often `finishTyping` and `endTyping` have been called.
unsigned keptTypings();

/// Runs a function that commits a text. Returns false if the text was refused.
bool isAccepted(const std::function<void()>& commit);
/// Makes a text that is being committed count as refused. Call when the user has been told that something
/// isn't possible.
void noteRefusal();

} // namespace qwx
