#pragma once

namespace quorcom {

class Qin;
class QinArchive;
class QinItem;

/// Reads the record of a new item from a file of V3.00 to V3.13, with what that version lacks, ignores and
/// holds within limits.
void readOldRecord(QinArchive& archive, QinItem& item);
/// Derives and checks what needs all the items of such a file. Throws RecursiveUserScalarException.
void finishOldRecords(const QinArchive& archive, Qin& definition);

/// Reads all that a file of V2.00 has behind its name and version.
void readFirstVersion(QinArchive& archive, Qin& definition);

} // namespace quorcom
