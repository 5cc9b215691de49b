/*
 * Keeps files in a folder tree and lists them, together with short texts, in an SQLite table
 * beside it. Calls that read or change rows hold `lock` and go through `withIndex`, which opens
 * the index again if its file was replaced, and after damage builds a new one and repeats the call
 * once. Creating, emptying and repairing the cache happen inside `inTurn`, which keeps other
 * programs out. The private functions that change `index` don't take `lock` themselves.
 */
#include "framework/services/disk_cache.h"

#include <sqlite3.h>

#include <filesystem>
#include <optional>

#include "framework/base/hex.h"
#include "framework/base/log.h"
#include "framework/base/paths.h"
#include "framework/base/uuid.h"
#include "framework/services/file_hash.h"
#include "framework/services/files.h"
#include "framework/services/sqlite.h"
#include "platform/file.h"
#include "platform/writer_lock.h"

namespace quor {

namespace {

// `open` empties a folder whose `version` file holds another text, so a new value here discards
// the caches that exist.
constexpr std::string_view formatVersion = "2";
// A SHA-1 digest has 20 bytes, each written as two hexadecimal digits.
constexpr size_t keyLength = 40;
/// Younger temporary files stay, since a program may still be writing them.
constexpr uint64_t daysOfTemporaryFiles = 1;

SQLite::Db openDatabase(const String& path) {
    SQLite::Db database(path);
    // `isDamage` counts this code, so `open` erases the cache and tries once more.
    if (database.isReadOnly()) throw SQLite::DbException("The cache can't be written", SQLITE_READONLY);
    // This is faster, but may lose the last changes when the power fails.
    SQLite::Statement(database, "PRAGMA journal_mode=WAL").run().next();
    database.exec("PRAGMA synchronous=NORMAL");
    // The entry that was used last has the highest `clock`.
    database.exec(
        "CREATE TABLE IF NOT EXISTS kv (key TEXT PRIMARY KEY, value TEXT, size INTEGER, clock INTEGER "
        "DEFAULT 0)");
    database.exec("CREATE INDEX IF NOT EXISTS kv_index ON kv(value)");
    // Lets `insert` and `touch` find the highest clock without reading the whole table.
    database.exec("CREATE INDEX IF NOT EXISTS kv_clock ON kv(clock)");
    return database;
}

/// True if the index has to be created again after this error.
bool isDamage(int code) {
    return code == SQLITE_CORRUPT || code == SQLITE_NOTADB || code == SQLITE_READONLY;
}

// On an error the iterator becomes equal to `end`, so the loop stops. Ages are whole days: a file
// of 23 hours has age 0 and stays, one of 25 hours goes.
void deleteOldFiles(const String& folder) {
    std::error_code ignored;
    for (std::filesystem::directory_iterator entry(toSystemPath(folder), ignored), end; entry != end;
         entry.increment(ignored)) {
        const String path = fromSystemPath(entry->path());
        if (fileAgeDays(path) >= daysOfTemporaryFiles) deleteFile(path);
    }
}

} // namespace

// The order of the fields matters. `path` is needed by the others, `inode` is read after opening
// has created a missing file, and the statements are destroyed before the database they belong to.
struct DiskCache::Index {
    explicit Index(const String& path)
        : path(toSystemPath(path)), database(openDatabase(path)), inode(presentInode()) {}

    /// False if another program has emptied the cache. Changes to this index would then be lost.
    bool isInPlace() const { return presentInode() == inode; }
    std::optional<uint64_t> presentInode() const {
        const auto status = platform::fileStatus(path);
        return status ? std::optional(status->inode) : std::nullopt;
    }

