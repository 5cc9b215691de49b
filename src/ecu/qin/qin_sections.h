#pragma once

namespace quorcom {

class Qin;
class QinArchive;

/// Throws quor::ArchiveException if a definition has more items of a kind than a file can hold.
void checkItemCounts(const Qin& definition);

/// Reads or writes everything that follows the name and the version in files from V3.00 on. Loading needs a
/// new definition.
void serializeSections(QinArchive& archive, Qin& definition);

} // namespace quorcom
