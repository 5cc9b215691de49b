#include "framework/services/desktop_files.h"

#include <algorithm>
#include <filesystem>
#include <system_error>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/base/uuid.h"
#include "framework/services/files.h"
#include "platform/desktop.h"
#include "platform/file.h"

namespace quor {

namespace {

namespace fs = std::filesystem;

/// A hidden folder beside the target. Copies are made in it, and are moved out when they are complete.
class HiddenFolder {
  public:
    explicit HiddenFolder(const fs::path& parent) : path(parent / ("." + Uuid::create().toStdString())) {
        fs::create_directory(path);
    }
    HiddenFolder(const HiddenFolder&) = delete;
    HiddenFolder& operator=(const HiddenFolder&) = delete;
    ~HiddenFolder() {
        std::error_code ignored;
        fs::remove_all(path, ignored);
    }

    const fs::path path;
};

bool isFolder(const fs::path& path) {
    return fs::is_directory(fs::symlink_status(path));
}

/// Throws if the folder can't be written, since the files in it can't be deleted then.
void requireWritable(const fs::path& folder) {
    const auto status = platform::fileStatus(folder);
    if (!status || !status->isWritable)
        throw std::system_error(std::make_error_code(std::errc::permission_denied));
}

class Copying {
  public:
    Copying(FileTransfer kind, const FileTransferOptions& options) : kind(kind), options(options) {}

    void copy(const fs::path& from, const fs::path& to) {
        isFolder(from) ? copyFolder(from, to) : copyFile(from, to);
    }

  private:
    void copyFolder(const fs::path& from, const fs::path& to) {
        if (kind == FileTransfer::Move && !fs::is_empty(from)) requireWritable(from);
        fs::create_directory(to);
        for (const auto& entry : fs::directory_iterator(from))
            copy(entry.path(), to / entry.path().filename());
    }

    void copyFile(const fs::path& from, const fs::path& to) {
        uint64_t bytesOfFile = 0;
        const bool isComplete = platform::copyFile(from, to, [&](uint64_t bytes) {
            bytesOfFile = bytes;
            return !options.proceed || options.proceed(bytesBefore + bytes);
        });
        if (!isComplete) throw OperationAbortedException();
        bytesBefore += bytesOfFile;
        // The copy has to be on the medium before the original is deleted.
        if (kind == FileTransfer::Move && fs::is_regular_file(fs::symlink_status(to)))
            platform::File(to, platform::FileMode::Read | platform::FileMode::ShareAll).flush();
    }

    const FileTransfer kind;
    const FileTransferOptions& options;
    uint64_t bytesBefore = 0; // the size of all files that are complete
};

/// Copies the permissions and times of folders. Do this last: a read-only folder can neither be filled nor
/// moved.
void copyFolderDetails(const fs::path& from, const fs::path& to) {
    if (!isFolder(from) || !isFolder(to)) return;
    for (const auto& entry : fs::directory_iterator(to))
        copyFolderDetails(from / entry.path().filename(), entry.path());
    std::error_code refused; // some media don't support them
    fs::permissions(to, fs::status(from).permissions(), refused);
    fs::last_write_time(to, fs::last_write_time(from), refused);
}

/// Deletes the originals of everything that was copied. Files that were added meanwhile stay. If an original
/// can't be deleted, its copy is deleted.
void deleteOriginal(const fs::path& original, const fs::path& copy, std::error_code& firstError) {
    if (isFolder(copy))
        for (const auto& entry : fs::directory_iterator(copy))
            deleteOriginal(original / entry.path().filename(), entry.path(), firstError);
    std::error_code error;
    fs::remove(original, error);
    if (!error) return;
    if (!firstError) firstError = error;
    fs::remove(copy, error); // a folder with content stays
}

void place(const fs::path& from, const fs::path& to, bool replaces) {
    replaces ? fs::rename(from, to) : platform::renameToFreePath(from, to);
}

/// Returns false if the places lie on different file systems.
bool rename(const fs::path& from, const fs::path& to, bool replaces) {
    try {
        place(from, to, replaces);
        return true;
    } catch (const std::system_error& error) {
        if (error.code() != std::errc::cross_device_link) throw;
        return false;
    }
}

void transfer(FileTransfer kind, const fs::path& from, const fs::path& to,
              const FileTransferOptions& options) {
    if (kind == FileTransfer::Move) {
        if (rename(from, to, options.replaces)) return;
        requireWritable(from.parent_path());
    }
    const HiddenFolder workshop(to.parent_path());
    const fs::path complete = workshop.path / to.filename();
    Copying(kind, options).copy(from, complete);
    place(complete, to, options.replaces);
    copyFolderDetails(from, to);
    if (kind == FileTransfer::Copy) return;
    std::error_code error;
    deleteOriginal(from, to, error);
    if (error) throw std::system_error(error);
}

/// Throws if a file can't have this name, for example "..".
void requireFileName(const String& name) {
    if (name.empty() || name == "." || name == ".." || name.Contains(wxS("/")))
        throw Exception(translate("\"%0\" can't be the name of a file.").arg(name));
}

} // namespace

void transferFile(FileTransfer kind, const String& source, const String& target,
                  const FileTransferOptions& options) {
    const String message = kind == FileTransfer::Copy ? translate("Can't copy \"%0\".").arg(fileName(source))
                                                      : translate("Can't move \"%0\".").arg(fileName(source));
    const String from = absolutePath(source), to = absolutePath(target);
    if (isFolder(toSystemPath(from)) && isSameOrAncestorPath(from, parentPath(to)))
        throw Exception(message + "\r\n\r\n" + translate("A folder can't be put into itself."));
    // A link must not replace the file that it leads to, since that file would be lost.
    std::error_code unknown;
    if (fs::is_symlink(toSystemPath(from), unknown) && !fs::is_symlink(toSystemPath(to), unknown) &&
        isSameFile(from, to))
        throw Exception(message + "\r\n\r\n" + translate("A link can't replace its own target."));
    try {
        transfer(kind, toSystemPath(from), toSystemPath(to), options);
    } catch (const std::system_error& error) {
        throw SystemException(message, error.code().value());
    } catch (const Exception&) {
        throw;
    } catch (const std::runtime_error& error) {
        throw Exception(message + "\r\n\r\n" + error.what());
    }
}

String renameFile(const String& path, const String& newName) {
    requireFileName(newName);
    const String newPath = pathInFolder(parentPath(path), newName);
    try {
        platform::renameToFreePath(toSystemPath(path), toSystemPath(newPath));
    } catch (const std::system_error& error) {
        throw SystemException(translate("Can't rename \"%0\" to \"%1\".").arg(fileName(path)).arg(newName),
                              error.code().value());
    }
    return newPath;
}

String makeFolder(const String& parent, const String& name) {
    requireFileName(name);
    const String path = pathInFolder(parent, name);
    std::error_code error;
    fs::create_directories(toSystemPath(path), error);
    if (error) throw SystemException(translate("Can't make the folder \"%0\".").arg(name), error.value());
    return path;
}

bool moveToWastebasket(const StringList& paths) {
    return std::all_of(paths.begin(), paths.end(),
                       [](const String& path) { return platform::moveToTrash(toSystemPath(path)); });
}

bool deleteWithContent(const String& path) {
    std::error_code error;
    fs::remove_all(toSystemPath(path), error);
    return !error;
}

bool openOnDesktop(const String& path) {
    return platform::openOnDesktop(toSystemPath(path));
}

bool revealOnDesktop(const String& path) {
    return platform::revealOnDesktop(toSystemPath(path));
}

} // namespace quor
