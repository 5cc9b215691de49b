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

/// Reads or writes the records, as JSON texts that are enciphered with AES. Loading appends to the list.
/// Throws a quor::Exception for invalid or too many records.
void serializeAccessControlList(QinArchive& archive, AccessControlList& list);

} // namespace quorcom
