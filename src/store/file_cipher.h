#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "store/velmora5.h"

struct XXH32_state_s;

namespace Velmora5 {

class FileLink;

/// Enciphers and deciphers any range of a file on its own: what a byte becomes depends on the key and on the
/// byte's offset in the file alone.
class FileCipher {
  public:
    FileCipher(std::string_view password, std::string_view salt);

    /// Undoes itself.
    void apply(uint64_t offset, void* bytes, uint64_t length) const;

  private:
    uint32_t keystream(uint32_t offset) const;

    uint32_t key;
};

/// The sum over all stored bytes that ends an enciphered file.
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

/// How a file is enciphered. Name and salt stand in the clear in it.
struct Encipherment {
    std::string name; ///< the caller's own
    std::string salt;
    FileCipher cipher;
};

/// One with a new salt.
Encipherment makeEncipherment(std::string_view name, std::string_view password);

/// All that stands before an enciphered tree.
std::string encipheredStart(const Encipherment& encipherment);

/// Reads that, and checks the whole file. Throws FileError: VM5_ERROR_INVALID_PARAMETER without a password,
/// VM5_ERROR_WRONG_PASSWORD for a wrong one or a damaged file.
Encipherment readEncipherment(const FileLink& link, std::string_view password);

/// The data of the first option of a kind; empty when there is none.
std::string_view optionText(const VM5_FileOptions* options, VM5_FileOptionKind kind);
const VM5_FileOption* findOption(const VM5_FileOptions* options, VM5_FileOptionKind kind);

} // namespace Velmora5
