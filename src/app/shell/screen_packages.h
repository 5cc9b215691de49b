#pragma once

#include "framework/base/string.h"

class AppPanel;
struct Shell;

/// Copies the first screen of a package to the screen that is selected or shown in `currentPage`, which has
/// to be "Screens" or "Design". Throws a quor::Exception with the reason if that can't be done. Does nothing
/// if no setup is open.
void importScreenPackage(AppPanel* currentPage, const quor::String& path);

/// Adds the opener of screen packages, and sets the function that saves them.
void addScreenPackages(Shell& shell);
