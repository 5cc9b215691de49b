/*
 * Copies and moves files, and exchanges lists of files with other programs through the clipboard
 * and drags. Pastes and drops both end in transferFiles, which works in two phases. TransferPlan
 * first settles the target of each file and asks about conflicts, and transferPlanned then carries
 * out the finished steps on a worker. Cancelling while the plan is made leaves the disk unchanged,
 * but cancelling later doesn't undo the steps that are done.
 */
#include "widgets/files/file_transfer.h"

#include <algorithm>
#include <filesystem>
#include <set>
#include <string>
#include <vector>

#include <wx/clipbrd.h>
#include <wx/dnd.h>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "platform/desktop.h"
#include "widgets/desktop/clipboard_formats.h"
#include "widgets/dialogs/file_conflict_prompt.h"
#include "widgets/dialogs/run_with_progress.h"
#include "widgets/grid/model_grid.h"
#include "widgets/windows/app.h"
#include "widgets/windows/panel.h"
#include "widgets/windows/run_guarded.h"

namespace qwx {

using quor::FileTransfer;
using quor::ModelIndex;
using quor::String;
using quor::StringList;

namespace {

namespace fs = std::filesystem;

// Puts a line end after the last URL too, so two paths give "url1\nurl2\n". Relative paths are
// made absolute, as a file URL can't express them.
std::string urlsOf(const StringList& paths, std::string_view lineEnd) {
    std::string urls;
    for (const String& path : paths)
        urls.append(platform::fileUrl(quor::toSystemPath(quor::absolutePath(path)))).append(lineEnd);
    return urls;
}

/// Returns the paths of URLs. URLs that aren't files of this computer are left out.
StringList pathsOf(const StringList& urls) {
    StringList paths;
    for (const String& url : urls)
        if (String path = quor::pathFromFileUrl(url); !path.empty()) paths.push_back(std::move(path));
    return paths;
}

/// The format in which file managers put files on the clipboard. Its first line is "cut" or "copy", and the
/// URLs follow.
wxDataFormat fileManagerFormat() {
    return wxDataFormat(wxString::FromAscii("x-special/gnome-copied-files"));
}

} // namespace

FileDataObject::FileDataObject(const StringList& paths) {
    for (const String& path : paths) AddFile(path);
}

StringList FileDataObject::paths() const {
    return StringList(GetFilenames().begin(), GetFilenames().end());
}

// Must return the exact number of bytes that GetDataHere writes into the caller's buffer. Both
// build the same text, without a terminating zero.
size_t FileDataObject::GetDataSize() const {
    return urlsOf(paths(), "\r\n").size();
}

bool FileDataObject::GetDataHere(void* buffer) const {
    std::ranges::copy(urlsOf(paths(), "\r\n"), static_cast<char*>(buffer));
    return true;
}

bool FileDataObject::SetData(size_t length, const void* buffer) {
    m_filenames.clear();
    // The text ends at the first zero byte. Without one, find returns npos, and substr keeps
    // everything.
    const std::string_view lines(static_cast<const char*>(buffer), length);
    for (const String& path : pathsOf(quor::split(String(lines.substr(0, lines.find('\0'))), "\r\n")))
        AddFile(path);
    return true;
}

// The clipboard.

void putFilesOnClipboard(const ClipboardFiles& files) {
    std::string text = files.kind == FileTransfer::Move ? "cut" : "copy";
    text += "\n" + urlsOf(files.paths, "\n");
    text.pop_back();
    auto* const forFileManagers = new wxCustomDataObject(fileManagerFormat());
    forFileManagers->SetData(text.size(), text.data());
    auto* const data = new wxDataObjectComposite;
    data->Add(new FileDataObject(files.paths), true);
    data->Add(forFileManagers);
    const wxClipboardLocker clipboard;
    if (!!clipboard) wxTheClipboard->SetData(data);
}

std::optional<ClipboardFiles> filesOnClipboard() {
    // Comes before the lock and the reads, which would otherwise wait for a program that doesn't
    // answer.
    requireClipboardOwnerAnswers();
    const wxClipboardLocker clipboard;
    if (!clipboard) return {};
    // Tried first, as the plain list below can't tell cut files from copied ones and is taken as a
    // copy. The first line also goes through pathsOf, which drops it because it isn't a file URL.
    if (wxCustomDataObject data(fileManagerFormat()); wxTheClipboard->GetData(data)) {
        const std::string_view text(static_cast<const char*>(data.GetData()), data.GetSize());
        const FileTransfer kind = text.starts_with("cut") ? FileTransfer::Move : FileTransfer::Copy;
        return ClipboardFiles{pathsOf(quor::split(String(text), "\r\n")), kind};
    }
    if (FileDataObject data; wxTheClipboard->GetData(data)) return ClipboardFiles{data.paths()};
    return {};
}

// Checks only which formats are offered, so filesOnClipboard may still find no usable path, for
// example if the URLs belong to another computer.
bool canPasteFiles() {
    const auto& formats = ClipboardFormats::instance();
    return formats.contains(wxDF_FILENAME) || formats.contains(fileManagerFormat());
}

bool pasteFiles(wxWindow* window, const String& folder) {
    const auto files = filesOnClipboard();
    if (!files || !transferFiles(window, files->kind, files->paths, folder)) return false;
    // The clipboard isn't locked during the transfer, which may show dialogs for a long time.
    // After a move the listed paths may no longer exist, so they are cleared, while a cancelled
    // move leaves them for another paste.
    const wxClipboardLocker clipboard;
    if (files->kind == FileTransfer::Move && !!clipboard) wxTheClipboard->Clear();
    return true;
}

// Copying and moving.

namespace {

struct Step {
    String source;
    String target;
    bool replaces = false;
};

/// Plans the target of each file. Asks the user about conflicts before the first file is moved or copied.
class TransferPlan {
  public:
    TransferPlan(wxWindow* window, FileTransfer kind, msgbox::ConflictScope scope)
        : window(window), kind(kind), scope(scope) {}

