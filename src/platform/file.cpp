#include "platform/file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <charconv>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <iterator>
#include <string>
#include <system_error>
#include <thread>

#include "platform/file_rights.h"
#include "platform/system_error.h"

namespace platform {

namespace {

/// Repeats a system call that a signal interrupted.
template <class Call>
auto uninterrupted(Call call) {
    auto result = call();
    while (result < 0 && errno == EINTR) result = call();
    return result;
}

FileStatus::Time timeOf(const struct statx_timestamp& time) {
    return FileStatus::Time(std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec));
}

/// Positions far after the end of any file. Locks there tell others what this opener does, and what it
/// forbids.
enum SharingByte : off_t {
    reads = 0x7fff'ffff'ffff'0000,
    writes,
    forbidsReading,
    forbidsWriting,
};

/// Locks a byte. Returns false if another opener prevents that. On a medium without locks, returns true.
bool lockSharingByte(int descriptor, SharingByte byte) {
    struct flock lock = {};
    lock.l_type = F_RDLCK;
    lock.l_whence = SEEK_SET;
    lock.l_start = byte;
    lock.l_len = 1;
    return fcntl(descriptor, F_OFD_SETLK, &lock) == 0 || (errno != EAGAIN && errno != EACCES);
}

bool othersLock(int descriptor, SharingByte byte) {
    struct flock lock = {};
    lock.l_type = F_WRLCK;
    lock.l_whence = SEEK_SET;
    lock.l_start = byte;
    lock.l_len = 1;
    return fcntl(descriptor, F_OFD_GETLK, &lock) == 0 && lock.l_type != F_UNLCK;
}

struct Sharing {
    bool reads;
    bool writes;
    bool forbidsReading;
    bool forbidsWriting;
};

bool claim(int descriptor, const Sharing& sharing) {
    const struct {
        bool wanted;
        SharingByte own;
        SharingByte conflicting;
    } claims[] = {{sharing.reads, reads, forbidsReading},
                  {sharing.writes, writes, forbidsWriting},
                  {sharing.forbidsReading, forbidsReading, reads},
                  {sharing.forbidsWriting, forbidsWriting, writes}};
    for (const auto& claim : claims)
        if (claim.wanted && !lockSharingByte(descriptor, claim.own)) return false;
    for (const auto& claim : claims)
        if (claim.wanted && othersLock(descriptor, claim.conflicting)) return false;
    return true;
}

void unclaim(int descriptor) {
    struct flock lock = {};
    lock.l_type = F_UNLCK;
    lock.l_whence = SEEK_SET;
    lock.l_start = reads;
    lock.l_len = 4;
    fcntl(descriptor, F_OFD_SETLK, &lock);
}

/// Calls `claim` up to four times, since two openers at the same moment can block each other.
bool claimPatiently(int descriptor, const Sharing& sharing) {
    constexpr int attempts = 4;
    static std::atomic<unsigned> turns = unsigned(getpid());
    for (int attempt = 1; attempt <= attempts; ++attempt) {
        if (claim(descriptor, sharing)) return true;
        unclaim(descriptor);
        if (attempt < attempts) std::this_thread::sleep_for(std::chrono::microseconds(turns++ * 97 % 1000));
    }
    return false;
}

struct Access {
    bool read;
    bool write;
    bool createsWhenMissing;
    bool empties;
};

Access accessOf(FileMode mode) {
    const bool create = has(mode, FileMode::Create);
    const bool read = has(mode, FileMode::Read);
    const bool write = create || has(mode, FileMode::Write) || !read;
    return {read, write, create || (read && write), create || !read};
}

/// Throws unless this is an ordinary file. Opening a pipe could wait for ever, and opening a device could do
/// anything.
void requireOrdinaryFile(const struct stat& status) {
    if (S_ISDIR(status.st_mode)) throwSystemError(EISDIR);
    if (!S_ISREG(status.st_mode)) throwSystemError(EOPNOTSUPP);
}

/// Opens a file. A file for writing is also opened for reading if possible, as locks need that.
int openDescriptor(const std::filesystem::path& path, const Access& access) {
    struct stat status = {};
    if (stat(path.c_str(), &status) == 0) requireOrdinaryFile(status);
    const int flags = O_CLOEXEC | (access.createsWhenMissing ? O_CREAT : 0);
    const auto open = [&](int way) {
        return uninterrupted([&] { return ::open(path.c_str(), flags | way, 0666); });
    };
    int descriptor = open(access.write ? O_RDWR : O_RDONLY);
    if (descriptor < 0 && errno == EACCES && !access.read) descriptor = open(O_WRONLY);
    if (descriptor < 0) throwSystemError();
    return descriptor;
}

constexpr unsigned anybodyWrites = S_IWUSR | S_IWGRP | S_IWOTH;

} // namespace

