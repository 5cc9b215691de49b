/*
 * Supplies defaults for optional undo operations: openPriorUndoMacro and position answer false and
 * 0, while moveTo and combineUndo throw InternalException.
 */
#include "framework/models/undo_handler.h"

#include "framework/models/command.h"

namespace quor {

namespace {

[[noreturn]] void refuseOperation() {
    throw InternalException("UndoHandler: Unsupported operation");
}

} // namespace

bool UndoHandler::openPriorUndoMacro() {
    return false;
}
unsigned UndoHandler::position() const {
    return 0;
}
void UndoHandler::moveTo(unsigned) {
    refuseOperation();
}
void UndoHandler::combineUndo(unsigned, const String&) {
    refuseOperation();
}

} // namespace quor