    /// Plans a file or a folder. Returns false if the user has cancelled.
    bool add(const String& source, const String& target) {
        // Moving a file to the folder where it already is needs no step. A copy gets a free name
        // beside the original.
        if (quor::isSameFile(quor::parentPath(source), quor::parentPath(target))) {
            if (kind == FileTransfer::Copy) addStep({source, freeNameFor(target)});
            return true;
        }
        // Planned targets count as taken: if /a/x and /b/x both go to /c, the second one conflicts
        // although /c/x doesn't exist yet.
        if (!quor::pathExists(target) && !targets.contains(target)) return addStep({source, target});
        // symlink_status doesn't follow links, so a link to a folder is treated as a single item
        // and its content isn't merged.
        const bool isFolder = fs::is_directory(fs::symlink_status(quor::toSystemPath(source)));
        return isFolder && quor::isDirectory(target) ? addContent(source, target) : ask(source, target);
    }

    std::vector<Step> steps;
    /// The folders that are merged with existing ones, inner folders first.
    StringList mergedFolders;

  private:
    bool addStep(Step step) {
        targets.insert(step.target);
        steps.push_back(std::move(step));
        return true;
    }

    /// Returns a name that neither exists nor is planned for another file.
    String freeNameFor(const String& target) const {
        String name = quor::makeUniqueFileName(target);
        while (targets.contains(name)) name = quor::makeUniqueFileName(name);
        return name;
    }

    bool addContent(const String& source, const String& target) {
        for (const auto& entry : fs::directory_iterator(quor::toSystemPath(source))) {
            const String path = quor::fromSystemPath(entry.path());
            if (!add(path, quor::pathInFolder(target, quor::fileName(path)))) return false;
        }
        // Added after its content, so merging /a/d with a subfolder e gives the order /a/d/e,
        // /a/d.
        mergedFolders.push_back(source);
        return true;
    }

