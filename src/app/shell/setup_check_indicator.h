#pragma once

struct Shell;

/// Adds the status bar's field that shows the problems of the open setup. A double click there opens the list
/// of them.
void addSetupCheckIndicator(Shell& shell);
