#pragma once

struct Shell;

/// Tells in the status bar what is wrong in the open setup. A double click there shows the whole list.
void addSetupCheckIndicator(Shell& shell);
