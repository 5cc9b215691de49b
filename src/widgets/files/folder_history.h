#pragma once

#include <vector>

#include "framework/services/shell_path.h"

namespace qwx {

/// The folders that the user has visited, for going back and forward.
class FolderHistory {
  public:
    /// Adds a folder, and forgets the folders to which `forward` would lead. Does nothing for the current
    /// folder.
    void push(const quor::ShellPath& folder);

    bool canGoBack() const { return current > 0; }
    bool canGoForward() const { return current + 1 < folders.size(); }
    /// Go back and forward, and return the folder there. Invalid if there is none.
    quor::ShellPath back();
    quor::ShellPath forward();

  private:
    std::vector<quor::ShellPath> folders;
    size_t current = 0;
};

} // namespace qwx
