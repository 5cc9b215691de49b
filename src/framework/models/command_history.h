#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

#include "framework/base/listener_list.h"
#include "framework/models/command.h"
#include "framework/models/model.h"
#include "framework/models/undo_handler.h"

namespace quor {

/// A document's undo history. It is also a list model: row 0 stands for the document as it was opened, and
/// each further row for the document after one more step.
class CommandHistory : public Model, public UndoHandler {
  public:
    /// Tells the listeners when a series of changes begins and ends.
    class NotifyScope {
      public:
        explicit NotifyScope(CommandHistory& history);
        NotifyScope(const NotifyScope&) = delete;
        NotifyScope& operator=(const NotifyScope&) = delete;
        /// Passes on a listener's exception.
        ~NotifyScope() noexcept(false);

      private:
        CommandHistory& history;
        const int exceptionsAtStart;
    };

    CommandHistory();
    ~CommandHistory() override;

    /// Emitted after steps were added, undone, redone or removed. The selection holds the row of the
    /// document's present state.
    Signal<const ModelSelection&> positionChanged;
    void emitPositionChanged() const;

    /// If true, adding a command during undo or redo throws. Otherwise the command is ignored.
    bool throwWhileExecuting = false;

    void setInitialStateText(const String& text);
    bool canUndo() const { return doneCount > 0; }
    bool canRedo() const { return doneCount < entries.size(); }
    ModelIndex currentIndex() const;
    /// Undoes or redoes steps until the document is in the state of the first selected row.
    void moveToSelection(const ModelSelection& selection);

    // Call these around a series of changes. Calls may be nested.
    void beginNotifyScope();
    void endNotifyScope();

    void addListener(UndoHandlerListener* listener) override;
    void removeListener(UndoHandlerListener* listener) override;
    bool clear() override;
    /// Both functions do nothing while a macro is open.
    void undo() override;
    void redo() override;
    void addCommand(std::unique_ptr<Command> command) override;
    MacroCommand* beginMacro(std::unique_ptr<MacroCommand> macro) override;
    MacroCommand* beginMacro(const String& name) override;
    void endMacro(const String& name) override;
    void endMacro() override;
    void cancelMacro() override;
    bool isMacroOpen() const override { return !macros.empty(); }
    bool isExecuting() const override { return executing; }
    bool openPriorUndoMacro() override;
    unsigned position() const override { return doneCount; }
    void moveTo(unsigned target) override;
    void discardRedo() override;
    void combineUndo(unsigned start, const String& name) override;
    std::uint64_t currentStamp() const override;

    int rowCount(const ModelIndex& parent = {}) const override;
    String getText(const ModelIndex& index, ValueRole role = ValueRole::Text) const override;
    int getFlags(const ModelIndex& index) const override;

  private:
    struct Entry {
        std::unique_ptr<Command> command; // null while its macro is open again
        std::uint64_t stamp;
    };

    bool refuses(const char* message) const;
    void requireNoOpenMacro() const;
    bool isLastStepOpen() const;
    bool stepBack();
    bool stepForward();
    void run(void (Command::*action)(), Command& command, unsigned newPosition);
    void closeMacro();
    void closeLastStep(std::unique_ptr<MacroCommand> macro);
    void dropRedo();
    void notifyHistoryChanged();

    std::vector<Entry> entries;
    unsigned doneCount = 0;                            // entries below it are done, the others can be redone
    std::vector<std::unique_ptr<MacroCommand>> macros; // the innermost last
    std::size_t reopenedCount = 0; // how many commands the last step had when it was opened again
    std::uint64_t reopenedStamp = 0;
    std::uint64_t lastStamp = 0;
    std::uint64_t initialStamp = 0;
    String initialStateText;
    ListenerList<UndoHandlerListener> listeners;
    int notifyDepth = 0;
    bool executing = false;
    bool notifying = false;
};

} // namespace quor
