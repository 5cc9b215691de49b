#pragma once

#include <string>

#include "framework/base/string.h"

class AppPanel;
class MainDockPanel;

namespace quor {
class Archive;
}

/// Loads, saves and resets the user's arrangement of the tool windows.
class Workspace {
  public:
    /// `document` is always in the middle of `area`.
    Workspace(MainDockPanel& area, AppPanel& document) : area(area), document(document) {}

    /// Loads the last arrangement. If it can't be read, tells the user and uses the default one.
    void load();
    /// Returns the arrangement in the format of its file.
    std::string layout();
    /// Saves the arrangement, and tells the user if that fails.
    void save(const std::string& layout);
    /// Closes all tool windows.
    void reset();

  private:
    void serialize(quor::Archive& archive);

    MainDockPanel& area;
    AppPanel& document;
};
