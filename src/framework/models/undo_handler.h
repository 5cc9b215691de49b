#pragma once

#include <cstdint>
#include <memory>

#include "framework/base/exception.h"
#include "framework/base/string.h"

namespace quor {

class Command;
class MacroCommand;

/// Is told when many changes follow one another, to react once at their end.
class UndoHandlerListener {
  public:
    virtual ~UndoHandlerListener() = default;
    virtual void notifyScopeBegun() = 0;
    virtual void notifyScopeEnded() = 0;
};

/// Takes the commands of all edits of a document, so that they can be undone. An open macro gathers them into
/// one step. Belongs to the UI thread.
class UndoHandler {
  public:
    UndoHandler() = default;
    UndoHandler(const UndoHandler&) = delete;
    UndoHandler& operator=(const UndoHandler&) = delete;
    virtual ~UndoHandler() = default;

    virtual void addListener(UndoHandlerListener* listener) = 0;
    virtual void removeListener(UndoHandlerListener* listener) = 0;

    /// Forgets all steps. What they did stays done.
    virtual bool clear() = 0;
    virtual void undo() = 0;
    virtual void redo() = 0;
    /// Takes a command that has been done.
    virtual void addCommand(std::unique_ptr<Command> command) = 0;

    /// Null when the macro isn't taken; it is destroyed then. Each macro that is taken needs its `endMacro`
    /// or `cancelMacro`.
    virtual MacroCommand* beginMacro(std::unique_ptr<MacroCommand> macro) = 0;
    virtual MacroCommand* beginMacro(const String& name) = 0;
    /// Ends the innermost open macro, and names it. A macro without commands leaves no step.
    virtual void endMacro(const String& name) = 0;
    virtual void endMacro() = 0;
    /// Undoes what was added since the innermost macro was opened, and ends it. There is nothing to redo.
    virtual void cancelMacro() = 0;
    virtual bool isMacroOpen() const = 0;
    /// Whether a step is being undone or redone. No new one can begin then.
    virtual bool isExecuting() const = 0;
    /// Opens the last step again, so that more commands can join it. False when that is no macro.
    virtual bool openPriorUndoMacro();

    /// The number of steps that are done. Moving undoes or redoes steps until there are that many.
    virtual unsigned position() const;
    virtual void moveTo(unsigned target);
    /// Forgets the steps that were undone.
    virtual void discardRedo() = 0;
    /// Makes one step of all done ones from `start` on.
    virtual void combineUndo(unsigned start, const String& name);
    /// Names the document's present state: a document with another stamp than it was saved with has changed.
    virtual std::uint64_t currentStamp() const = 0;
};

/// An edit was attempted on an object that is only for reading.
class EditingNotAllowedError : public InternalException {
  public:
    EditingNotAllowedError() : InternalException("Editing of this object is not allowed") {}
};

} // namespace quor
