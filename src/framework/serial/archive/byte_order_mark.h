#pragma once

namespace quor {

class Stream;

/// Skips the byte order mark at the start of a file, and returns its code page. Without a mark, returns
/// Latin-1. Throws ArchiveException if the stream isn't at its start.
unsigned readByteOrderMark(Stream& stream);

} // namespace quor
