/*
 * Answers questions about files and folders, and reads, writes, copies, moves and names them, on
 * top of `std::filesystem` and the platform layer. Many failures come back as false or an empty
 * result, while functions that return a file's content throw if an existing file can't be read.
 * New content goes through a ReplacingFileStream and is finished by `commit`. `moveFile` falls
 * back on `copyFile` between volumes, and `readOptionalFile` uses it to set damaged files aside.
 * The two naming functions look for a free name but don't reserve it.
 */
#include "framework/services/files.h"

#include <algorithm>
#include <chrono>
#include <ctime>
#include <iomanip>
#include <locale>
#include <sstream>
#include <system_error>

#include "framework/base/characters.h"
#include "framework/base/date_time.h"
#include "framework/base/exception.h"
#include "framework/base/log.h"
#include "framework/base/numbers.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/serial/streams/replacing_file_stream.h"
#include "framework/services/temporary_files.h"
#include "platform/file.h"
#include "platform/volumes.h"

namespace quor {

namespace {

namespace fs = std::filesystem;

// 86,400 seconds of 10,000,000 steps each.
constexpr uint64_t fileTimeStepsPerDay = 864'000'000'000;

uint64_t toFileTime(platform::FileStatus::Time time) {
    using Steps = std::chrono::duration<int64_t, std::ratio<1, 10'000'000>>;
    // `floor` rounds down on both sides of the epoch, so -0.5 steps become -1, not 0.
    return static_cast<uint64_t>(std::chrono::floor<Steps>(time.time_since_epoch()).count() + fileTimeOffset);
}

/// Returns the locale of the user. The program itself uses the locale "C".
std::locale userLocale() try { return std::locale(""); } catch (const std::runtime_error&) {
    return std::locale::classic();
}

class UserTimeFormat {
  public:
    // Finds the pattern by writing a sample, 3 April 2026 at 15:00, and looking at the result.
    // `tm_mon` counts from 0.
    UserTimeFormat() {
        constexpr std::tm sample{.tm_hour = 15, .tm_mday = 3, .tm_mon = 3, .tm_year = 126};
        // The locale "C" would write 04/03/26, which can be read as the 3rd of April or the 4th of March.
        pattern = text(sample, L"%x") == L"04/03/26" ? L"%Y-%m-%d" : L"%x";
        // A locale has no format for times without seconds. So only its choice between 12 and 24 hours is
        // used.
        const std::wstring half = text(sample, L"%p");
        // A locale that writes "03:00:00 PM" for the sample gets 12 hours, one that writes
        // "15:00:00" gets 24. The text for `%p` may be empty, and an empty text would be found
        // anywhere.
        const bool countsToTwelve = !half.empty() && text(sample, L"%X").find(half) != std::wstring::npos;
        pattern += countsToTwelve ? L" %I:%M %p" : L" %H:%M";
    }

    std::wstring text(const std::tm& time) const { return text(time, pattern); }

  private:
    std::wstring text(const std::tm& time, const std::wstring& form) const {
        std::wostringstream stream;
        stream.imbue(locale);
        stream << std::put_time(&time, form.c_str());
        return stream.str();
    }

    const std::locale locale = userLocale();
    std::wstring pattern;
};

template <typename Call>
bool succeeds(Call call) {
    std::error_code error;
    call(error);
    return !error;
}

constexpr FileMode readingBesideOthers = FileMode::Read | FileMode::ShareAll | FileMode::Sequential;

// An exception on the way skips `commit`, so only a complete copy is committed.
void copyContent(const String& from, const String& to, platform::Links links) {
    FileStream source(from, readingBesideOthers);
    ReplacingFileStream target(to, links);
    target.copyFrom(source, static_cast<uint64_t>(source.size()));
    target.commit();
}

/// Copies the time of change, and if asked to, the permissions. Ignores failures, since some media have no
/// permissions.
void copyDetails(const fs::path& from, const fs::path& to, bool withPermissions) {
    std::error_code refused;
    constexpr auto ofTheCopy = fs::perm_options::replace | fs::perm_options::nofollow;
    if (withPermissions) fs::permissions(to, fs::status(from, refused).permissions(), ofTheCopy, refused);
    fs::last_write_time(to, fs::last_write_time(from, refused), refused);
}

/// True if nothing exists at this path, not even a link to a missing file.
bool isFree(const String& path) {
    std::error_code error;
    return !fs::exists(fs::symlink_status(toSystemPath(path), error));
}

/// The parts of a file's name that are needed to find a free name beside it.
struct NumberedName {
    // `base` must be declared before `extensions`, which takes whatever follows the base in the
    // file name.
    explicit NumberedName(const String& path)
        : folder(parentPath(path)),
          base(fileStemAll(path)),
          extensions(fileName(path).substr(base.length())) {}

