#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "framework/base/exception.h"

struct sqlite3;
struct sqlite3_stmt;

namespace quor::SQLite {

/// Thrown when a call of SQLite fails. Both codes are those of SQLite.
class DbException : public Exception {
  public:
    DbException(const String& message, int code, int extendedCode = -1)
        : Exception(message), errorCode(code), extendedErrorCode(extendedCode) {}

    int code() const { return errorCode; }
    int extendedCode() const { return extendedErrorCode; }

  private:
    int errorCode;
    int extendedErrorCode;
};

/// A database in a file, which is created if it is missing. Don't use it on several threads at once.
class Db {
  public:
    explicit Db(const String& path);

    bool isReadOnly() const;
    /// Runs a statement without a result, and returns the number of changed rows.
    int exec(std::string_view sql);

  private:
    friend class Statement;

    std::shared_ptr<sqlite3> connection;
};

/// A statement that is prepared once and run often.
class Statement {
  public:
    Statement(const Db& database, std::string_view sql);
    Statement(const Statement&) = delete;
    Statement& operator=(const Statement&) = delete;
    ~Statement();

    /// One execution of a statement. The statement can be run again once this object is gone.
    class Run {
      public:
        Run(Run&& other) noexcept : statement(std::exchange(other.statement, nullptr)) {}
        ~Run();

        /// Goes to the next row of the result. Returns false after the last one.
        bool next();
        /// Executes a statement without a result, and returns the number of changed rows.
        int finish();

        std::string text(int column) const;
        std::int64_t integer(int column) const;

      private:
        friend class Statement;
        explicit Run(Statement& statement) : statement(&statement) {}

        Statement* statement;
    };

    /// Puts these values in place of "?1", "?2" and so on. The run's `next` or `finish` then executes the
    /// statement. Texts must exist until the run ends.
    template <class... Values>
    Run run(const Values&... values) {
        Run begun(*this);
        int index = 0;
        (bind(++index, values), ...);
        return begun;
    }

  private:
    void bind(int index, std::string_view text);
    void bind(int index, std::int64_t number);
    void expectOk(int result) const;

    std::shared_ptr<sqlite3> connection;
    sqlite3_stmt* handle = nullptr;
};

} // namespace quor::SQLite
