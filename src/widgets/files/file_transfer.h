#pragma once

#include <functional>
#include <optional>

#include <wx/dataobj.h>

#include "framework/services/desktop_files.h"
#include "framework/services/shell_path.h"

class wxWindow;

namespace quor {
class ModelIndex;
}

namespace qwx {

class AbstractModelGrid;

/// Files for the clipboard or a drag. The toolkit's own object loses names that aren't UTF-8.
class FileDataObject final : public wxFileDataObject {
  public:
    FileDataObject() = default;
    explicit FileDataObject(const quor::StringList& paths);

    quor::StringList paths() const;

    size_t GetDataSize() const override;
    bool GetDataHere(void* buffer) const override;
    bool SetData(size_t length, const void* buffer) override;
    using wxFileDataObject::GetDataHere;
    using wxFileDataObject::GetDataSize;
    using wxFileDataObject::SetData;
};

struct ClipboardFiles {
    quor::StringList paths;
    quor::FileTransfer kind = quor::FileTransfer::Copy; ///< `Move` for files that the user has cut
};

void putFilesOnClipboard(const ClipboardFiles& files);
/// Returns the files on the clipboard, or nothing if it holds none. Throws a quor::Exception when the program
/// that has put them there doesn't answer.
std::optional<ClipboardFiles> filesOnClipboard();
/// True if there are files on the clipboard. Doesn't wait for another program.
bool canPasteFiles();
/// Copies or moves the files on the clipboard into a folder. Returns false if there are none, or if
/// `transferFiles` returns false.
bool pasteFiles(wxWindow* window, const quor::String& folder);

/// Copies or moves files and folders into a folder. Asks the user about each file whose name is taken, and
/// merges folders with the same name. Returns false if the user has cancelled, or has seen an error message.
bool transferFiles(wxWindow* window, quor::FileTransfer kind, const quor::StringList& paths,
                   const quor::String& folder);

/// Returns the folder for files that are dropped on an item: the item itself, or the folder of a file.
/// Returns nothing if the files can't be moved there.
std::optional<quor::String> dropFolder(const quor::ShellPath& item, const quor::StringList& paths);

/// Lets the user move files into folders by dropping them on the rows of a grid. `itemAt` returns the item of
/// a row. The invalid index stands for the area below the rows. `moved` is called after each drop.
void acceptFileDrops(AbstractModelGrid& grid,
                     std::function<quor::ShellPath(const quor::ModelIndex& index)> itemAt,
                     std::function<void()> moved);
/// Lets the user drag files from a window, and returns when they are dropped. The receiver moves them.
void dragFiles(wxWindow& window, const quor::StringList& paths);

} // namespace qwx
