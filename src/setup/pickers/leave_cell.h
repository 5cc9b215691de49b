#pragma once

class wxWindow;

/// The dialog of a picker has ended. When the picker stands in a table's cell, that ends the edit, and the
/// next key is for the table.
void leaveCellSoon(wxWindow& picker);
