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

/// A call of the library failed. Both codes are the library's.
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

/// A database in a file, which is made when it is missing. It closes with the last of its statements. One
/// thread at a time uses it.
class Db {
  public:
    explicit Db(const String& path);

    bool isReadOnly() const;
    /// Runs a statement without a result, and gives the number of changed rows.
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

    /// One run; the statement can be run again when it is gone.
    class Run {
      public:
        Run(Run&& other) noexcept : statement(std::exchange(other.statement, nullptr)) {}
        ~Run();

        /// Goes to the next row of the result; false after the last one.
        bool next();
        /// Goes to the end of a statement without a result, and gives the number of changed rows.
        int finish();

        std::string text(int column) const;
        std::int64_t integer(int column) const;

      private:
        friend class Statement;
        explicit Run(Statement& statement) : statement(&statement) {}

        Statement* statement;
    };

    /// The values take the places of "?1", "?2" and so on. Texts stay the caller's during the run.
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
