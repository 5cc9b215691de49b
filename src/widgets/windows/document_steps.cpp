/*
 * Remembers the undo position where a field's edits began and the stamp after the last one.
 * Undoing moves back to that position only while the same document is open and its stamp still
 * matches.
 */
#include "widgets/windows/document_steps.h"

#include "framework/models/undo_handler.h"

namespace qwx {

static quor::UndoHandler* openDocument() {
    return documentSteps ? documentSteps() : nullptr;
}

FieldSteps FieldSteps::begin() {
    FieldSteps steps;
    steps.document = openDocument();
    if (steps.document) steps.start = steps.document->position();
    steps.end();
    return steps;
}

void FieldSteps::end() {
    if (document && document == openDocument()) stamp = document->currentStamp();
}

bool FieldSteps::areNewest() const {
    return document && document == openDocument() && document->currentStamp() == stamp;
}

bool FieldSteps::undo() const {
    const bool isIdle = areNewest() && !document->isMacroOpen() && !document->isExecuting();
    // With a start of 4, position 6 goes back to 4, while position 4 has nothing to undo.
    if (!isIdle || document->position() <= start) return false;
    document->moveTo(start);
    return true;
}

} // namespace qwx
