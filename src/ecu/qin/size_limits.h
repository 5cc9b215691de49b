#pragma once

namespace quorcom {

class Qin;

/// Throws a quor::ArchiveException for sizes that only damaged files claim: values of more than 8 bytes,
/// tables and maps of more than a million cells, and regions that no calibration could hold.
void checkSizes(const Qin& definition);

} // namespace quorcom
