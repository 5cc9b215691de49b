#pragma once

#include <stdexcept>

#include "framework/base/string.h"

namespace quor {

/// The base of nearly all exceptions of the program. The constructor writes the message to the log.
class Exception : public std::runtime_error {
  public:
    explicit Exception(const String& message);
    Exception(const Exception&) = default;

    const String& message() const { return text; }
    /// Appends to the message, and logs it again. The text of `what` stays as it is.
    void appendMessage(const String& addition);

  private:
    void writeToLog() const;

    String text;
};

/// Thrown when a resource of the program is missing.
class ResourceNotFoundException : public Exception {
    using Exception::Exception;
};

/// Thrown for a mistake in the program itself.
class InternalException : public Exception {
    using Exception::Exception;
};

/// The base of exceptions after which the current work can go on.
class NonFatalException : public Exception {
    using Exception::Exception;
};

/// Thrown when a call of the system has failed. The message ends with the system's text for the error.
class SystemException : public Exception {
  public:
    /// For the codes see `systemErrorText`.
    SystemException(const String& message, int code);

    int code() const { return errorCode; }

  private:
    int errorCode;
};

/// Thrown when an object is used that doesn't exist any more.
class ObjectExpiredException : public Exception {
  public:
    ObjectExpiredException() : Exception("Object Expired") {}
};

/// Thrown when the user has cancelled a long operation.
class OperationAbortedException : public Exception {
  public:
    OperationAbortedException() : Exception("Operation Aborted") {}
};

/// The error codes of the HTTP client are this number plus a `CURLcode`.
constexpr int firstHttpError = 12000;

/// Returns the system's text for an error. The code is an `errno` value, or one of the HTTP client.
String systemErrorText(int code);

} // namespace quor
