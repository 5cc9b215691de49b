#pragma once

#include "framework/base/string.h"

class AppPanel;
struct Shell;

/// Copies the first screen of a package to the selected screen of `currentPage`, which has to be "Screens" or
/// "Design". Throws a quor::Exception if that can't be done.
void importScreenPackage(AppPanel* currentPage, const quor::String& path);

/// Adds the opener of screen packages, and sets the function that saves them.
void addScreenPackages(Shell& shell);
