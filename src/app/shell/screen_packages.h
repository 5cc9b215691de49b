#pragma once

#include "framework/base/string.h"

class AppPanel;
struct Shell;

/// Puts the first page of a package into the page of the open setup that the user works on: that which
/// "Screens" has selected or "Design" shows, whichever of them is the current one. Every refusal throws a
/// quor::Exception that tells the user why. Nothing happens without a setup.
void importScreenPackage(AppPanel* currentPage, const quor::String& path);

/// The opener of packages, and the dialog by which they are saved.
void addScreenPackages(Shell& shell);
