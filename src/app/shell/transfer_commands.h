#pragma once

struct Shell;

/// Adds the commands that export and import setups, or parts of them. Also starts the automatic export of
/// locked setups after a setup is saved.
void addTransferCommands(Shell& shell);
