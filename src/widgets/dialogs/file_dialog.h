#pragma once

#include <vector>

#include <wx/filedlg.h>

#include "framework/base/string.h"

namespace qwx {

/// The desktop's dialog for opening and saving files. Adds the chosen filter's extension to the name of a
/// saved file if need be: "Spa 1.5" becomes "Spa 1.5.xml".
class FileDialog : public wxFileDialog {
  public:
    FileDialog(wxWindow* parent, const quor::String& message, const quor::String& directory = {},
               const quor::String& file = {}, const quor::String& wildcard = "*.*",
               long style = wxFD_DEFAULT_STYLE);

    int ShowModal() override;
    wxString GetPath() const override;
    wxString GetFilename() const override;

  private:
    bool mayWrite();
};

/// The options of a file dialog. They also keep the user's choice for the next time.
struct FileDialogOptions {
    quor::String path = {}; ///< the offered file, and afterwards the chosen one
    quor::String message = {};
    quor::String directory = {};
    /// The pattern of the offered filter, such as "*.dbc", and afterwards that of the chosen one.
    quor::String defaultExtension = {};
    quor::String wildcard = "*.*"; ///< such as "CAN files|*.dbc|All files|*.*"
    long style = 0;                ///< such as `wxFD_OPEN | wxFD_FILE_MUST_EXIST`
    /// All chosen files. With `wxFD_MULTIPLE`, `path` doesn't change.
    std::vector<quor::String> paths = {};

    /// Shows the dialog. If the user cancels, returns false and changes nothing.
    bool show(wxWindow* parent);
};

} // namespace qwx
