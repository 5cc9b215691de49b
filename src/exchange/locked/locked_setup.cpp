/*
 * Packs a file into an item as compressed, enciphered data and gets it back again. The image for
 * the display and the embedded source setup share this path: `packAndEncipher` writes both, and
 * `extractSourceSetup` reads both, the image with an empty password. Two SHA-1 digests guard the
 * way back: one of the compressed bytes, which shows whether deciphering worked, and one of the
 * plain file. `packAndEncipher` stores just the first, so callers must store the second
 * themselves. Used features and notes are kept as plain items beside this data.
 */
#include "exchange/locked/locked_setup.h"

#include <stdexcept>

#include "framework/base/hex.h"
#include "framework/base/product.h"
#include "framework/base/translate.h"
#include "framework/serial/streams/memory_streams.h"
#include "framework/services/ciphers.h"
#include "framework/services/compression.h"
#include "framework/services/digests.h"
#include "setup/store/ids.h"

using quor::translate;

namespace {

/// The size of a display's memory. Without a limit, a small file could expand to gigabytes.
constexpr size_t largestSetup = 64 << 20;

// The span points into the string, so it must not be used after the string is resized or
// destroyed. Ciphers work through it in place.
std::span<uint8_t> asOctets(std::string& bytes) {
    return {reinterpret_cast<uint8_t*>(bytes.data()), bytes.size()};
}

// The key is the SHA-256 of the identifier's hex text followed by the password, and the identifier
// itself also goes to the cipher. Packing and extracting must both build the cipher here, as any
// difference makes the stored data unreadable. As the identifier is part of the key, even an empty
// password gives different keys for different items.
quor::Aes sourceCipher(const quor::Aes::Block& identifier, const quor::String& password) {
    return {quor::Sha256::of(quor::toHex16(identifier) + password.toUtf8()), identifier};
}

// Ignores case, because `VID_VARSTR` is written in the output of `toHex` and `VID_SHA_DIGEST` in
// that of `toHexUpper`.
bool hasDigest(const ValueInterface& item, uint16_t vid, std::string_view bytes) {
    return item.getString(vid).IsSameAs(quor::String(quor::toHex(quor::Sha1::of(bytes))), false);
}

[[noreturn]] void throwDamagedSource() {
    throw quor::Exception(translate("The embedded source setup is damaged."));
}

/// Compresses and enciphers a file, and stores it in the item. Returns false if the item refuses it.
bool packAndEncipher(ValueInterface& item, std::string_view file, const quor::String& password) {
    // Extraction has the same limit, so a file that passes here isn't refused for its size later.
    if (file.size() > largestSetup)
        throw quor::Exception(translate("The setup is larger than the memory of a display."));
    quor::ConstMemRefStream plain(file.data(), int64_t(file.size()));
    quor::StdStringStream compressed(INT64_MAX);
    quor::lzmaCompress(plain, compressed);
    std::string bytes = compressed.take();
    // This digest is of the compressed bytes before they are padded and enciphered. Extraction
    // must therefore decipher and cut the padding before it compares.
    item.setUtf8(VID_VARSTR, quor::toHex(quor::Sha1::of(bytes)));
    const quor::Uuid identifier = quor::Uuid::create();
    item.setUuid(identifier);
    // The size must be stored before the padding is added, as extraction has no other way to find
    // where the data end.
    item.insertValueT<uint64_t>(VID_SIZE_64, bytes.size());

    constexpr size_t block = quor::Aes::blockSize;
    // Rounds up to whole blocks and fills up with zeros. With blocks of 16 bytes, 100 bytes become
    // (100 + 15) / 16 * 16 = 112, while 96 bytes stay 96.
    bytes.resize((bytes.size() + block - 1) / block * block);
    sourceCipher(identifier.bytes(), password).encryptCbc(asOctets(bytes));
    return item.insertData(bytes);
}

std::optional<std::string> extractImage(const ValueInterface& item) {
    try {
        return extractSourceSetup(item, {});
    } catch (const quor::Exception&) {
        return std::nullopt; // the exception's text is about source setups, not images
    }
}

} // namespace

// The item is created inside `store`, so `store` must stay declared before `item` in the class.
LockedSetup::LockedSetup() : item(Velmora5::appendItem(store.root(), TID_SETUP)) {
    item.setString(VID_EDITOR_VERSION, quor::product::version);
}

LockedSetup::LockedSetup(Velmora5::Session file)
    : store(std::move(file)), item(Velmora5::getItemAt(store.root(), TID_SETUP, 0)) {
    if (!item) throw quor::Exception(translate("The file is no locked setup."));
}

// Extraction compares the image with `VID_SHA_DIGEST`, so that digest must be stored along with
// the data. The MD5 is what `checksum` returns.
void LockedSetup::embedSetupBinary(std::string_view image) {
    item.setUtf8(VID_RAW_MD5, quor::toHexUpper(quor::Md5::of(image)));
    item.setUtf8(VID_SHA_DIGEST, quor::toHexUpper(quor::Sha1::of(image)));
    if (!packAndEncipher(item, image, {})) throw quor::Exception(store.lastErrorString());
}

std::string LockedSetup::setupBinary() const {
    if (std::optional<std::string> image = extractImage(item)) return std::move(*image);
    throw quor::Exception(translate("Failed to read exported setup binary"));
}