    /// Removes the number at the end of the base, with `opening` before it and `closing` behind it, and
    /// returns the number.
    std::optional<uint64_t> takeNumber(std::wstring_view opening, std::wstring_view closing) {
        // With "(" and ")", the base "Plan (12)" becomes "Plan " and 12 is returned. If nothing
        // would be left before the number, as in "(12)", the base stays unchanged and no number is
        // returned.
        const std::wstring_view whole = base.view();
        if (!whole.ends_with(closing)) return std::nullopt;
        const std::wstring_view upToDigits = whole.substr(0, whole.size() - closing.size());
        size_t start = upToDigits.size();
        while (start > 0 && isDigit(upToDigits[start - 1])) --start;
        const std::wstring_view before = upToDigits.substr(0, start);
        const auto number = stringToUInt64(upToDigits.substr(start));
        if (!number || !before.ends_with(opening) || before.size() == opening.size()) return std::nullopt;
        base = String(before.substr(0, before.size() - opening.size()));
        return number;
    }

    String with(const String& number) const { return appendPath(folder, base + number + extensions); }

    String folder;
    String base;
    String extensions;
};

} // namespace

std::optional<FileInfo> getFileInfo(const String& path) {
    const auto status = platform::fileStatus(toSystemPath(path));
    if (!status) return std::nullopt;
    return FileInfo{status->isFolder,
                    !status->isWritable,
                    status->size,
                    toFileTime(status->created),
                    toFileTime(status->modified),
                    toFileTime(status->accessed)};
}

// The next three functions ask the system only once, since each question takes time on a network.

bool pathExists(const String& path) {
    std::error_code error;
    return fs::exists(toSystemPath(path), error);
}

bool isDirectory(const String& path) {
    std::error_code error;
    return fs::is_directory(toSystemPath(path), error);
}

bool isRegularFile(const String& path) {
    std::error_code error;
    return fs::is_regular_file(toSystemPath(path), error);
}

bool isReadOnlyFile(const String& path) {
    return isRegularFile(path) && getFileInfo(path).value_or(FileInfo()).isReadOnly;
}

bool setReadOnly(const String& path, bool readOnly) {
    using fs::perms;
    // Takes writing from everyone, but gives it back to the owner alone: mode 666 becomes 444, and
    // then 644.
    const perms writing =
        readOnly ? perms::owner_write | perms::group_write | perms::others_write : perms::owner_write;
    const auto change = readOnly ? fs::perm_options::remove : fs::perm_options::add;
    return succeeds(
        [&](std::error_code& error) { fs::permissions(toSystemPath(path), writing, change, error); });
}

// Compares the files themselves rather than their names, so two links to one file are the same. If
// neither path exists, the result is false.
bool isSameFile(const String& left, const String& right) {
    std::error_code error;
    return fs::equivalent(toSystemPath(left), toSystemPath(right), error);
}

// Compares `folder` with the path and then with each parent up to the root: for "/a/b" these are
// "/a/b", "/a" and "/". The path is made absolute first, since a relative one would run out of
// parents before reaching the root.
bool isSameOrAncestorPath(const String& folder, const String& path) {
    if (path.empty()) return false;
    String inner = absolutePath(path);
    while (!isSameFile(folder, inner)) {
        if (isRootPath(inner)) return false;
        inner = parentPath(inner);
    }
    return true;
}

String absolutePath(const String& path) {
    // Removes ".." by the text alone, so after a link it drops the link's name and doesn't go to
    // the parent of its target. The path needn't exist.
    return fromSystemPath(fs::absolute(toSystemPath(path)).lexically_normal());
}

// A path that doesn't exist is treated like a file, so its parent is returned.
String directoryOf(const String& path) {
    return isDirectory(path) ? path : parentPath(path);
}

void createDirectories(const String& path) {
    std::error_code error;
    fs::create_directories(toSystemPath(path), error);
    if (error) throw SystemException(translate("Can't make the folder \"%0\".").arg(path), error.value());
}

bool isFolderWritable(const String& folder) {
    try {
        // `deleteFile` is true only if it removed something, so the test file must have been
        // created and deleted.
        return deleteFile(generateTemporaryFileName("njv4_test_", folder));
    } catch (const Exception&) {
        return false;
    }
}

bool isOnFixedDrive(const String& path) {
    return platform::volumeKindAt(toSystemPath(path)) == platform::VolumeKind::Fixed;
}

std::optional<fs::space_info> getDiskSpace(const String& folder) {
    std::error_code error;
    const fs::space_info space = fs::space(toSystemPath(folder), error);
    return error ? std::nullopt : std::optional(space);
}

uint64_t getFileSize(const String& path) {
    return getFileInfo(path).value_or(FileInfo()).size;
}

uint64_t getFileModifiedTime(const String& path) {
    return getFileInfo(path).value_or(FileInfo()).modified;
}

uint64_t readFileModifiedTime(const String& path) {
    const auto info = getFileInfo(path);
    if (!info) throw Exception(translate("Cannot read file time of '%1'.").arg(path));
    return info->modified;
}

uint64_t fileAgeDays(const String& path) {
    const uint64_t now = fileTimeNow();
    // A missing file counts as changed just now, so its age is 0. A time in the future also gives
    // 0, where the unsigned difference would wrap round. 47 hours make 1 day.
    const uint64_t modified = getFileInfo(path).value_or(FileInfo{.modified = now}).modified;
    return modified < now ? (now - modified) / fileTimeStepsPerDay : 0;
}

bool touchFile(const String& path) {
    return succeeds([&](std::error_code& error) {
        fs::last_write_time(toSystemPath(path), fs::file_time_type::clock::now(), error);
    });
}

String fileTimeText(uint64_t fileTime) {
    // Built at the first call and then kept, so a later change of the locale has no effect.
    static const UserTimeFormat format;
    const time_t seconds = (static_cast<int64_t>(fileTime) - fileTimeOffset) / 10'000'000;
    std::tm time{};
    return localtime_r(&seconds, &time) ? String(format.text(time)) : String();
}

// An MB has 1024 * 1024 bytes here, and a GB has 1000 of these MB, so 1,048,576,000 bytes give
// "1.00 GB". Bytes beyond the last whole KB are dropped.
String sizeText(uint64_t bytes) {
    const double megabytes = static_cast<double>(bytes >> 10) / 1024;
    return megabytes >= 1000 ? String("%1 GB").arg(megabytes / 1000, 0, 'f', 2)
                             : String("%1 MB").arg(megabytes, 0, 'f', 2);
}

std::string readFileBytes(const String& path) {
    return FileStream(path, readingBesideOthers).readRest();
}

std::string readTextFile(const String& path) {
    if (!pathExists(path)) return {};
    std::string text = readFileBytes(path);
    constexpr char endOfText = 0x1A;
    // Without this character `find` returns `npos`, and the smaller value keeps the whole text.
    text.resize(std::min(text.find(endOfText), text.size()));
    // Looking one character ahead is allowed even at the end, where a string has its closing null.
    // A carriage return without a line feed behind it stays.
    std::erase_if(text, [](const char& character) { return character == '\r' && (&character)[1] == '\n'; });
    return text;
}

String readTextFileUtf8(const String& path) {
    return readTextFile(path);
}

StringList readLinesUtf8(const String& path) {
    StringList lines = split(readTextFileUtf8(path), "\n", EmptyParts::Keep);
    // A line feed at the end of the file leaves an empty part behind it, which is no line. Empty
    // lines before that stay.
    if (lines.back().empty()) lines.pop_back();
    return lines;
}

void writeFileBytes(const String& path, std::string_view bytes, platform::Links links) {
    ReplacingFileStream file(path, links);
    file.write(bytes.data(), static_cast<int64_t>(bytes.size()));
    file.commit();
}

bool filesEqual(const String& left, const String& right) {
    FileStream leftFile(left, readingBesideOthers), rightFile(right, readingBesideOthers);
    if (leftFile.size() != rightFile.size()) return false;
    constexpr int64_t longestBlock = 64 * 1024;
    // For 150,000 bytes the blocks have 65,536, 65,536 and 18,928 bytes. `rest` then falls below
    // 0, which ends the loop.
    for (int64_t rest = leftFile.size(); rest > 0; rest -= longestBlock) {
        const auto length = static_cast<uint32_t>(std::min(rest, longestBlock));
        if (leftFile.readSizedString(length) != rightFile.readSizedString(length)) return false;
    }
    return true;
}

// `fs::remove` would also delete an empty folder, so folders are refused first. The result is also
// false if nothing was there.
bool deleteFile(const String& path) {
    std::error_code error;
    return !isDirectory(path) && fs::remove(toSystemPath(path), error);
}

bool copyFile(const String& from, const String& to, bool overwrite, platform::Links links) {
    // Must be asked before copying creates the file. Only a new file gets the permissions of the
    // source.
    const bool isNew = !pathExists(to);
    if (!isNew && !overwrite) return false;
    try {
        copyContent(from, to, links);
        copyDetails(toSystemPath(from), toSystemPath(to), isNew);
        return true;
    } catch (const std::exception&) {
        return false;
    }
}

bool moveFile(const String& from, const String& to, MovedFile permissions) {
    std::error_code error;
    fs::rename(toSystemPath(from), toSystemPath(to), error);
    // A rename can't cross volumes. The file is then copied, and the source is deleted only after
    // the copy has succeeded.
    const bool isMoved = error == std::errc::cross_device_link
                             ? copyFile(from, to, true, platform::Links::Replace) && deleteFile(from)
                             : !error;
    if (isMoved && permissions == MovedFile::InheritsPermissions)
        platform::inheritPermissions(toSystemPath(to));
    return isMoved;
}

// If `read` throws, tries to move the file aside, so that the next call finds none and returns
// false at once. `read` may have done part of its work by then.
bool readOptionalFile(const String& path, const std::function<void()>& read) {
    if (!isRegularFile(path)) return false;
    try {
        read();
        return true;
    } catch (const std::exception& error) {
        const String kept = path + ".damaged";
        const bool isMoved = moveFile(path, kept);
        logging::Log::writeError("Can't read ", path, isMoved ? ", which is kept as " + kept : String(), ": ",
                                 error.what());
        return false;
    }
}

// Turns "Plan.txt" into "Plan (1).txt" and "Plan (2).txt" into "Plan (3).txt", or takes the next
// number that is free. The given path isn't returned, even if it is free itself.
String makeUniqueFileName(const String& path) {
    NumberedName name(path);
    const auto last = name.takeNumber(L"(", L")");
    if (last) name.base.trimRight();
    for (uint64_t number = last ? *last + 1 : 1;; ++number)
        if (const String free = name.with(String(" (%0)").arg(number)); isFree(free)) return free;
}

// Turns "plan.x" into "plan000.x", and "plan004.x" into "plan005.x" if "plan.x" or "plan000.x"
// exists. Otherwise the digits belong to the name, and an underscore keeps the new number apart:
// "plan004_000.x". Numbers that are taken are skipped.
String makeNumberedName(const String& path) {
    constexpr size_t usualDigits = 3;
    const NumberedName whole(path);
    NumberedName name = whole;
    std::optional<uint64_t> last = name.takeNumber(L"", L"");
    const auto endsInDigit = [](const String& text) { return !text.empty() && isDigit(text.view().back()); };
    // Digits may also be the number of a car, or a year.
    const auto isVersion = [&] {
        if (whole.base.length() - name.base.length() != usualDigits) return false;
        NumberedName first = name;
        // An underscore behind a digit only separates the number, so the first file has none:
        // "car12_004" belongs to "car12".
        if (first.base.EndsWith(wxS("_")) && endsInDigit(first.base.substr(0, first.base.length() - 1)))
            first.base.RemoveLast();
        return pathExists(first.with({})) || pathExists(name.with("000"));
    };
    if (!last || !isVersion()) {
        name = whole;
        last.reset();
        if (endsInDigit(name.base)) name.base += "_";
    }
    for (uint64_t number = last ? *last + 1 : 0;; ++number) {
        const int width = number < 1000 ? int(usualDigits) : 0; // a fixed width would cut longer numbers
        if (const String free = name.with(formatInteger(number, width, 10, '0')); isFree(free)) return free;
    }
}

} // namespace quor
