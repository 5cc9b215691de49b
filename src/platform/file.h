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

/// What the system tells of a file or folder.
struct FileStatus {
    using Time = std::chrono::sys_time<std::chrono::nanoseconds>;

    bool isFolder = false;
    /// Whether this process may change the content; false too when nobody has the right to write.
    bool isWritable = false;
    std::uint64_t size = 0;
    /// When the medium keeps no time of creation, this is the time of the last change.
    Time created;
    Time modified;
    Time accessed;
    /// Another one for a file that has been put in the place of this one.
    std::uint64_t inode = 0;
};

/// Links are followed. Nothing when there is no such file, or when it can't be looked at.
std::optional<FileStatus> fileStatus(const std::filesystem::path& path);

/// Gives a file the rights that a new one in its folder gets; false when the system refuses.
bool inheritPermissions(const std::filesystem::path& path);

/// Gives a file or folder another path on the same file system. What has that path already is never replaced:
/// that and all other failures are `std::system_error`s.
void renameToFreePath(const std::filesystem::path& from, const std::filesystem::path& to);

/// A hidden name that nobody can know before, for what is about to be written or deleted in a folder. It
/// tells this process.
std::filesystem::path temporaryPath(const std::filesystem::path& folder, std::string_view purpose);
/// Removes the files and folders of such names, and their unfinished replacements, whose processes have
/// ended. What can't be removed stays.
void removeAbandonedFiles(const std::filesystem::path& folder, std::string_view purpose);

/// How a file is opened; the values combine. Reading alone needs the file to exist, reading and writing makes
/// it when it is missing, writing alone needs it and empties it.
enum class FileMode : unsigned {
    Read = 0x01,
    Write = 0x02,
    /// Writes to a new file, or to the old one once it is emptied.
    Create = 0x04,
    /// Others may read and write the file meanwhile.
    ShareAll = 0x08,
    /// Others may read the file meanwhile, not write it. Without this and `ShareAll` they can do neither.
    ShareRead = 0x10,
    /// The file disappears with the last `File` that has it open.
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

/// An open file. Copies share it, and it closes with the last of them. All failures are
/// `std::system_error`s. Any thread may use it: every read and write names its own position.
///
/// What a mode doesn't share is kept from other openers of this class, in this process and in others; they
/// fail with EBUSY. Other programs, and renaming or deleting the file, are not held up.
class File {
  public:
    File() = default;
    File(const std::filesystem::path& path, FileMode mode);
    /// Uses what somebody else has opened, who also closes it.
    static File borrow(int descriptor);

    bool isOpen() const { return handle != nullptr; }
    /// Whether both are the same file, by whatever names they were opened.
    bool isSameFile(const File& other) const;
    void close() { handle.reset(); }
    /// Closes a borrowed file too, in its owner's place.
    void closeBorrowed();

    /// Reads as many of the bytes as the file has from there on, and returns their number.
    std::size_t read(void* bytes, std::size_t count, std::int64_t position) const;
    void write(const void* bytes, std::size_t count, std::int64_t position);
    std::int64_t size() const;
    void resize(std::int64_t length);
    /// Lengthens the file to at least this, with space on the medium for every byte.
    void reserve(std::int64_t length);
    /// Returns once the medium holds all that was written.
    void flush();

  private:
    friend class TemporaryFile;
    friend class MappedView;
    struct Handle;
    int descriptor() const;

    std::shared_ptr<Handle> handle;
};

/// A new file of a `temporaryPath`. It goes with this object, unless it has got another name.
class TemporaryFile {
  public:
    /// Others may read a private one only when it has taken the place of a file that they could read.
    TemporaryFile(const std::filesystem::path& folder, std::string_view purpose, bool isPrivate);
    TemporaryFile(const TemporaryFile&) = delete;
    TemporaryFile& operator=(const TemporaryFile&) = delete;
    ~TemporaryFile();

    const std::filesystem::path& path() const { return name; }
    /// A copy of it stays open after `moveTo`.
    const File& file() const { return written; }
    /// Flushes the file and renames it, in one step for all who look. What it replaces gives it its rights; a
    /// link there is replaced itself. Throws a `std::system_error` when that fails, or when somebody has put
    /// another file in this one's place; all stays as it was then. `lastCheck` may still refuse by an
    /// exception of its own.
    void moveTo(const std::filesystem::path& target, const std::function<void()>& lastCheck = {});

  private:
    std::filesystem::path name;
    File written;
};

/// What becomes of a link under the name of a file that is written. A user who has chosen the path means the
/// file behind the link. Where the program has made up the name, somebody else may have laid the link.
enum class Links { Follow, Replace };

/// Where a path leads at the end of all links, even when nothing is there yet.
std::filesystem::path behindLinks(std::filesystem::path path);

/// A new content for a file, written to another file. The old content stays until `commit`, whatever happens,
/// and for good when this is destroyed before.
class FileReplacement {
  public:
    /// A target that may not be written is refused with a `std::system_error`. The new content is written
    /// beside the target, or that of an existing file in a folder of the caller's choice, if that lies on the
    /// same file system.
    explicit FileReplacement(const std::filesystem::path& path, Links links = Links::Follow,
                             const std::filesystem::path& folder = {});

    /// A copy of it stays open after `commit`.
    const File& file() const { return written.file(); }
    /// Puts the new content in the old one's place, as `TemporaryFile::moveTo` does.
    void commit() { written.moveTo(target); }

  private:
    const std::filesystem::path target;
    TemporaryFile written;
};

} // namespace platform
