/*
 * Defines the failures that reading or writing a QIN file reports, each an ArchiveException whose
 * message is translated on construction, so that a handler for the base class can show any of
 * them.
 */
#pragma once

#include "framework/serial/archive/archive_errors.h"

namespace quorcom {

class QinArchiveVersionNotSupportedException : public quor::ArchiveException {
  public:
    // The version replaces %1 after translation, so each translation has to keep this placeholder.
    explicit QinArchiveVersionNotSupportedException(const quor::String& version)
        : ArchiveException(quor::translate("QIN file version not supported (%1)").arg(version)) {}
};

class QinArchiveVelmoraNotSupportedException : public quor::ArchiveException {
  public:
    QinArchiveVelmoraNotSupportedException()
        : ArchiveException(quor::translate("Velmora based *.QUOR definition files are no longer supported.  "
                                           "If you do not have a QIN file, contact your supplier.")) {}
};

/// The file was changed after it was signed, or signed with another key.
class QinArchiveSignatureException : public quor::ArchiveException {
  public:
    QinArchiveSignatureException() : ArchiveException(quor::translate("QIN verification failed")) {}
};

} // namespace quorcom
