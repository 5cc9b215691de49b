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

/// Files on their way to another window or program, by any names: the toolkit's own object loses those that
/// are no UTF-8.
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
    quor::FileTransfer kind = quor::FileTransfer::Copy; ///< to move what the user has cut
};

/// File managers can paste them, too.
void putFilesOnClipboard(const ClipboardFiles& files);
/// Nothing when the clipboard holds no files. Throws a quor::Exception when the program that put them there
/// doesn't answer.
std::optional<ClipboardFiles> filesOnClipboard();
/// Whether there are files on the clipboard; waits for nobody.
bool canPasteFiles();
/// Copies or moves the files on the clipboard into a folder. False when there is nothing to paste, or the
/// user has ended it.
bool pasteFiles(wxWindow* window, const quor::String& folder);

/// Copies or moves files and folders into a folder, and asks the user about each file whose name is taken;
/// folders of one name become one. Returns when that is done or has ended: false then, and the user knows the
/// reason. What takes longer shows its progress over the window.
bool transferFiles(wxWindow* window, quor::FileTransfer kind, const quor::StringList& paths,
                   const quor::String& folder);

/// The folder into which files go that are dropped on an item: the item itself, or the folder of a file.
/// Nothing for the top item, when one of the files lies in that folder already, or when the folder lies in
/// one of them.
std::optional<quor::String> dropFolder(const quor::ShellPath& item, const quor::StringList& paths);

/// Lets the user drop files on the rows of a grid, to move them there. `itemAt` tells what a row stands for,
/// or the free space below the rows (the invalid index). `moved` is called after each drop.
void acceptFileDrops(AbstractModelGrid& grid,
                     std::function<quor::ShellPath(const quor::ModelIndex& index)> itemAt,
                     std::function<void()> moved);
/// Lets the user drag files away from a window, and returns when they are dropped. Whoever takes them moves
/// them.
void dragFiles(wxWindow& window, const quor::StringList& paths);

} // namespace qwx
