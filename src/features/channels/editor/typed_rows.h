#pragma once

class wxKeyEvent;

namespace qwx {
class AbstractModelGrid;
}

/// Handles Enter, Tab and typing in a table that has an empty row at its end. Returns false if the table
/// still has to handle the key. `isNewRow` is true if the selected row has just been inserted among others:
/// Enter and Tab lead from there to the empty row, and not to the next one.
bool takeRowKey(const wxKeyEvent& event, qwx::AbstractModelGrid& grid, bool isNewRow = false);
