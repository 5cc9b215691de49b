#pragma once

#include <string>

namespace quor {

class Stream;

/// Reads the mark with which a file may begin and returns the code page that it stands for: 65001 (UTF-8),
/// 1200 and 1201 (UTF-16, little- and big-endian), 12000 and 12001 (UTF-32). Without a mark that is 28591.
/// The stream stands behind the mark then. It must stand at its start before; otherwise this throws
/// ArchiveException.
unsigned readByteOrderMark(Stream& stream);

/// The text of a document's bytes as UTF-8, in which each byte that belongs to no character became U+FFFD.
/// The code page is 65001, where the text ends at the first zero byte, 1200, 1201 or 28591, which is read as
/// Windows-1252; any other throws ArchiveException. Bytes that give no text that way are read as Windows-1252
/// too.
std::string decodeArchiveText(const std::string& bytes, unsigned codePage);

} // namespace quor
