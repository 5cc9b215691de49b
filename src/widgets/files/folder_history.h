#pragma once

#include <vector>

#include "framework/services/shell_path.h"

namespace qwx {

/// The folders where the user has been, for going back and forward.
class FolderHistory {
  public:
    /// The user has gone to a folder. What lay ahead is forgotten, unless the history has just led there.
    void push(const quor::ShellPath& folder);

    bool canGoBack() const { return current > 0; }
    bool canGoForward() const { return current + 1 < folders.size(); }
    /// Where that leads; invalid when there is nothing to go to.
    quor::ShellPath back();
    quor::ShellPath forward();

  private:
    std::vector<quor::ShellPath> folders;
    size_t current = 0;
};

} // namespace qwx