std::optional<FileStatus> fileStatus(const std::filesystem::path& path) {
    struct statx status = {};
    if (statx(AT_FDCWD, path.c_str(), 0, STATX_BASIC_STATS | STATX_BTIME, &status) != 0) return std::nullopt;
    const bool isWritable = (status.stx_mode & anybodyWrites) && access(path.c_str(), W_OK) == 0;
    const bool knowsCreation = status.stx_mask & STATX_BTIME;
    return FileStatus{S_ISDIR(status.stx_mode),
                      isWritable,
                      status.stx_size,
                      timeOf(knowsCreation ? status.stx_btime : status.stx_mtime),
                      timeOf(status.stx_mtime),
                      timeOf(status.stx_atime),
                      status.stx_ino};
}

struct File::Handle {
    Handle(int descriptor, bool readable) : descriptor(descriptor), readable(readable) {}
    Handle(const Handle&) = delete;
    Handle& operator=(const Handle&) = delete;
    ~Handle() {
        if (!deletedOnClose.empty()) unlink(deletedOnClose.c_str());
        if (!isBorrowed) ::close(descriptor);
    }

    const int descriptor;
    const bool readable;
    bool isBorrowed = false;
    std::filesystem::path deletedOnClose;
};

File::File(const std::filesystem::path& path, FileMode mode) {
    const Access access = accessOf(mode);
    auto opened = std::make_shared<Handle>(openDescriptor(path, access), access.read);

    const bool sharesReading = has(mode, FileMode::ShareAll | FileMode::ShareRead);
    const bool sharesWriting = has(mode, FileMode::ShareAll) && !has(mode, FileMode::ShareRead);
    if (!claimPatiently(opened->descriptor, {access.read, access.write, !sharesReading, !sharesWriting}))
        throwSystemError(EBUSY);
    if (access.empties && uninterrupted([&] { return ftruncate(opened->descriptor, 0); }) != 0)
        throwSystemError();
    posix_fadvise(opened->descriptor, 0, 0,
                  has(mode, FileMode::Sequential) ? POSIX_FADV_SEQUENTIAL : POSIX_FADV_NORMAL);
    if (has(mode, FileMode::DeleteOnClose)) opened->deletedOnClose = std::filesystem::absolute(path);
    handle = std::move(opened);
}

File File::borrow(int descriptor) {
    File file;
    file.handle = std::make_shared<Handle>(descriptor, true);
    file.handle->isBorrowed = true;
    return file;
}

void File::closeBorrowed() {
    if (handle) handle->isBorrowed = false;
    handle.reset();
}

bool File::isSameFile(const File& other) const {
    struct stat own = {}, others = {};
    if (fstat(descriptor(), &own) != 0 || fstat(other.descriptor(), &others) != 0) throwSystemError();
    return own.st_dev == others.st_dev && own.st_ino == others.st_ino;
}

int File::descriptor() const {
    if (!handle) throwSystemError(EBADF);
    return handle->descriptor;
}

std::size_t File::read(void* bytes, std::size_t count, std::int64_t position) const {
    const int from = descriptor();
    if (!handle->readable) throwSystemError(EBADF);
    std::size_t done = 0;
    while (done < count) {
        const auto part = uninterrupted([&] {
            return pread(from, static_cast<char*>(bytes) + done, count - done, position + off_t(done));
        });
        if (part < 0) throwSystemError();
        if (part == 0) break;
        done += std::size_t(part);
    }
    return done;
}

