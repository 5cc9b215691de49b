#pragma once

namespace quor {

class Stream;

/// Reads the byte order mark with which a file may begin, and returns its code page: 65001 (UTF-8), 1200 and
/// 1201 (UTF-16, little- and big-endian), 12000 and 12001 (UTF-32). Without a mark, returns 28591 (Latin-1).
/// Afterwards, the stream is behind the mark. Throws ArchiveException if the stream isn't at its start.
unsigned readByteOrderMark(Stream& stream);

} // namespace quor
