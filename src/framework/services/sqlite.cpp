/*
 * Wraps SQLite connections and prepared statements, and throws a DbException when opening,
 * preparing, binding or stepping fails. A statement is prepared once, gets its bindings, and is
 * then stepped through a `Run`, whose destructor makes it ready for new bindings.
 */
#include "framework/services/sqlite.h"

#include <sqlite3.h>

#include "framework/base/paths.h"

namespace quor::SQLite {

namespace {

/// How long to wait while other programs write to the same file.
constexpr int millisecondsToWait = 5000;

[[noreturn]] void fail(sqlite3* connection, int code) {
    throw DbException(sqlite3_errmsg(connection), code, sqlite3_extended_errcode(connection));
}

} // namespace

Db::Db(const String& path) {
    sqlite3* opened = nullptr;
    const int result = sqlite3_open(toSystemPath(path).c_str(), &opened);
    // SQLite usually returns a handle even if opening fails. It is stored before the check, so
    // that it gets closed and `fail` can read its message.
    connection.reset(opened, sqlite3_close);
    if (result != SQLITE_OK) fail(opened, result);
    sqlite3_busy_timeout(opened, millisecondsToWait);
}

bool Db::isReadOnly() const {
    return sqlite3_db_readonly(connection.get(), "main") == 1;
}

int Db::exec(std::string_view sql) {
    return Statement(*this, sql).run().finish();
}

Statement::Statement(const Db& database, std::string_view sql) : connection(database.connection) {
    // Compiles only the first statement in the text. The length is passed because a view needn't
    // end with a null character.
    expectOk(sqlite3_prepare_v2(connection.get(), sql.data(), int(sql.size()), &handle, nullptr));
}

Statement::~Statement() {
    sqlite3_finalize(handle);
}

void Statement::expectOk(int result) const {
    if (result != SQLITE_OK) fail(connection.get(), result);
}

void Statement::bind(int index, std::string_view text) {
    // SQLite doesn't copy the text, so it must outlive the run. A null pointer would bind NULL, so
    // an empty view without data is bound as "".
    expectOk(sqlite3_bind_text64(handle, index, text.data() ? text.data() : "", text.size(), SQLITE_STATIC,
                                 SQLITE_UTF8));
}

void Statement::bind(int index, std::int64_t number) {
    expectOk(sqlite3_bind_int64(handle, index, number));
}

Statement::Run::~Run() {
    if (!statement) return;
    sqlite3_reset(statement->handle);
    // A reset keeps the bindings, which may point to text that is about to vanish.
    sqlite3_clear_bindings(statement->handle);
}

bool Statement::Run::next() {
    const int result = sqlite3_step(statement->handle);
    if (result != SQLITE_ROW && result != SQLITE_DONE) fail(statement->connection.get(), result);
    return result == SQLITE_ROW;
}

int Statement::Run::finish() {
    if (next()) throw DbException("exec() should not be used for queries that return a result set.", -1);
    // Counts the rows of the latest INSERT, UPDATE or DELETE. Other statements leave the earlier
    // count unchanged.
    return sqlite3_changes(statement->connection.get());
}

std::string Statement::Run::text(int column) const {
    const auto* const bytes = reinterpret_cast<const char*>(sqlite3_column_text(statement->handle, column));
    // The size is read after the text, since fetching the text may convert the value. NULL becomes
    // an empty string.
    return bytes ? std::string(bytes, size_t(sqlite3_column_bytes(statement->handle, column)))
                 : std::string();
}

std::int64_t Statement::Run::integer(int column) const {
    return sqlite3_column_int64(statement->handle, column);
}

} // namespace quor::SQLite
