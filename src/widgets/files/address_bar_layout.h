#pragma once

#include <functional>
#include <vector>

#include <wx/gdicmn.h>

#include "framework/services/shell_path.h"

namespace qwx {

/// A part of the address bar that answers to the mouse.
struct FileAddressBarPart {
    enum Kind { None, Icon, RootArrow, Label, Arrow, DropButton };

    Kind kind = None;
    int segment = -1; ///< for a label and its arrow

    bool operator==(const FileAddressBarPart&) const = default;
};

/// A folder on the way to the current one: its name, and an arrow for the folders in it.
struct FileAddressBarSegment {
    quor::ShellPath path;
    quor::String label;
    int textWidth = 0;
    int x = -1; ///< negative while it has no room
};

/// Where the parts of the address bar are. The deepest folders are those that stay in sight when there isn't
/// room for all.
class FileAddressBarLayout {
  public:
    void setPath(const quor::ShellPath& path);
    void arrange(wxSize size, const std::function<int(const quor::String& text)>& measure);

    const std::vector<FileAddressBarSegment>& segments() const { return folders; }
    FileAddressBarPart hitTest(wxPoint position) const;
    /// Of a part that is in sight.
    wxRect areaOf(const FileAddressBarPart& part) const;

  private:
    std::vector<FileAddressBarSegment> folders;
    wxSize size;
};

} // namespace qwx
