#pragma once

namespace quorcom {

class Qin;
class QinArchive;

/// Throws quor::ArchiveException when a definition has more items of a kind than a file can count.
void checkItemCounts(const Qin& definition);

/// Moves all that files from V3.00 on have behind the name and the version. Loading needs a new definition.
void serializeSections(QinArchive& archive, Qin& definition);

} // namespace quorcom
