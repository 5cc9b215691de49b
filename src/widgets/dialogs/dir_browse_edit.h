#pragma once

#include <vector>

#include "widgets/inputs/button_edit.h"

namespace qwx {

/// A text box for the path of a folder, which is typed, dropped or chosen in a dialog. The box's own signals
/// tell when it has changed.
class DirBrowseEdit final : public ButtonEdit {
  public:
    explicit DirBrowseEdit(wxWindow* parent, const quor::String& buttonLabel = "...");

    quor::String message;          ///< the title of the dialog
    quor::String initialDirectory; ///< where the dialog begins while there is no text
    long style = 0;                ///< that of `wxDirDialog`
    /// The text is a list of folders with ";" between them, which grows by what is chosen or dropped.
    bool allowMultiple = false;

    std::vector<quor::String> directories() const;
    /// Empty when there is none.
    quor::String firstDirectory() const;
    /// Without `allowMultiple`, the first folder takes the place of the text.
    void addDirectories(const std::vector<quor::String>& folders);

  private:
    void browse();
};

} // namespace qwx
