#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace quorcom {

class QinArchive;

/// A permission to access an ECU's data. The program only copies these records from file to file.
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

/// Reads or writes the records. Each one consists of a new identifier and a JSON text, which is enciphered
/// with AES in CBC mode. The identifier is the initialization vector. Loading appends to the list. Throws a
/// quor::Exception for more than 2^20 records, and for an invalid record.
void serializeAccessControlList(QinArchive& archive, AccessControlList& list);

} // namespace quorcom
