#pragma once

#include "framework/base/exception.h"
#include "framework/base/translate.h"

namespace quor {

/// Thrown when an archive has an invalid content, or is used in a wrong way.
class ArchiveException : public NonFatalException {
    using NonFatalException::NonFatalException;
};

/// Thrown when the file can't be opened.
class ArchiveInvalidFileException : public ArchiveException {
    using ArchiveException::ArchiveException;
};

/// Thrown when reading fails, or when the archive ends too early.
class ArchiveReadFailException : public ArchiveException {
  public:
    ArchiveReadFailException() : ArchiveException(translate("Unexpected end of file or read failure")) {}
};

/// Thrown when writing fails.
class ArchiveWriteFailException : public ArchiveException {
  public:
    ArchiveWriteFailException() : ArchiveException(translate("Failed writing to file")) {}
};

/// Thrown when the content can't be understood.
class ArchiveCorruptedException : public ArchiveException {
    using ArchiveException::ArchiveException;
};

} // namespace quor
