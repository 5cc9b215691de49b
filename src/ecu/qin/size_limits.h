#pragma once

namespace quorcom {

class Qin;

/// Throws a quor::ArchiveException for sizes that only occur in damaged files: values of more than 8 bytes,
/// tables and maps of more than a million cells, and regions that are too large for a calibration.
void checkSizes(const Qin& definition);

} // namespace quorcom
