#pragma once

namespace qwx {

class AbstractGrid;
class TrackedCell;

/// Comes before an undo, which gives a typed cell its former value back: selects that cell in the table where
/// the user is, as he may type it anew, wherever Enter, Tab or an arrow has led him from there. What else was
/// done last, such as a paste, leaves the selection.
void goBackToTypedCell();

/// The grid tells when it opens an editor, and when what that held has been taken.
void noteOpenedCell();
void noteTypedCell(const AbstractGrid& grid, const TrackedCell& cell);

} // namespace qwx
