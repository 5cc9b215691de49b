#pragma once

#include <memory>

#include "framework/base/string.h"

class Setup;
class wxWindow;

/// `Setup::openShared` for a user who waits: a worker reads the file, and the windows answer while a large
/// setup is loaded. Null when he has aborted that.
std::shared_ptr<Setup> openSetupWithProgress(wxWindow* window, const quor::String& path);

/// Lets go of a setup when the windows show the one that has taken its place: the end of a large one takes a
/// while.
void letGoLater(std::shared_ptr<Setup> former);
