/*
 * Writes and reads equal rows through the store and through SQLite, with a temporary folder for
 * each benchmark. For the store, a session is filled in memory once, and only saving or opening is
 * timed. The Database class does the same for SQLite with one table, one transaction per save and
 * prepared statements. Every result is checked, so that a failure stops the run and doesn't pass
 * for a fast one.
 */
#include <benchmark/benchmark.h>
#include <sqlite3.h>

#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "store/velmora5.h"
#include "support/temporary_folder.h"

// Compares opening and saving 100,000 items with SQLite, which gets the same rows. Both flush the file to the
// disk before a save counts as done.

namespace {

constexpr int count = 100'000;
constexpr uint16_t TID_ROW = 100, VID_NAME = 1002, VID_SCALE = 1005, VID_NOTES = 4000;
const std::string notes(100, 'n');

std::string nameOf(int row) {
    return "Channel " + std::to_string(row);
}

void check(bool succeeded) {
    if (!succeeded) throw std::runtime_error("a file can't be read or written");
}

struct EndSession {
    void operator()(VM5_SessionHandle session) const { VM5_remRefCount(session); }
};
using Session = std::unique_ptr<VM5_Session, EndSession>;

Session newSession() {
    Session session(VM5_newSession());
    // Takes the reference that EndSession gives back. The two have to stay paired.
    VM5_addRefCount(session.get());
    return session;
}

Session filledSession() {
    Session session = newSession();
    VM5_ItemHandle root = VM5_getRoot(session.get());
    for (int row = 0; row < count; ++row) {
        // Splits the rows between two TIDs, because one TID can't hold 100,000 items. Row 73,210
        // becomes item 23,210 of TID 101.
        if (row % 50'000 == 0) VM5_appendItems(root, static_cast<uint16_t>(TID_ROW + row / 50'000), 50'000);
        VM5_ItemHandle item = VM5_getItem(root, static_cast<uint16_t>(TID_ROW + row / 50'000), row % 50'000);
        const double scale = row;
        VM5_setUtf8(item, VID_NAME, nameOf(row).c_str());
        VM5_setValue(item, VID_SCALE, &scale, sizeof scale);
        VM5_setUtf8(item, VID_NOTES, notes.c_str());
    }
    return session;
}

void saveStore(benchmark::State& state) {
    const TemporaryFolder folder;
    const std::string path = folder.path / "store";
    const Session session = filledSession();
    const VM5_FileParams target{VM5_FILE_NAME, 0, path.c_str(), nullptr, nullptr};
    // All iterations save to the same path, so every save but the first meets an existing file.
    for (auto _ : state) check(VM5_save(session.get(), &target) == VM5_ERROR_NONE);
}

void openStore(benchmark::State& state) {
    const TemporaryFolder folder;
    const std::string path = folder.path / "store";
    VM5_FileParams file{VM5_FILE_NAME, 0, path.c_str(), nullptr, nullptr};
    // The filled session is a temporary and ends with this statement, so it is gone before the
    // loop opens the file. The flag below is added only after this save.
    check(VM5_save(filledSession().get(), &file) == VM5_ERROR_NONE);
    file.flags |= state.range(0) ? VM5_FILE_KEEP_OPEN : 0;
    for (auto _ : state) {
        // The session ends with the iteration, so the time includes closing the file.
        const Session session = newSession();
        check(VM5_open(session.get(), &file) == VM5_ERROR_NONE);
    }
}

class Database {
  public:
    explicit Database(const std::string& path) { check(sqlite3_open(path.c_str(), &handle) == SQLITE_OK); }
    ~Database() { sqlite3_close(handle); }
    Database(const Database&) = delete;
    Database& operator=(const Database&) = delete;

    void run(const char* sql) { check(sqlite3_exec(handle, sql, nullptr, nullptr, nullptr) == SQLITE_OK); }

    void save() {
        // The transaction spans all inserts. Without it, SQLite would commit and flush after each
        // row. Dropping the table first makes a repeated save replace the rows instead of adding
        // to them.
        run("BEGIN; DROP TABLE IF EXISTS rows; CREATE TABLE rows (name TEXT, scale REAL, notes TEXT)");
        sqlite3_stmt* insert = prepare("INSERT INTO rows VALUES (?, ?, ?)");
        for (int row = 0; row < count; ++row) {
            const std::string name = nameOf(row);
            // SQLITE_STATIC means that SQLite keeps the pointer and makes no copy. The name
            // therefore has to live until the step below has run.
            sqlite3_bind_text(insert, 1, name.data(), static_cast<int>(name.size()), SQLITE_STATIC);
            sqlite3_bind_double(insert, 2, row);
            sqlite3_bind_text(insert, 3, notes.data(), static_cast<int>(notes.size()), SQLITE_STATIC);
            check(sqlite3_step(insert) == SQLITE_DONE);
            // A statement that has been stepped must be reset before it takes new values.
            sqlite3_reset(insert);
        }
        sqlite3_finalize(insert);
        run("COMMIT");
    }

    struct Row {
        std::string name;
        double scale;
        std::string notes;
    };
    std::vector<Row> open() {
        std::vector<Row> rows;
        sqlite3_stmt* select = prepare("SELECT name, scale, notes FROM rows");
        const auto text = [&](int column) {
            // Copies the text at once, since the pointer is valid only until the next step. It
            // relies on columns without NULL, which is what save writes.
            return std::string(reinterpret_cast<const char*>(sqlite3_column_text(select, column)));
        };
        // The loop ends at the last row but also at an error. The caller notices the latter by the
        // number of rows.
        while (sqlite3_step(select) == SQLITE_ROW)
            rows.push_back({text(0), sqlite3_column_double(select, 1), text(2)});
        sqlite3_finalize(select);
        return rows;
    }

  private:
    // The caller owns the statement and has to finalize it before the database closes.
    sqlite3_stmt* prepare(const char* sql) {
        sqlite3_stmt* statement = nullptr;
        check(sqlite3_prepare_v2(handle, sql, -1, &statement, nullptr) == SQLITE_OK);
        return statement;
    }

    sqlite3* handle = nullptr;
};

void saveSqlite(benchmark::State& state) {
    const TemporaryFolder folder;
    // Opening and closing the database belong to the measured time. In the first iteration there
    // is no table yet, hence the IF EXISTS in save.
    for (auto _ : state) Database(folder.path / "database").save();
}

void openSqlite(benchmark::State& state) {
    const TemporaryFolder folder;
    Database(folder.path / "database").save();
    for (auto _ : state) check(Database(folder.path / "database").open().size() == count);
}

} // namespace

BENCHMARK(saveStore)->Unit(benchmark::kMillisecond);
BENCHMARK(saveSqlite)->Unit(benchmark::kMillisecond);
// The argument decides whether the opens use VM5_FILE_KEEP_OPEN: 0 leaves it out, 1 sets it.
BENCHMARK(openStore)->ArgName("keepsOpen")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);
BENCHMARK(openSqlite)->Unit(benchmark::kMillisecond);
