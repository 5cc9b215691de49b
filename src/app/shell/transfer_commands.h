#pragma once

struct Shell;

/// The commands that export the open setup and move it, or components of it, through files of other formats.
/// Also has locked setups saved by themselves.
void addTransferCommands(Shell& shell);
