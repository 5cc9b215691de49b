#pragma once

#include <vector>

#include <wx/filedlg.h>

#include "framework/base/string.h"

namespace qwx {

/// The desktop's dialog for opening and saving files. A file that is saved without an extension of the
/// filters gets that of the chosen one: "Spa 1.5" becomes "Spa 1.5.xml".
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

/// What a file dialog asks, and where it goes on the next time: kept by whoever shows one more than once.
struct FileDialogOptions {
    quor::String path = {}; ///< the file that is offered, then the chosen one
    quor::String message = {};
    quor::String directory = {};
    /// The pattern of the filter that is offered, such as "*.dbc", then of the one that the user ended on.
    quor::String defaultExtension = {};
    quor::String wildcard = "*.*"; ///< descriptions and patterns in turn, with "|" between them
    long style = 0;                ///< such as `wxFD_OPEN | wxFD_FILE_MUST_EXIST`
    /// All chosen files. With `wxFD_MULTIPLE`, `path` stays as it was.
    std::vector<quor::String> paths = {};

    /// True when the user has chosen; otherwise nothing changes.
    bool show(wxWindow* parent);
};

} // namespace qwx
