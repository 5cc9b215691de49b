#pragma once

#include <string>

#include "framework/base/string.h"

class AppPanel;
class MainDockPanel;

namespace quor {
class Archive;
}

/// How the user has arranged the windows around the document. It is kept between runs.
class Workspace {
  public:
    /// The document always stands in the middle.
    Workspace(MainDockPanel& area, AppPanel& document) : area(area), document(document) {}

    /// An arrangement that can't be read is told to the user, who gets the usual one.
    void load();
    /// The arrangement as its file holds it.
    std::string layout();
    /// A failure is told to the user.
    void save(const std::string& layout);
    /// Leaves the document alone.
    void reset();

  private:
    void serialize(quor::Archive& archive);

    MainDockPanel& area;
    AppPanel& document;
};
