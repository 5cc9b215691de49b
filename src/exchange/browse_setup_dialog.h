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
/// When saving, the notes can be changed, and the name is complete before the user is asked whether to
/// replace a file of that name. `ShowModal` answers `wxID_OK` when a file is chosen.
class BrowseSetupDialog final : public qwx::Dialog {
  public:
    /// The path is a folder, or a file that is offered. An empty one is the folder of the last setup. Without
    /// a type of display, files of all types are shown.
    BrowseSetupDialog(wxWindow* parent, const quor::String& title, BrowseSetupMode mode,
                      const quor::String& initialPath = {}, uint16_t displayType = 0);

    /// The chosen file and its folder, which may be another one than is shown.
    quor::String selectedPath() const;
    quor::String selectedFolder() const;
    const quor::String& currentFolder() const;

    /// Goes to a folder, or offers a file in its folder. Where nobody may save to that file, its next name is
    /// offered.
    void setPath(const quor::String& path);
    /// Lists only files that match one of the patterns, with ";" between them.
    void setNameFilter(const quor::String& patterns);

    /// Tries the chosen file. While that answers false, the dialog stays open.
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
    int newestNotes = 0; ///< counts the files whose notes were asked for
    qwx::Splitter* notesSplitter;
    // Both null when saving, and without a cache.
    qwx::Splitter* previewSplitter = nullptr;
    ScreenLibraryPanel* preview = nullptr;
};
