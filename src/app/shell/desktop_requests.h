#pragma once

#include <functional>

#include "framework/base/string.h"
#include "platform/remote_objects.h"

/// Lets the desktop and other programs open a file in the running program, or bring its window to the front.
class DesktopRequests {
  public:
    /// `open` gets an empty path when only the window is to be shown.
    explicit DesktopRequests(std::function<void(const quor::String& path)> open);

  private:
    const platform::RemoteObjects objects;
};
