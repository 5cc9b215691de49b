#pragma once

#include <functional>
#include <vector>

#include <wx/gdicmn.h>

#include "framework/services/shell_path.h"

namespace qwx {

/// A part of the address bar that can be clicked.
struct FileAddressBarPart {
    enum Kind { None, Icon, RootArrow, Label, Arrow, DropButton };

    Kind kind = None;
    int segment = -1; ///< the folder's index for a label or an arrow; otherwise -1

    bool operator==(const FileAddressBarPart&) const = default;
};

/// A folder in the shown path, with an arrow that opens a menu of the folders in it.
struct FileAddressBarSegment {
    quor::ShellPath path;
    quor::String label;
    int textWidth = 0;
    int x = -1; ///< negative if there is no room for it
};

/// Places the parts of the address bar. If there isn't room for all folders, the deepest ones are shown.
class FileAddressBarLayout {
  public:
    void setPath(const quor::ShellPath& path);
    void arrange(wxSize size, const std::function<int(const quor::String& text)>& measure);

    const std::vector<FileAddressBarSegment>& segments() const { return folders; }
    FileAddressBarPart hitTest(wxPoint position) const;
    /// Returns the area of a visible part.
    wxRect areaOf(const FileAddressBarPart& part) const;

  private:
    std::vector<FileAddressBarSegment> folders;
    wxSize size;
};

} // namespace qwx
