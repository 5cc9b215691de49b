#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace quorcom {

class QinArchive;

/// Who may get at an ECU's data. The program only carries these from file to file.
struct AccessRecord {
    uint64_t ts = 0; ///< a time
    int32_t cid = 0; ///< a customer's number
    bool staff = false;
    std::string lk; ///< UTF-8

    bool operator==(const AccessRecord&) const = default;
};

using AccessControlList = std::vector<AccessRecord>;

/// The setting that holds the key with which records are enciphered, as 32 hexadecimal digits.
constexpr const char* accessListKeySetting = "ecu/access_list_key";

/// Each record is stored as a new identifier and as JSON, which is enciphered with AES in CBC mode, starting
/// from the identifier. Loading appends. Throws quor::ArchiveException for more than 2^20 records, and for
/// one that can't be understood.
void serializeAccessControlList(QinArchive& archive, AccessControlList& list);

} // namespace quorcom
