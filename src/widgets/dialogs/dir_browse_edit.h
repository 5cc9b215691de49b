#pragma once

#include <vector>

#include "widgets/inputs/button_edit.h"

namespace qwx {

/// A text box for the path of a folder. The user can type it, drop a folder, or choose one in a dialog. The
/// signals of `edit` report changes.
class DirBrowseEdit final : public ButtonEdit {
  public:
    explicit DirBrowseEdit(wxWindow* parent, const quor::String& buttonLabel = "...");

    quor::String message;          ///< the dialog's title
    quor::String initialDirectory; ///< the folder that the dialog shows if the text is empty
    long style = 0;                ///< the style of the `wxDirDialog`
    /// True if the text is a list of folders, separated by ";".
    bool allowMultiple = false;

    std::vector<quor::String> directories() const;
    /// Returns an empty text if there is no folder.
    quor::String firstDirectory() const;
    /// Adds folders to the text. Without `allowMultiple`, the first folder replaces the text.
    void addDirectories(const std::vector<quor::String>& folders);

  private:
    void browse();
};

} // namespace qwx
