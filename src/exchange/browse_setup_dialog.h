#pragma once

#include <functional>
#include <utility>

#include "exchange/setup_file_wildcard.h"
#include "framework/base/string_list.h"
#include "widgets/frames/dialog.h"

class ScreenLibraryPanel;

namespace qwx {
class CacheContext;
class FileBrowserPanel;
class RichTextEdit;
class Splitter;
} // namespace qwx

/// Lets the user choose the file of a setup, or of a package of screens, and shows its notes and screens.
/// When saving, the notes can be edited. `ShowModal` returns `wxID_OK` if a file was chosen.
class BrowseSetupDialog final : public qwx::Dialog {
  public:
    /// `initialPath` is a folder, or a file that is proposed. If it is empty, the folder of the last setup is
    /// shown. Without `displayType`, setups for all displays are listed.
    BrowseSetupDialog(wxWindow* parent, const quor::String& title, BrowseSetupMode mode,
                      const quor::String& initialPath = {}, uint16_t displayType = 0);

    /// The chosen file and its folder. `currentFolder` is the folder whose files are listed.
    quor::String selectedPath() const;
    quor::String selectedFolder() const;
    const quor::String& currentFolder() const;

    /// Shows a folder, or proposes a file in its folder.
    void setPath(const quor::String& path);
    /// Lists only the files that match one of the patterns, which are separated by ";".
    void setNameFilter(const quor::String& patterns);

    /// Sets a function that tries to use the chosen file. If it returns false, the dialog stays open.
    void setTrial(std::function<bool(const quor::String& path)> newTrial) { trial = std::move(newTrial); }

    quor::String notes() const;
    void setNotes(const quor::String& text);

    int ShowModal() override;
    void accept() override;

  private:
    void arrange();
    wxWindow* addPreview();
    void rememberLayout();
    void onSelection(const quor::String& file);
    void showNotes(const quor::String& file, qwx::CacheContext* cache);
    void showOsFileDialog();
    quor::String typedPath() const;
    quor::StringList endingsOf(const quor::String& path);
    bool isWanted(const quor::String& path, bool exists);

    const BrowseSetupMode mode;
    const quor::String wildcard;
    std::function<bool(const quor::String&)> trial;
    qwx::FileBrowserPanel* browser;
    qwx::RichTextEdit* notesBox;
    int newestNotes = 0; ///< the number of the last request for notes
    qwx::Splitter* notesSplitter;
    // These are null when saving, and without a `CacheContext`.
    qwx::Splitter* previewSplitter = nullptr;
    ScreenLibraryPanel* preview = nullptr;
};
