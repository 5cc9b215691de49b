#pragma once

#include <memory>

#include "framework/base/string.h"

class Setup;
class wxWindow;

/// Opens a setup like `Setup::openShared`, and shows the progress. Returns null if the user has aborted the
/// loading.
std::shared_ptr<Setup> openSetupWithProgress(wxWindow* window, const quor::String& path);

/// Releases a setup after the windows were painted, as deleting a large setup takes time.
void letGoLater(std::shared_ptr<Setup> former);
