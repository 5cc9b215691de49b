#pragma once

#include <stdexcept>

#include "framework/base/string.h"

namespace quor {

/// The base of nearly every failure of the program. Making one writes its message to the log; copying
/// doesn't.
class Exception : public std::runtime_error {
  public:
    explicit Exception(const String& message);
    Exception(const Exception&) = default;

    const String& message() const { return text; }
    /// Adds to the message, which is logged again. What `what` tells stays.
    void appendMessage(const String& addition);

  private:
    void writeToLog() const;

    String text;
};

/// A resource of the program is missing.
class ResourceNotFoundException : public Exception {
    using Exception::Exception;
};

/// The program contradicts itself.
class InternalException : public Exception {
    using Exception::Exception;
};

/// The base of failures after which the work at hand can go on.
class NonFatalException : public Exception {
    using Exception::Exception;
};

/// A call of the system failed. The message ends with the system's own text for the error.
class SystemException : public Exception {
  public:
    /// For the codes see `systemErrorText`.
    SystemException(const String& message, int code);

    int code() const { return errorCode; }

  private:
    int errorCode;
};

/// The object that is asked for something exists no longer.
class ObjectExpiredException : public Exception {
  public:
    ObjectExpiredException() : Exception("Object Expired") {}
};

/// A long operation ended because its user said so.
class OperationAbortedException : public Exception {
  public:
    OperationAbortedException() : Exception("Operation Aborted") {}
};

/// Error codes from here on are those of the HTTP client: this and a `CURLcode`.
constexpr int firstHttpError = 12000;

/// What the system says about an error, which is an `errno` value or one of the HTTP client.
String systemErrorText(int code);

} // namespace quor