void File::write(const void* bytes, std::size_t count, std::int64_t position) {
    const int to = descriptor();
    std::size_t done = 0;
    while (done < count) {
        const auto part = uninterrupted([&] {
            return pwrite(to, static_cast<const char*>(bytes) + done, count - done, position + off_t(done));
        });
        if (part < 0) throwSystemError();
        if (part == 0) throwSystemError(EIO);
        done += std::size_t(part);
    }
}

std::int64_t File::size() const {
    struct stat status = {};
    if (fstat(descriptor(), &status) != 0) throwSystemError();
    return status.st_size;
}

void File::resize(std::int64_t length) {
    if (uninterrupted([&] { return ftruncate(descriptor(), length); }) != 0) throwSystemError();
}

void File::reserve(std::int64_t length) {
    const int to = descriptor();
    int code = 0;
    do code = posix_fallocate(to, 0, length);
    while (code == EINTR);
    if (code != 0) throwSystemError(code);
}

void File::flush() {
    const int to = descriptor();
    // EINVAL: this kind of file can't be flushed.
    if (uninterrupted([&] { return fsync(to); }) != 0 && errno != EINVAL) throwSystemError();
}

std::filesystem::path behindLinks(std::filesystem::path path) {
    constexpr int longestChain = 40;
    for (int links = 0; std::filesystem::is_symlink(path); ++links) {
        if (links == longestChain) throwSystemError(ELOOP);
        path = path.parent_path() / std::filesystem::read_symlink(path);
    }
    return path;
}

