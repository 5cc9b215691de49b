#pragma once

#include <functional>
#include <vector>

#include <wx/dnd.h>

#include "framework/base/string.h"

namespace qwx {

/// Passes the files and folders that are dropped on a window to a function. They aren't moved or copied.
class PathDropTarget final : public wxFileDropTarget {
  public:
    using Drop = std::function<void(const std::vector<quor::String>& paths)>;

    explicit PathDropTarget(Drop drop) : drop(std::move(drop)) {}

    wxDragResult OnDragOver(wxCoord, wxCoord, wxDragResult) override { return wxDragLink; }
    bool OnDropFiles(wxCoord, wxCoord, const wxArrayString& paths) override {
        if (!paths.empty()) drop({paths.begin(), paths.end()});
        return true;
    }

  private:
    const Drop drop;
};

} // namespace qwx
