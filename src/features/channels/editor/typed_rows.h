#pragma once

class wxKeyEvent;

namespace qwx {
class AbstractModelGrid;
}

/// Handles Enter, Tab and typing in a table that has an empty row at its end. Returns false if the table
/// still has to handle the key.
bool takeRowKey(const wxKeyEvent& event, qwx::AbstractModelGrid& grid);

/// Marks an inserted row as new, so that Enter and Tab lead to another new row.
void beginRow(const qwx::AbstractModelGrid& grid, int row);
