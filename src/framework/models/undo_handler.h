#pragma once

#include <cstdint>
#include <memory>

#include "framework/base/exception.h"
#include "framework/base/string.h"

namespace quor {

class Command;
class MacroCommand;

/// Notified when a series of changes begins and ends, so that it can react once at the end.
class UndoHandlerListener {
  public:
    virtual ~UndoHandlerListener() = default;
    virtual void notifyScopeBegun() = 0;
    virtual void notifyScopeEnded() = 0;
};

/// Collects the commands of all edits of a document, so that they can be undone. The commands that are added
/// while a macro is open form one step. Use it on the UI thread only.
class UndoHandler {
  public:
    UndoHandler() = default;
    UndoHandler(const UndoHandler&) = delete;
    UndoHandler& operator=(const UndoHandler&) = delete;
    virtual ~UndoHandler() = default;

    virtual void addListener(UndoHandlerListener* listener) = 0;
    virtual void removeListener(UndoHandlerListener* listener) = 0;

    /// Forgets all steps. The document stays as it is.
    virtual bool clear() = 0;
    virtual void undo() = 0;
    virtual void redo() = 0;
    /// Adds a command whose change has already been made.
    virtual void addCommand(std::unique_ptr<Command> command) = 0;

    /// Opens the macro and returns it. During undo and redo, only returns null. Each opened macro needs a
    /// call of `endMacro` or `cancelMacro`.
    virtual MacroCommand* beginMacro(std::unique_ptr<MacroCommand> macro) = 0;
    virtual MacroCommand* beginMacro(const String& name) = 0;
    /// Ends the innermost open macro, and names it. A macro without commands leaves no step.
    virtual void endMacro(const String& name) = 0;
    virtual void endMacro() = 0;
    /// Undoes the commands that were added since the innermost macro was opened, and ends the macro.
    virtual void cancelMacro() = 0;
    virtual bool isMacroOpen() const = 0;
    /// True while a step is being undone or redone. No new step can begin meanwhile.
    virtual bool isExecuting() const = 0;
    /// Opens the last step again, so that more commands can join it. Returns false if that step is no macro.
    virtual bool openPriorUndoMacro();

    /// Returns the number of steps that are done. `moveTo` undoes or redoes steps until `target` steps are
    /// done.
    virtual unsigned position() const;
    virtual void moveTo(unsigned target);
    /// Forgets the steps that were undone.
    virtual void discardRedo() = 0;
    /// Combines all done steps from `start` on into one step.
    virtual void combineUndo(unsigned start, const String& name);
    /// Identifies the document's present state. The document has unsaved changes if the stamp differs from
    /// the one at the last save.
    virtual std::uint64_t currentStamp() const = 0;
};

/// Thrown when code tries to edit a read-only object.
class EditingNotAllowedError : public InternalException {
  public:
    EditingNotAllowedError() : InternalException("Editing of this object is not allowed") {}
};

} // namespace quor