    bool ask(const String& source, const String& target) {
        msgbox::FileConflictPrompt prompt(target);
        // Computed for each conflict, even when an earlier answer applies to all, as each copy
        // needs its own name.
        prompt.copyPath = freeNameFor(target);
        const auto answer = answerForAll ? *answerForAll : showFileConflictPrompt(prompt, window, scope);
        if (answer.appliesToAll) answerForAll = answer;
        switch (answer.choice) {
            case wxID_REPLACE:
                return addStep({source, target, true});
            case wxID_COPY:
                return addStep({source, prompt.copyPath});
            default:
                // Ignoring skips this item and goes on with the plan. The remaining answers return
                // false and end it.
                return answer.choice == wxID_IGNORE;
        }
    }

    wxWindow* const window;
    const FileTransfer kind;
    const msgbox::ConflictScope scope;
    std::set<String> targets;
    std::optional<msgbox::FileConflictAnswer> answerForAll;
};

uint64_t transferredSize(const String& path) {
    if (!quor::isDirectory(path)) return quor::getFileSize(path);
    uint64_t size = 0;
    std::error_code error;
    fs::recursive_directory_iterator entry(quor::toSystemPath(path), error);
    // An error ends the count early instead of throwing. The sum only serves the progress, where
    // the caller limits the fraction to 1.
    for (; !error && entry != fs::recursive_directory_iterator(); entry.increment(error)) {
        std::error_code unknown;
        if (entry->is_regular_file(unknown) && !entry->is_symlink(unknown)) size += entry->file_size(unknown);
    }
    return size;
}

/// Copies or moves the files. Runs on a worker.
void transferPlanned(FileTransfer kind, const TransferPlan& plan, quor::WorkProgress& progress) {
    double done = 0;
    // Each step has the same share, whatever its size. With 4 steps, one done and the next half
    // copied, the fraction is (1 + 0.5) / 4 = 0.375.
    const auto report = [&](double part) { progress.setFraction((done + part) / double(plan.steps.size())); };
    for (const Step& step : plan.steps) {
        progress.setMessage(quor::fileName(step.source));
        report(0);
        uint64_t size = 0; // computed only if the data really has to be copied
        const auto proceed = [&](uint64_t bytes) {
            // Zero means that the size isn't known yet. The minimum of 1 prevents a division by
            // zero and repeated measuring of empty files.
            if (size == 0) size = std::max<uint64_t>(transferredSize(step.source), 1);
            report(std::min(double(bytes) / double(size), 1.0));
            return !progress.isCancelled();
        };
        quor::transferFile(kind, step.source, step.target, {step.replaces, proceed});
        ++done;
        // Notices a cancellation even if the step never called proceed. The exception also skips
        // the removal of merged folders below.
        progress.throwIfCancelled();
    }
    if (kind == FileTransfer::Copy) return;
    std::error_code notEmpty; // folders with files that the user has skipped aren't empty, and stay
    // Inner folders go first, so that the outer ones can be empty when their turn comes. remove
    // doesn't delete a folder's content.
    for (const String& folder : plan.mergedFolders) fs::remove(quor::toSystemPath(folder), notEmpty);
}

/// Runs the plan, and shows the progress. Returns false if the user has cancelled.
bool carryOut(wxWindow* window, FileTransfer kind, const TransferPlan& plan) {
    const String caption =
        kind == FileTransfer::Copy ? quor::translate("Copying Files") : quor::translate("Moving Files");
    return runWithProgress(window, caption,
                           [&](quor::WorkProgress& progress) { transferPlanned(kind, plan, progress); });
}

} // namespace

bool transferFiles(wxWindow* window, FileTransfer kind, const StringList& paths, const String& folder) {
    // Stays false if the user cancels at a conflict, or if an exception ends the work early.
    bool isDone = false;
    runGuarded(window, [&] {
        // A single folder counts as several files, as merging it can lead to many conflicts.
        const bool isOneFile = paths.size() == 1 && !quor::isDirectory(paths[0]);
        TransferPlan plan(window, kind,
                          isOneFile ? msgbox::ConflictScope::OneFile : msgbox::ConflictScope::SeveralFiles);
        const auto add = [&](const String& path) {
            return plan.add(path, quor::pathInFolder(folder, quor::fileName(path)));
        };
        if (!std::ranges::all_of(paths, add)) return;
        isDone = carryOut(window, kind, plan);
    });
    return isDone;
}

// Dragging and dropping.

std::optional<String> dropFolder(const quor::ShellPath& item, const StringList& paths) {
    const String folder = (item.isFile() ? item.parent() : item).getFileSystemPath();
    // Dropping /a/b on /a would change nothing, and dropping it on /a/b/c would move it into
    // itself. One such path is enough to refuse the whole drop.
    const auto isThere = [&](const String& path) {
        return quor::isSameFile(quor::parentPath(path), folder) || quor::isSameOrAncestorPath(path, folder);
    };
    if (folder.empty() || paths.empty() || std::ranges::any_of(paths, isThere)) return {};
    return folder;
}

namespace {

class FileDropTarget final : public wxDropTarget {
  public:
    FileDropTarget(AbstractModelGrid& grid, std::function<quor::ShellPath(const ModelIndex&)> itemAt,
                   std::function<void()> moved)
        : wxDropTarget(new FileDataObject), grid(grid), itemAt(std::move(itemAt)), moved(std::move(moved)) {}