    const std::filesystem::path path;
    SQLite::Db database;
    const std::optional<uint64_t> inode;
    // The row gets a clock one above the highest: 8 after 7, and 2 in an empty table.
    SQLite::Statement insert{database,
                             "INSERT OR REPLACE INTO kv(key, value, size, clock) VALUES (?1, ?2, ?3, "
                             "(1 + (SELECT COALESCE(MAX(clock), 1) FROM kv)))"};
    SQLite::Statement value{database, "SELECT value FROM kv WHERE key=?1"};
    SQLite::Statement size{database, "SELECT size FROM kv WHERE key=?1"};
    SQLite::Statement remove{database, "DELETE FROM kv WHERE key=?1"};
    SQLite::Statement removeByValue{database, "DELETE FROM kv WHERE value=?1"};
    SQLite::Statement touch{
        database, "UPDATE kv SET clock=(1 + COALESCE((SELECT MAX(clock) FROM kv), 1)) WHERE key = ?1"};
};

// `open` comes first, since it may delete the whole folder and creates `temporary`.
DiskCache::DiskCache(const String& folder)
    : root(folder), objects(appendPath(folder, "objects")), temporary(appendPath(folder, "temp")) {
    open();
    deleteOldFiles(temporary);
}

DiskCache::~DiskCache() = default;

/// Runs `use` while no other program creates, empties or repairs the cache.
template <class Use>
void DiskCache::inTurn(Use use) {
    createDirectories(parentPath(root));
    const platform::WriterLock turn(toSystemPath(root));
    use();
}

void DiskCache::open() {
    inTurn([this] {
        const String version = appendPath(root, "version");
        if (isDirectory(root) && (!isRegularFile(version) || readTextFile(version) != formatVersion))
            deleteFolder();
        try {
            openIndex();
        } catch (const SQLite::DbException& error) {
            if (!isDamage(error.code())) throw;
            logging::Log::writeError("Disk cache corrupted.  Erasing entire cache and recreating database: ",
                                     root);
            deleteFolder();
            // A second failure isn't caught here and reaches the caller.
            openIndex();
        }
    });
}

/// Renames the folder before deleting it, so that it disappears in one step for other programs.
void DiskCache::deleteFolder() {
    logging::Log::writeInfo("deleteCacheFolder: ", root);
    // Closes the database before its files are moved.
    index.reset();
    const std::filesystem::path folder = toSystemPath(root);
    const std::filesystem::path leaving =
        platform::temporaryPath(folder.parent_path(), folder.filename().string());
    std::error_code error;
    std::filesystem::rename(folder, leaving, error);
    // If renaming failed, the folder is deleted where it is. A missing folder is no error for
    // `remove_all`, so it passes.
    std::filesystem::remove_all(error ? folder : leaving, error);
    if (error) throw SystemException("The cache can't be emptied", error.value());
}

void DiskCache::openIndex() {
    createDirectories(objects);
    createDirectories(temporary);
    index = std::make_unique<Index>(appendPath(root, "index.db"));
    // Written last, so a new folder whose setup stopped halfway has no version and is emptied by
    // the next `open`.
    const String version = appendPath(root, "version");
    if (!isRegularFile(version)) writeFileBytes(version, formatVersion);
}

/// Creates the index again. The files stay, since another program may just be adding one.
void DiskCache::replaceIndex() {
    logging::Log::writeError("Disk cache corrupted.  Recreating database: ", root);
    inTurn([this] {
        // Must be asked before `index` is reset. If another file has taken the place of this
        // index, deleting it would destroy the other program's new one.
        const bool isMended = !index->isInPlace(); // by another program
        index.reset();
        if (isMended) return;
        for (const char* const name : {"index.db", "index.db-wal", "index.db-shm"})
            deleteFile(appendPath(root, name));
    });
    open();
}

void DiskCache::openIfGone() {
    if (!index || !index->isInPlace()) open();
}

/// Runs `use`. If the index is damaged, creates it again, and repeats `use`.
template <class Use>
auto DiskCache::withIndex(Use use) {
    // `use` may run twice, so it must be repeatable and must reach the statements through `index`,
    // which points to a new object the second time. An error in the second run goes to the caller.
    openIfGone();
    try {
        return use();
    } catch (const SQLite::DbException& error) {
        if (!isDamage(error.code())) throw;
    }
    replaceIndex();
    return use();
}

String DiskCache::newTempFile() {
    const std::scoped_lock guard(lock);
    openIfGone();
    // An index in place doesn't prove that this folder still exists.
    createDirectories(temporary);
    return appendPath(temporary, toHex(Uuid::create().bytes()));
}

// A key that begins with "ab12" gives the folder "ab" and a file name that begins with "12". With
// fewer than two characters, `substr` would throw.
String DiskCache::pathOfObject(std::string_view key) const {
    return appendPath(appendPath(objects, String(std::string(key.substr(0, 2)))),
                      String(std::string(key.substr(2))));
}

// Reads the file for its digest before taking the lock, so other threads needn't wait for that.
// The move stays outside `withIndex`, because it couldn't be repeated.
std::string DiskCache::storeFile(const String& path) {
    const std::string key = toHex(FileHash::sha1(path));
    const String object = pathOfObject(key);
    const std::scoped_lock guard(lock);
    createDirectories(parentPath(object));
    if (!moveFile(path, object, MovedFile::InheritsPermissions))
        throw SystemException("The file can't be moved into the cache", errno);
    withIndex([&] { index->insert.run(key, "", std::int64_t(getFileSize(object))).finish(); });
    return key;
}

String DiskCache::objectPath(std::string_view key) {
    if (key.size() != keyLength) return {};
    const std::scoped_lock guard(lock);
    return withIndex([&] {
        // `row` ends with this statement, so the query is over before `touch` writes. A size below
        // 1 counts as missing.
        if (auto row = index->size.run(key); !row.next() || row.integer(0) < 1) return String();
        index->touch.run(key).finish();
        return pathOfObject(key);
    });
}

void DiskCache::setValue(std::string_view key, std::string_view text) {
    const std::scoped_lock guard(lock);
    withIndex([&] { index->insert.run(key, text, std::int64_t(text.size())).finish(); });
}

std::string DiskCache::getValue(std::string_view key) {
    const std::scoped_lock guard(lock);
    return withIndex([&] {
        std::string text;
        {
            auto row = index->value.run(key);
            if (!row.next()) return text;
            text = row.text(0);
        }
        // Reading counts as use, so the entry gets the highest clock.
        index->touch.run(key).finish();
        return text;
    });
}

void DiskCache::removeKey(std::string_view key) {
    const std::scoped_lock guard(lock);
    // Only the row goes; a file under `objects` stays.
    withIndex([&] { index->remove.run(key).finish(); });
}

void DiskCache::removeByValue(std::string_view text) {
    const std::scoped_lock guard(lock);
    withIndex([&] { index->removeByValue.run(text).finish(); });
}

void DiskCache::clear() {
    const std::scoped_lock guard(lock);
    logging::Log::writeInfo("Clearing cache: ", root);
    // Other programs notice the missing or different inode at their next call and open the cache
    // again.
    inTurn([this] { deleteFolder(); });
    open();
}

} // namespace quor
