#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "store/velmora5.h"

struct XXH32_state_s;

namespace Velmora5 {

class FileLink;

/// Enciphers and deciphers any range of a file, without reading the other ranges.
class FileCipher {
  public:
    FileCipher(std::string_view password, std::string_view salt);

    /// Enciphers the bytes at this offset of the file. A second call with the same offset deciphers them.
    void apply(uint64_t offset, void* bytes, uint64_t length) const;

  private:
    uint32_t keystream(uint32_t offset) const;

    uint32_t key;
};

/// The checksum at the end of an enciphered file, over all bytes before it.
class FileChecksum {
  public:
    FileChecksum();

    void add(const void* bytes, size_t length);
    uint32_t value() const;

  private:
    struct Free {
        void operator()(XXH32_state_s* state) const;
    };
    std::unique_ptr<XXH32_state_s, Free> state;
};

/// How a file is enciphered. The file contains the name and the salt unenciphered.
struct Encipherment {
    std::string name; ///< any text that the caller chooses
    std::string salt;
    FileCipher cipher;
};

/// Makes an encipherment with a new random salt.
Encipherment makeEncipherment(std::string_view name, std::string_view password);

/// Returns the bytes of an enciphered file that stand before its tree.
std::string encipheredStart(const Encipherment& encipherment);

/// Reads the start of an enciphered file, and checks the whole file. Throws FileError, with
/// VM5_ERROR_WRONG_PASSWORD for a wrong password or a damaged file.
Encipherment readEncipherment(const FileLink& link, std::string_view password);

/// Returns the data of the first option of a kind; empty if there is none.
std::string_view optionText(const VM5_FileOptions* options, VM5_FileOptionKind kind);
const VM5_FileOption* findOption(const VM5_FileOptions* options, VM5_FileOptionKind kind);

} // namespace Velmora5
