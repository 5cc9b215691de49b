#include "exchange/locked/locked_setup.h"

#include "framework/base/hex.h"
#include "framework/base/translate.h"
#include "framework/serial/streams/memory_streams.h"
#include "framework/services/ciphers.h"
#include "framework/services/compression.h"
#include "framework/services/digests.h"
#include "setup/store/ids.h"
#include "setup/store/value_interface.h"

namespace {

constexpr int64_t largestSourceSetup = int64_t(1) << 30;

std::span<uint8_t> asOctets(std::string& bytes) {
    return {reinterpret_cast<uint8_t*>(bytes.data()), bytes.size()};
}

/// The identifier is both the salt of the key and the first block of the chain.
quor::Aes sourceCipher(const quor::Aes::Block& identifier, const quor::String& password) {
    return {quor::Sha256::of(quor::toHex16(identifier) + password.toUtf8()), identifier};
}

bool hasDigest(const ValueInterface& item, uint16_t vid, std::string_view bytes) {
    return item.getString(vid).IsSameAs(quor::String(quor::toHex(quor::Sha1::of(bytes))), false);
}

[[noreturn]] void throwDamagedSource() {
    throw quor::Exception(quor::translate("The embedded source setup is damaged."));
}

} // namespace

void embedSourceSetup(ValueInterface& sourceItem, std::string_view file, const quor::String& password) {
    sourceItem.setUtf8(VID_SHA_DIGEST, quor::toHexUpper(quor::Sha1::of(file)));
    sourceItem.setUtf8(VID_FILE_MD5, quor::toHexUpper(quor::Md5::of(file)));

    quor::ConstMemRefStream plain(file.data(), int64_t(file.size()));
    quor::StdStringStream compressed(largestSourceSetup);
    quor::lzmaCompress(plain, compressed);
    std::string bytes = compressed.take();
    sourceItem.setUtf8(VID_VARSTR, quor::toHex(quor::Sha1::of(bytes)));
    const quor::Uuid identifier = quor::Uuid::create();
    sourceItem.setUuid(identifier);
    sourceItem.insertValueT<uint64_t>(VID_SIZE_64, bytes.size());

    constexpr size_t block = quor::Aes::blockSize;
    bytes.resize((bytes.size() + block - 1) / block * block);
    sourceCipher(identifier.bytes(), password).encryptCbc(asOctets(bytes));
    if (!sourceItem.insertData(bytes))
        throw quor::Exception(quor::translate("The source setup could not be embedded."));
}

std::optional<std::string> extractSourceSetup(const ValueInterface& sourceItem,
                                              const quor::String& password) {
    const Velmora5::StoredBytes stored = sourceItem.getBytes(VID_DATA);
    if (stored.empty()) throw quor::Exception(quor::translate("Source setup not embedded"));
    const auto identifier = quor::fromHex16(sourceItem.getUtf8String(VID_UUID_STR));
    const auto size = sourceItem.getValueOr<uint64_t>(VID_SIZE_64, 0);
    if (!identifier || size == 0 || size > stored.size() || stored.size() % quor::Aes::blockSize != 0)
        throwDamagedSource();

    std::string bytes(stored.begin(), stored.end());
    sourceCipher(*identifier, password).decryptCbc(asOctets(bytes));
    bytes.resize(size);
    if (!hasDigest(sourceItem, VID_VARSTR, bytes)) {
        // Only the right password brings out the signature that compressed data begin with.
        if (bytes.starts_with("\xFD"
                              "7zXZ"))
            throwDamagedSource();
        return std::nullopt;
    }

    quor::ConstMemRefStream compressed(bytes.data(), int64_t(bytes.size()));
    quor::StdStringStream file(largestSourceSetup);
    quor::lzmaDecompress(compressed, file);
    if (!hasDigest(sourceItem, VID_SHA_DIGEST, file.data())) throwDamagedSource();
    return file.take();
}
