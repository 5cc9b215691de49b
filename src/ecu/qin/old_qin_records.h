#pragma once

namespace quorcom {

class Qin;
class QinArchive;
class QinItem;

/// Reads the record of a new item from a file of V3.00 to V3.13. Fields that this version lacks or ignores
/// are reset, and others are clamped to valid values.
void readOldRecord(QinArchive& archive, QinItem& item);
/// Marks the parameters that belong to fuel maps, and checks the references of user scalars. Call this after
/// all items of a file of V3.00 to V3.13 have been read. Throws RecursiveUserScalarException if the
/// references are circular.
void finishOldRecords(const QinArchive& archive, Qin& definition);

/// Reads everything that follows the name and the version in a file of V2.00.
void readFirstVersion(QinArchive& archive, Qin& definition);

} // namespace quorcom
