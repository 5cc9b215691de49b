#include "store/file_cipher.h"

#include <xxhash.h>

#include <algorithm>
#include <boost/endian/conversion.hpp>
#include <new>
#include <random>

#include "framework/services/digests.h"
#include "store/file_link.h"
#include "store/file_type.h"

namespace Velmora5 {

namespace {

using boost::endian::load_little_u16, boost::endian::load_little_u32;

/// Each file holds this text enciphered. A password that doesn't decipher it is wrong.
constexpr std::string_view checkBlock = "VM5 open";
constexpr size_t saltLength = 16;
constexpr size_t reservedLength = 4;

void appendText(std::string& start, std::string_view text) {
    start += static_cast<char>(text.size());
    start += static_cast<char>(text.size() >> 8);
    start += text;
}

std::string readText(const FileLink& link, uint64_t offset) {
    uint8_t length[2];
    link.read(offset, length, sizeof length);
    std::string text(load_little_u16(length), '\0');
    link.read(offset + sizeof length, text.data(), text.size());
    return text;
}

bool hasCheckBlock(const FileLink& link, uint64_t offset, const FileCipher& cipher) {
    std::string block(checkBlock.size(), '\0');
    link.read(offset, block.data(), block.size());
    cipher.apply(offset, block.data(), block.size());
    return block == checkBlock;
}

bool isChecksumRight(const FileLink& link, const FileCipher& cipher) {
    uint8_t stored[4];
    if (link.size() < sizeof stored) throw FileError();
    const uint64_t end = link.size() - sizeof stored;
    FileChecksum checksum;
    uint8_t piece[4096];
    for (uint64_t at = 0; at < end; at += sizeof piece) {
        const auto length = static_cast<size_t>(std::min<uint64_t>(sizeof piece, end - at));
        link.read(at, piece, length);
        checksum.add(piece, length);
    }
    link.read(end, stored, sizeof stored);
    cipher.apply(end, stored, sizeof stored);
    return load_little_u32(stored) == checksum.value();
}

} // namespace

FileCipher::FileCipher(std::string_view password, std::string_view salt) {
    quor::Sha1 hash;
    for (const std::string_view part : {password, salt}) hash.update(part);
    key = load_little_u32(hash.finish().data());
}

void FileCipher::apply(uint64_t offset, void* bytes, uint64_t length) const {
    auto* next = static_cast<uint8_t*>(bytes);
    const uint64_t end = offset + length;
    while (offset < end) {
        uint32_t word = keystream(static_cast<uint32_t>(offset & ~uint64_t{3})) >> 8 * (offset & 3);
        for (const uint64_t wordEnd = std::min((offset | 3) + 1, end); offset < wordEnd; ++offset, word >>= 8)
            *next++ ^= static_cast<uint8_t>(word);
    }
}

// Existing files are enciphered with these numbers: they must never change.
uint32_t FileCipher::keystream(uint32_t offset) const {
    uint32_t word = (offset ^ key) * 59;
    word ^= word << 13;
    return (word * (word * word * 48'270 + 1'580'623) + 2'038'074'743) & 0x7FFF'FFFF;
}

FileChecksum::FileChecksum() : state(XXH32_createState()) {
    if (!state) throw std::bad_alloc();
    XXH32_reset(state.get(), 0);
}

void FileChecksum::add(const void* bytes, size_t length) {
    XXH32_update(state.get(), bytes, length);
}

uint32_t FileChecksum::value() const {
    return XXH32_digest(state.get());
}

void FileChecksum::Free::operator()(XXH32_state_s* state) const {
    XXH32_freeState(state);
}

Encipherment makeEncipherment(std::string_view name, std::string_view password) {
    std::random_device random;
    std::string salt(saltLength, '\0');
    std::generate(salt.begin(), salt.end(), [&] { return static_cast<char>(random()); });
    return {std::string(name), salt, FileCipher(password, salt)};
}

std::string encipheredStart(const Encipherment& encipherment) {
    std::string start(encipheredMagic);
    start.append(reservedLength, '\0');
    appendText(start, encipherment.name);
    appendText(start, encipherment.salt);
    std::string block(checkBlock);
    encipherment.cipher.apply(start.size(), block.data(), block.size());
    return start + block;
}

Encipherment readEncipherment(const FileLink& link, std::string_view password) {
    const uint64_t nameOffset = encipheredMagic.size() + reservedLength;
    const std::string name = readText(link, nameOffset);
    const uint64_t saltOffset = nameOffset + 2 + name.size();
    const std::string salt = readText(link, saltOffset);
    if (password.empty()) throw FileError(VM5_ERROR_INVALID_PARAMETER);
    const FileCipher cipher(password, salt);
    if (!hasCheckBlock(link, saltOffset + 2 + salt.size(), cipher) || !isChecksumRight(link, cipher))
        throw FileError(VM5_ERROR_WRONG_PASSWORD);
    return {name, salt, cipher};
}

const VM5_FileOption* findOption(const VM5_FileOptions* options, VM5_FileOptionKind kind) {
    if (!options) return nullptr;
    const VM5_FileOption* end = options->entries + options->count;
    const VM5_FileOption* found = std::find_if(
        options->entries, end, [&](const VM5_FileOption& option) { return option.kind == kind; });
    return found == end ? nullptr : found;
}

std::string_view optionText(const VM5_FileOptions* options, VM5_FileOptionKind kind) {
    const VM5_FileOption* option = findOption(options, kind);
    if (!option || !option->data) return {};
    return {static_cast<const char*>(option->data), option->length};
}

} // namespace Velmora5
