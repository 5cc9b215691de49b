#pragma once

namespace quor {

class Stream;

/// Reads the mark with which a file may begin and returns the code page that it stands for: 65001 (UTF-8),
/// 1200 and 1201 (UTF-16, little- and big-endian), 12000 and 12001 (UTF-32). Without a mark that is 28591.
/// The stream stands behind the mark then. It must stand at its start before; otherwise this throws
/// ArchiveException.
unsigned readByteOrderMark(Stream& stream);

} // namespace quor