    // Looks only at the item under the pointer, not at the dragged paths, so OnData may still
    // refuse the drop.
    wxDragResult OnDragOver(int x, int y, wxDragResult) override {
        const ModelIndex index = rowAt({x, y});
        if (index.isValid())
            grid.setDropMarker(quor::ModelDrop::Into, {index.row(), -1});
        else
            grid.clearDropMarker();
        return itemAt(index).getFileSystemPath().empty() ? wxDragNone : wxDragMove;
    }

    void OnLeave() override { grid.clearDropMarker(); }

    wxDragResult OnData(int x, int y, wxDragResult) override {
        grid.clearDropMarker();
        if (!GetData()) return wxDragNone;
        const StringList paths = static_cast<FileDataObject*>(GetDataObject())->paths();
        const auto folder = dropFolder(itemAt(rowAt({x, y})), paths);
        if (!folder) return wxDragNone;
        // Moves the files later, as the other program waits for this function to return.
        App::postToMainThread(&grid, [&grid = grid, paths, folder = *folder, moved = moved] {
            // The grid may be destroyed while the transfer shows its dialogs. moved is called even
            // after a cancelled transfer, as some files may have been moved by then.
            const quor::Guard guard(&grid);
            transferFiles(&grid, FileTransfer::Move, paths, folder);
            if (guard.isAlive()) moved();
        });
        return wxDragMove;
    }

  private:
    /// Returns the invalid index below the rows.
    ModelIndex rowAt(wxPoint position) const {
        // The position is relative to the viewport, so the scroll offset is added: y = 10 in a
        // view scrolled by 200 becomes 210.
        const int row = grid.hitTest(position + grid.viewOriginPixels()).row;
        return row >= 0 && row < grid.rowCount() ? grid.indexOf(row, 0) : ModelIndex();
    }

    AbstractModelGrid& grid;
    const std::function<quor::ShellPath(const ModelIndex&)> itemAt;
    const std::function<void()> moved;
};

} // namespace

void acceptFileDrops(AbstractModelGrid& grid, std::function<quor::ShellPath(const ModelIndex&)> itemAt,
                     std::function<void()> moved) {
    grid.viewport().SetDropTarget(new FileDropTarget(grid, std::move(itemAt), std::move(moved)));
}

void dragFiles(wxWindow& window, const StringList& paths) {
    FileDataObject data(paths);
    wxDropSource source(data, &window);
    // Blocks until the drag ends, so data can live on the stack. The result is ignored, as the
    // receiver moves the files and nothing is deleted here.
    source.DoDragDrop(wxDrag_AllowMove);
}

} // namespace qwx
