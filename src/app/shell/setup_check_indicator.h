#pragma once

struct Shell;

/// Adds the status bar's field that shows the problems of the open setup. A double click opens their list.
void addSetupCheckIndicator(Shell& shell);
