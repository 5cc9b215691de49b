#pragma once

namespace quorcom {

class Qin;
class QinArchive;
class QinItem;

/// Fills a new item from its record in a file of V3.00 to V3.13.
void readOldRecord(QinArchive& archive, QinItem& item);
/// Marks the parameters that belong to fuel maps, and checks the references of user scalars. Call this after
/// `readOldRecord` has read all items. Throws RecursiveUserScalarException if the references are circular.
void finishOldRecords(const QinArchive& archive, Qin& definition);

/// Reads everything that follows the name and the version in a file of V2.00.
void readFirstVersion(QinArchive& archive, Qin& definition);

} // namespace quorcom