namespace {

/// True if a file can be renamed from one folder to the other. That fails between two mounts, even of the
/// same device.
bool canMove(const std::filesystem::path& from, const std::filesystem::path& to) {
    const auto query = [](const std::filesystem::path& path, struct statx& status) {
        return statx(AT_FDCWD, path.empty() ? "." : path.c_str(), 0, STATX_MNT_ID, &status) == 0 &&
               (status.stx_mask & STATX_MNT_ID);
    };
    struct statx here = {}, there = {};
    return query(from, here) && query(to, there) && here.stx_mnt_id == there.stx_mnt_id &&
           here.stx_dev_major == there.stx_dev_major && here.stx_dev_minor == there.stx_dev_minor &&
           access(from.c_str(), W_OK | X_OK) == 0;
}

constexpr std::string_view temporaryEnding = ".tmp";

/// Returns the process id in a name that `temporaryPath` has made.
std::optional<pid_t> makerOf(std::string_view name) {
    if (!name.ends_with(temporaryEnding)) return std::nullopt;
    name.remove_suffix(temporaryEnding.size());
    name.remove_prefix(name.rfind('.') + 1);
    pid_t process = 0;
    const auto read = std::from_chars(name.data(), name.data() + name.size(), process);
    const bool isTold = process > 0 && read.ptr != name.data() + name.size() && *read.ptr == '-';
    return isTold ? std::optional(process) : std::nullopt;
}

/// True if the process that has made the file has ended. Also checks the lock of the file, since the process
/// may run on another machine.
bool isAbandoned(const std::filesystem::path& path) {
    const std::optional<pid_t> maker = makerOf(path.filename().string());
    if (!maker || kill(*maker, 0) == 0 || errno != ESRCH) return false;
    const int descriptor = ::open(path.c_str(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC);
    if (descriptor < 0) return false;
    const bool isInUse = othersLock(descriptor, reads);
    ::close(descriptor);
    return !isInUse;
}

void flushFolder(const std::filesystem::path& folder) {
    const int descriptor = ::open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (descriptor < 0) return;
    fsync(descriptor);
    ::close(descriptor);
}

/// True if there is a file to replace. Throws if the file can't be replaced.
bool hasReplaceableFile(const std::filesystem::path& target) {
    struct stat old = {};
    if (lstat(target.c_str(), &old) != 0 || S_ISLNK(old.st_mode)) return false;
    requireOrdinaryFile(old);
    if (access(target.c_str(), W_OK) != 0) throwSystemError();
    if (!(old.st_mode & anybodyWrites)) throwSystemError(EACCES); // `access` allows root to write it
    return true;
}

/// Makes the temporary file for a replacement. If the target exists, the file is private until it gets the
/// target's rights.
TemporaryFile fileToReplace(const std::filesystem::path& target, const std::filesystem::path& folder) {
    const bool exists = hasReplaceableFile(target);
    const std::filesystem::path beside = target.parent_path();
    const bool isElsewhere = exists && !folder.empty() && canMove(folder, beside);
    return {isElsewhere ? folder : beside, target.filename().string(), exists};
}

std::string randomDigits() {
    std::uint64_t number = 0;
    if (getentropy(&number, sizeof number) != 0) throwSystemError();
    char digits[2 * sizeof number];
    return {digits, std::to_chars(digits, std::end(digits), number, 16).ptr};
}

} // namespace

std::filesystem::path temporaryPath(const std::filesystem::path& folder, std::string_view purpose) {
    constexpr std::size_t longestPurpose = 200; // so that the name fits any file system
    std::string name = purpose.starts_with('.') ? "" : ".";
    name.append(purpose.substr(0, longestPurpose)).append(".").append(std::to_string(getpid()));
    return folder / name.append("-").append(randomDigits()).append(temporaryEnding);
}

void removeAbandonedFiles(const std::filesystem::path& folder, std::string_view purpose) {
    const std::string start = std::string(".").append(purpose).append(".");
    std::error_code failed, isStuck;
    std::filesystem::directory_iterator entry(folder.empty() ? "." : folder, failed);
    for (; !failed && entry != std::filesystem::directory_iterator(); entry.increment(failed))
        if (entry->path().filename().string().starts_with(start) && isAbandoned(entry->path()))
            std::filesystem::remove_all(entry->path(), isStuck);
}

TemporaryFile::TemporaryFile(const std::filesystem::path& folder, std::string_view purpose, bool isPrivate)
    : name(temporaryPath(folder, purpose)) {
    const int descriptor = uninterrupted(
        [&] { return ::open(name.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, isPrivate ? 0600 : 0666); });
    if (descriptor < 0) throwSystemError();
    written.handle = std::make_shared<File::Handle>(descriptor, true);
    lockSharingByte(descriptor, reads);
}

TemporaryFile::~TemporaryFile() {
    if (written.isOpen()) unlink(name.c_str());
}

void TemporaryFile::moveTo(const std::filesystem::path& target, const std::function<void()>& lastCheck) {
    hasReplaceableFile(target);
    copyRights(target, written.descriptor());
    written.flush();
    if (lastCheck) lastCheck();
    struct stat own = {}, named = {};
    if (fstat(written.descriptor(), &own) != 0 || lstat(name.c_str(), &named) != 0) throwSystemError();
    if (own.st_dev != named.st_dev || own.st_ino != named.st_ino) throwSystemError(ESTALE);
    if (rename(name.c_str(), target.c_str()) != 0) throwSystemError();
    written.close();
    flushFolder(target.parent_path());
}

FileReplacement::FileReplacement(const std::filesystem::path& path, Links links,
                                 const std::filesystem::path& folder)
    : target(links == Links::Follow ? behindLinks(path) : path), written(fileToReplace(target, folder)) {}

void renameToFreePath(const std::filesystem::path& from, const std::filesystem::path& to) {
    if (renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE) == 0) return;
    if (errno != EINVAL && errno != ENOSYS) throwSystemError();
    // The file system may not know the flag.
    if (std::filesystem::exists(std::filesystem::symlink_status(to))) throwSystemError(EEXIST);
    if (rename(from.c_str(), to.c_str()) != 0) throwSystemError();
}

bool inheritPermissions(const std::filesystem::path& path) {
    // Makes a new file to find out its rights, which depend on the folder and on this process.
    try {
        const TemporaryFile sample(path.parent_path(), path.filename().string(), false);
        const int descriptor = ::open(path.c_str(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC);
        if (descriptor < 0) return false;
        copyRights(sample.path(), descriptor);
        ::close(descriptor);
        return true;
    } catch (const std::system_error&) {
        return false;
    }
}

} // namespace platform
