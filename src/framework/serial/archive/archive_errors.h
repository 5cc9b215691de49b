#pragma once

#include "framework/base/exception.h"
#include "framework/base/translate.h"

namespace quor {

/// An archive's rule was broken, by its content or by its user.
class ArchiveException : public NonFatalException {
    using NonFatalException::NonFatalException;
};

/// The file can't be opened.
class ArchiveInvalidFileException : public ArchiveException {
    using ArchiveException::ArchiveException;
};

/// The medium failed, or ended while something was read.
class ArchiveReadFailException : public ArchiveException {
  public:
    explicit ArchiveReadFailException(
        const String& message = translate("Unexpected end of file or read failure"))
        : ArchiveException(message) {}
};

/// The medium failed while something was written.
class ArchiveWriteFailException : public ArchiveException {
  public:
    explicit ArchiveWriteFailException(const String& message = translate("Failed writing to file"))
        : ArchiveException(message) {}
};

/// The content can't be understood.
class ArchiveCorruptedException : public ArchiveException {
    using ArchiveException::ArchiveException;
};

} // namespace quor
