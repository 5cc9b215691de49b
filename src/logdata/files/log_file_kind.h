#pragma once

#include <cstdint>
#include <string>

#include "framework/base/string.h"

namespace Velmora5 {
class Session;
}

namespace qtr {

/// The kinds of files that can contain a log or a logger's setup.
enum class LogFileKind : int32_t {
    Unknown = 0,
    StoreLog = 2, ///< a store with samples
    StoreLogKlx = 3,
    CompoundLog = 4,
    ITLog = 5,
    CompoundLogKlx = 9,
    CompoundLogZrn = 11,
    Csv = 12,
    StoreFile = 15, ///< a store with a logger's setup, and without samples
    StoreFileKlx = 16,
};

/// Describes the log in an open store file.
struct LogFileKindInfo {
    LogFileKindInfo() = default;
    explicit LogFileKindInfo(const Velmora5::Session& session);

    LogFileKind kind = LogFileKind::Unknown;
    uint16_t loggerType = 0; ///< the TID of the log's item
    bool hasData = false;
    std::string vendor;
    int32_t compatibilityVersion = 0; ///< 0 if the file has none
};

/// Finds a file's kind by its content. Throws a quor::Exception if the file can't be read.
LogFileKind detectLogFileKind(const quor::String& path);

} // namespace qtr
