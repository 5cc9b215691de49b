#pragma once

#include "framework/base/string.h"

class AppPanel;
struct Shell;

/// Copies the first page of a package to the page of the open setup on which the user works: the one that is
/// selected on "Screens" or shown on "Design", if one of these is the current page. Throws a quor::Exception
/// with the reason if that can't be done. Does nothing if no setup is open.
void importScreenPackage(AppPanel* currentPage, const quor::String& path);

/// Adds the opener of screen packages, and sets the function that saves them.
void addScreenPackages(Shell& shell);
