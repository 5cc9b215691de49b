#pragma once

struct Shell;

/// Adds the commands that export the open setup and that read and write setups, or parts of them, in other
/// formats. Also starts the automatic export of locked setups after a setup is saved.
void addTransferCommands(Shell& shell);
