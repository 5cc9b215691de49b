/*
 * Packs an exported store into an image for the display and unpacks it again. writeDeviceImage
 * fills in all but the length, which patchImageLength adds later; the CRC stays valid then, as it
 * covers only the bytes after the header. openDeviceImage relies on deviceImageType to recognize
 * an image.
 */
#include "exchange/export/device_image.h"

#include <zlib.h>
#include <boost/endian/conversion.hpp>

#include "framework/base/narrow_cast.h"
#include "framework/base/translate.h"
#include "framework/services/compression.h"
#include "setup/store/session.h"

namespace {

constexpr std::string_view imageTag = "QVNIMAGE";
constexpr size_t imageTypeOffset = 8, imageLengthOffset = 10, imageCrcOffset = 14, imageTreeOffset = 18;

unsigned char* imageField(std::string& image, size_t offset) {
    return reinterpret_cast<unsigned char*>(image.data()) + offset;
}

} // namespace

std::string writeDeviceImage(uint16_t displayType, const Velmora5::Session& store) {
    const std::vector<char> tree = store.toBytes();
    std::string image(imageTag);
    // Adds the ten bytes of the other header fields as zeros, so the stream starts at offset 18.
    image.resize(imageTreeOffset);
    image += quor::deflateToBuffer({tree.data(), tree.size()});
    const uLong crc = crc32_z(0, imageField(image, imageTreeOffset), image.size() - imageTreeOffset);
    boost::endian::store_little_u16(imageField(image, imageTypeOffset), displayType);
    boost::endian::store_little_u32(imageField(image, imageCrcOffset), uint32_t(crc));
    return image;
}

void patchImageLength(std::string& image) {
    const auto length = quor::narrow_cast<uint32_t>(image.size());
    // The field takes the bytes 10 to 13, so a shorter string is left as it is.
    if (length > imageCrcOffset)
        boost::endian::store_little_u32(imageField(image, imageLengthOffset), length);
}

std::optional<uint16_t> deviceImageType(std::string_view bytes) {
    // The size check also keeps the read of the type within the bytes.
    if (bytes.size() < imageTreeOffset || !bytes.starts_with(imageTag)) return std::nullopt;
    return boost::endian::load_little_u16(reinterpret_cast<const unsigned char*>(&bytes[imageTypeOffset]));
}

Velmora5::Session openDeviceImage(std::string_view image) {
    if (!deviceImageType(image)) throw quor::Exception(quor::translate("The file holds no exported setup."));
    // 256 MiB, the limit for the unpacked store.
    constexpr size_t largestTree = 256 << 20;
    Velmora5::Session store;
    if (store.openBytes(quor::inflateToBuffer(image.substr(imageTreeOffset), largestTree)) != VM5_ERROR_NONE)
        throw quor::Exception(store.lastErrorString());
    return store;
}
