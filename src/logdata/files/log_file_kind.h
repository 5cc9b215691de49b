#pragma once

#include <cstdint>
#include <string>

#include "framework/base/string.h"

namespace Velmora5 {
class Session;
}

namespace qtr {

/// What a file is, as far as logs are concerned.
enum class LogFileKind : int32_t {
    Unknown = 0,
    StoreLog = 2, ///< in a store, with samples
    StoreLogKlx = 3,
    CompoundLog = 4,
    ITLog = 5,
    CompoundLogKlx = 9,
    CompoundLogZrn = 11,
    Csv = 12,
    StoreFile = 15, ///< a logger's setup alone
    StoreFileKlx = 16,
};

/// What an open store file tells of its log. All fields but the type are empty where there is no log.
struct LogFileKindInfo {
    LogFileKindInfo() = default;
    explicit LogFileKindInfo(const Velmora5::Session& session);

    LogFileKind kind = LogFileKind::Unknown;
    uint16_t loggerType = 0; ///< the TID of the log's item
    bool hasData = false;
    std::string vendor;
    int32_t compatibilityVersion = 0; ///< 0 when the file has none
};

/// Goes by the content; the path's extension only tells compound files apart. Throws a quor::Exception for a
/// file that can't be read or is shorter than 64 bytes.
LogFileKind detectLogFileKind(const quor::String& path);

} // namespace qtr
