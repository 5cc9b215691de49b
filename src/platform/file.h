#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string_view>

namespace platform {

/// The properties of a file or folder.
struct FileStatus {
    using Time = std::chrono::sys_time<std::chrono::nanoseconds>;

    bool isFolder = false;
    /// True if this process may change the content.
    bool isWritable = false;
    std::uint64_t size = 0;
    /// The time of creation. If the medium doesn't store that, the time of the last change.
    Time created;
    Time modified;
    Time accessed;
    /// Changes when another file replaces this one.
    std::uint64_t inode = 0;
};

/// Returns the properties of a file, or of the file behind a link. Returns nothing if there is no such file,
/// or if it can't be accessed.
std::optional<FileStatus> fileStatus(const std::filesystem::path& path);

/// Gives a file the rights that a new file in its folder would get. Returns false if the system refuses.
bool inheritPermissions(const std::filesystem::path& path);

/// Renames a file or folder within its file system. Throws a `std::system_error` if that fails, or if the new
/// path exists.
void renameToFreePath(const std::filesystem::path& from, const std::filesystem::path& to);

/// Returns a path in the folder for a file that is about to be written or deleted. Its name is hidden, can't
/// be guessed, and contains the id of this process.
std::filesystem::path temporaryPath(const std::filesystem::path& folder, std::string_view purpose);
/// Removes files and folders that ended processes have named by `temporaryPath`.
void removeAbandonedFiles(const std::filesystem::path& folder, std::string_view purpose);

/// How a file is opened. Values can be combined. `Read` alone needs an existing file. `Read | Write` creates
/// the file if it is missing. `Write` alone needs an existing file, and empties it.
enum class FileMode : unsigned {
    Read = 0x01,
    Write = 0x02,
    /// Creates the file, or empties the existing one.
    Create = 0x04,
    /// Others may read and write the file meanwhile.
    ShareAll = 0x08,
    /// Others may only read the file meanwhile. Without `ShareRead` and `ShareAll`, they can neither read nor
    /// write it.
    ShareRead = 0x10,
    /// The file is deleted when the last copy of this `File` closes it.
    DeleteOnClose = 0x20,
    /// The file will be read from its start to its end.
    Sequential = 0x40,
};

constexpr FileMode operator|(FileMode left, FileMode right) {
    return FileMode(unsigned(left) | unsigned(right));
}
constexpr bool has(FileMode mode, FileMode wanted) {
    return (unsigned(mode) & unsigned(wanted)) != 0;
}

/// An open file. Copies share it, and the last copy closes it. All failures throw a `std::system_error`.
/// Thread-safe.
///
/// If the mode doesn't allow others to use the file, opening it again fails with EBUSY, in this process or
/// another. Programs without this class can still use the file.
class File {
  public:
    File() = default;
    File(const std::filesystem::path& path, FileMode mode);
    /// Uses a file that the caller has opened. The caller also closes it.
    static File borrow(int descriptor);

    bool isOpen() const { return handle != nullptr; }
    /// True if both are the same file, even if they were opened by different names.
    bool isSameFile(const File& other) const;
    void close() { handle.reset(); }
    /// Closes the file, even if it is a borrowed one.
    void closeBorrowed();

    /// Reads `count` bytes from a position on, or fewer at the file's end. Returns how many.
    std::size_t read(void* bytes, std::size_t count, std::int64_t position) const;
    void write(const void* bytes, std::size_t count, std::int64_t position);
    std::int64_t size() const;
    void resize(std::int64_t length);
    /// Makes the file at least this long, and reserves space on the medium for every byte.
    void reserve(std::int64_t length);
    /// Waits until everything that was written is on the medium.
    void flush();

  private:
    friend class TemporaryFile;
    friend class MappedView;
    struct Handle;
    int descriptor() const;

    std::shared_ptr<Handle> handle;
};

/// A new file with a name of `temporaryPath`. The destructor deletes it, unless `moveTo` has renamed it.
class TemporaryFile {
  public:
    /// Other users can't read a private file until `moveTo` gives it the rights of the file that it replaces.
    TemporaryFile(const std::filesystem::path& folder, std::string_view purpose, bool isPrivate);
    TemporaryFile(const TemporaryFile&) = delete;
    TemporaryFile& operator=(const TemporaryFile&) = delete;
    ~TemporaryFile();

    const std::filesystem::path& path() const { return name; }
    /// `moveTo` closes this file. A copy of the returned object stays open.
    const File& file() const { return written; }
    /// Flushes the file, and renames it in a single step. If it replaces a file, it gets that file's rights.
    /// A link at the target is replaced itself. Throws a `std::system_error`, and changes nothing, if that
    /// fails. `lastCheck` can prevent the renaming by an exception.
    void moveTo(const std::filesystem::path& target, const std::function<void()>& lastCheck = {});

  private:
    std::filesystem::path name;
    File written;
};

/// What to do with a link at the path of a written file. Follow it if the user has chosen the path. Replace
/// it if the program has chosen the path, since somebody else may have made the link.
enum class Links { Follow, Replace };

/// Returns where the links at a path lead, even if nothing exists there.
std::filesystem::path behindLinks(std::filesystem::path path);

/// Replaces the content of a file. The new content is written to another file, and the old content stays
/// until `commit`.
class FileReplacement {
  public:
    /// Throws a `std::system_error` if the target may not be written. The new content may be written in
    /// `folder` instead of next to the target.
    explicit FileReplacement(const std::filesystem::path& path, Links links = Links::Follow,
                             const std::filesystem::path& folder = {});

    /// `commit` closes this file. A copy of the returned object stays open.
    const File& file() const { return written.file(); }
    /// Replaces the old content by the new one. See `TemporaryFile::moveTo`.
    void commit() { written.moveTo(target); }

  private:
    const std::filesystem::path target;
    TemporaryFile written;
};

} // namespace platform