quor::String LockedSetup::checksum() const {
    return item.getString(VID_RAW_MD5);
}

// An item without data isn't damaged. It needs its own test, as `extractImage` returns nothing in
// that case too.
bool hasDamagedImage(const ValueInterface& lockedItem) {
    return !lockedItem.getBytes(VID_DATA).empty() && !extractImage(lockedItem);
}

void LockedSetup::storeFeatures(const std::vector<UsedFeature>& used) {
    SetupItemAdaptor holder = sourceItem();
    // Drops the former list, so that a second call replaces the features instead of adding to
    // them.
    holder.setItemCount(TID_FEATURE, 0);
    for (const auto& [name, gate] : used) {
        SetupItemAdaptor feature = holder.appendItem(TID_FEATURE);
        feature.setString(VID_NAME, name);
        feature.insertValueT<bool>(VID_BOOL, gate.isAvailable({}));
        if (gate.requiredVersions().empty()) continue;
        SetupItemAdaptor condition = feature.appendItem(TID_GROUP);
        condition.setUtf8(VID_VERSION_EXPR, gate.requiredVersions());
        condition.insertValueT<bool>(VID_BOOL, true);
    }
}

// Reverses `storeFeatures`: the flag makes the gate, and the child group adds the versions. A
// group whose flag is missing or false is ignored. The source item is looked up without adding it,
// as this method is const.
std::vector<UsedFeature> LockedSetup::features() const {
    std::vector<UsedFeature> used;
    for (const SetupItemAdaptor& feature : item.getItem(TID_EXPORT_TEMPLATE, 0).childRange(TID_FEATURE)) {
        FirmwareGate gate = feature.getBool(VID_BOOL, false);
        for (const SetupItemAdaptor& condition : feature.childRange(TID_GROUP))
            if (condition.getBool(VID_BOOL, false))
                gate.setVersions(condition.getUtf8String(VID_VERSION_EXPR));
        used.push_back({feature.getString(VID_NAME), gate});
    }
    return used;
}

// Reuses an existing notes item, so a second call replaces the text. The item lies directly below
// the root, where `readSetupNotes` looks for it.
void LockedSetup::setNotes(const quor::String& notes) {
    Velmora5::setString(Velmora5::firstOrAppend(store.root(), TID_NOTES), VID_LONG_VARSTR, notes);
}

SetupItemAdaptor LockedSetup::sourceItem() {
    return Velmora5::firstOrAppend(item.storeItem(), TID_EXPORT_TEMPLATE);
}

void LockedSetup::save(const quor::String& path) const {
    if (store.saveFile(path) != 0)
        throw quor::Exception(
            translate("Failed to save locked setup\n\n%0\n\n%1").arg(path).arg(store.lastErrorString()));
}

void storeSourceDigests(ValueInterface& sourceItem, std::string_view file) {
    sourceItem.setUtf8(VID_SHA_DIGEST, quor::toHexUpper(quor::Sha1::of(file)));
    sourceItem.setUtf8(VID_FILE_MD5, quor::toHexUpper(quor::Md5::of(file)));
}

void embedSourceSetup(ValueInterface& sourceItem, std::string_view file, const quor::String& password) {
    storeSourceDigests(sourceItem, file);
    if (!packAndEncipher(sourceItem, file, password))
        throw quor::Exception(translate("The source setup could not be embedded."));
}

std::optional<std::string> extractSourceSetup(const ValueInterface& sourceItem,
                                              const quor::String& password) {
    const Velmora5::StoredBytes stored = sourceItem.getBytes(VID_DATA);
    if (stored.empty()) throw quor::Exception(translate("Source setup not embedded"));
    const auto identifier = quor::fromHex16(sourceItem.getUtf8String(VID_UUID_STR));
    const auto size = sourceItem.getValueOr<uint64_t>(VID_SIZE_64, 0);
    // The stored data may be longer than the size because of the padding, but not shorter. 112
    // stored bytes with a size of 100 pass; a size of 113, or 110 stored bytes, count as damage.
    if (!identifier || size == 0 || size > stored.size() || stored.size() % quor::Aes::blockSize != 0)
        throwDamagedSource();

    // Deciphering works in place, so it needs a copy of the stored bytes.
    std::string bytes(stored.begin(), stored.end());
    sourceCipher(*identifier, password).decryptCbc(asOctets(bytes));
    bytes.resize(size);
    if (!hasDigest(sourceItem, VID_VARSTR, bytes)) {
        // If the data begin with the signature of compressed data, the password is right, and the file is
        // damaged.
        if (bytes.starts_with("\xFD"
                              "7zXZ"))
            throwDamagedSource();
        // Without that signature, the deciphered bytes are taken for the result of a wrong
        // password, which is reported by an empty result and not by an exception.
        return std::nullopt;
    }

    quor::ConstMemRefStream compressed(bytes.data(), int64_t(bytes.size()));
    quor::StdStringStream file{int64_t(largestSetup)};
    try {
        quor::lzmaDecompress(compressed, file);
    } catch (const std::domain_error&) {
        throwDamagedSource(); // the file is larger than `largestSetup`
    }
    if (!hasDigest(sourceItem, VID_SHA_DIGEST, file.data())) throwDamagedSource();
    return file.take();
}
