/*
 * Checks a model's firmware image against its own descriptor, the package's manifest and its DBC
 * files. `checkFirmware` runs a temporary FirmwareChecker, whose `check` calls the single checks
 * in a fixed order: the size comes first, because the others read at fixed offsets, then the
 * manifest version, which several of them need. Problems collect in the shared Diagnostics while
 * the checks go on; a failed `require` ends the run, or just the calibration part. The functions
 * at the end relate descriptor versions to manifest versions and compute the hash of the DBC
 * files.
 */
#include "sim/packages/firmware_image.h"

#include <algorithm>
#include <set>

#include "framework/base/hex.h"
#include "framework/services/digests.h"
#include "framework/services/zip_reader.h"
#include "sim/packages/package.h"
#include "sim/packages/package_manifest.h"

namespace JwModelPackageLocal {
namespace {

/// The offsets of the fields in an image. Words are little-endian.
enum ImageOffset : uint32_t {
    // The image begins with the vector table, from which a Cortex-M processor loads its stack
    // pointer and its entry address.
    StackPointer = 0x000,
    ResetVector = 0x004,

    // A field reaches up to the next name in this list, so a new entry in the wrong place would
    // change the length of its neighbour. The EPK, for example, has 0x458 - 0x418 = 64 bytes.
    DescriptorMagic = 0x400,
    DescriptorVersion = 0x404,
    DescriptorLength = 0x408,
    IpcVersion = 0x40C,
    ImageSize = 0x410,
    ImageCrc = 0x414,
    Epk = 0x418,
    // Holds the 20 raw bytes of a SHA-1 digest; the 12 bytes after it are padding.
    IpcHash = 0x458,
    HashPadding = 0x46C,
    StationName = 0x478,
    ReservedTail = 0x4B8,
    DescriptorEnd = 0x500,

    // This block follows the descriptor directly and is read only for calibrated images. In a
    // plain image the code may already start here, so these offsets mean nothing there.
    CalibrationMagic = 0x500,
    CalibrationVersion = 0x504,
    CalibrationSize = 0x508,
    LayoutVersion = 0x50C,
    LayoutId = 0x510,
    DefaultsOffset = 0x530,
    DefaultsCrc = 0x534,
    FirstReservedWord = 0x538,
    SecondReservedWord = 0x53C,
    CalibrationEnd = 0x540
};

// The address of the image's first byte in the processor's memory. Subtracting it from an address
// gives the offset in the image.
constexpr uint32_t imageAddress = 0x1FFE0000;
// The shortest Thumb instruction; at least this much must lie at the entry address.
constexpr uint32_t instructionBytes = 2;
// Bit 0 of a code address in a vector selects the Thumb state and isn't a part of the address.
constexpr uint32_t thumbBit = 1;

// Keeps a reference to the package and a view of its firmware, so the package must outlive the
// checker.
class FirmwareChecker {
  public:
    FirmwareChecker(const Package& package, const ManifestFields& manifest)
        : package(package), image(package.firmware), manifest(manifest), diagnostics(manifest.diagnostics) {}

    void check() {
        // The lower limit is 0x500 + 2 = 1282 bytes, the descriptor's end and one instruction.
        // Without this stop, the reads of descriptor fields below could go past the end of the
        // image.
        diagnostics.require(image.size() >= DescriptorEnd + instructionBytes && image.size() <= 128 << 10,
                            "Firmware contains %0 bytes; supported images contain 1282 to 131072 bytes. Ask "
                            "the model supplier for a complete, compatible firmware binary.",
                            image.size());
        manifestVersion = manifest.requireInteger("version");
        checkDescriptor();
        checkVectors();
        checkIdentity();
        checkReservedBytes();
        // Calibration runs as its own part: if the block is too short or the manifest has no
        // object for it, only the rest of that part is skipped, and the hash and the CRC are still
        // checked.
        if (manifestVersion == calibratedManifestVersion) diagnostics.runPart([this] { checkCalibration(); });
        checkIpcHash();
        checkCrc();
    }

  private:
    // The caller must make sure that the four bytes at the offset are within the image.
    uint32_t word(ImageOffset offset) const {
        uint32_t value = 0;
        // The cast to `uint8_t` keeps a negative `char` from filling the upper bits with ones. The
        // bytes 4D 44 4C 49 give 0x494C444D.
        for (uint32_t byte = 0; byte < 4; ++byte)
            value |= uint32_t(uint8_t(image[offset + byte])) << 8 * byte;
        return value;
    }
    std::string_view field(ImageOffset begin, ImageOffset end) const {
        return image.substr(begin, end - begin);
    }
    std::string fieldDigits(ImageOffset begin, ImageOffset end) const {
        return quor::toHex({reinterpret_cast<const uint8_t*>(image.data()) + begin, size_t(end - begin)});
    }
    // `eightDigits` returns upper-case digits, but the manifest's values are compared in lower
    // case.
    std::string wordDigits(ImageOffset offset) const { return eightDigits(word(offset)).lower().toUtf8(); }
    uint32_t entryAddress() const { return word(ResetVector) & ~thumbBit; }
    bool hasStationName() const { return word(DescriptorVersion) == 3 || word(DescriptorVersion) == 4; }

    // Accepts text, one zero at least, and then nothing but zeros. "A1" with two zeros passes; a
    // field that starts with a zero, has no zero, or has text again after the first zero fails. A
    // 64-byte field thus holds at most 63 characters.
    static bool isPaddedText(std::string_view bytes) {
        const size_t length = bytes.find('\0');
        return length != 0 && length != bytes.npos && bytes.find_first_not_of('\0', length) == bytes.npos &&
               std::ranges::all_of(bytes.substr(0, length),
                                   [](char each) { return each >= ' ' && each <= '~'; });
    }

    void checkFirmwareWord(ImageOffset offset, uint32_t expected) const {
        diagnostics.check(word(offset) == expected,
                          "Firmware word at offset 0x%0 is 0x%1; expected 0x%2 for manifest version %3. Ask "
                          "the model supplier to rebuild the firmware for this package format.",
                          eightDigits(offset), eightDigits(word(offset)), eightDigits(expected),
                          manifestVersion);
    }

    void checkDescriptor() const {
        checkFirmwareWord(DescriptorMagic, 0x494C444D); // "MDLI"
        // An unknown descriptor version is mapped to 0, which equals neither of the two supported
        // manifest versions.
        diagnostics.check(
            manifestVersionForDescriptor(word(DescriptorVersion)) == manifestVersion,
            "Firmware descriptor version at offset 0x404 is %0, incompatible with manifest version %1. "
            "Manifest version 2 requires descriptor 1 or 3 (uncalibrated); version 3 requires descriptor 2 "
            "or 4 (calibrated). Ask the model supplier to rebuild the manifest and firmware together.",
            word(DescriptorVersion), manifestVersion);
        // The length counts from the magic word, not from the start of the image: 0x500 - 0x400 =
        // 256 bytes.
        checkFirmwareWord(DescriptorLength, DescriptorEnd - DescriptorMagic);
        checkFirmwareWord(IpcVersion, 1);
        manifest.expect("ipc_abi", word(IpcVersion));
        diagnostics.check(word(ImageSize) == image.size(),
                          "Firmware declares %0 bytes at offset 0x410, but contains %1 bytes. The binary may "
                          "be truncated or from another build; obtain a matching package.",
                          word(ImageSize), image.size());
        manifest.expect("firmware_size", uint32_t(image.size()));
    }

    void checkVectors() const {
        const uint32_t stack = word(StackPointer);
        // The stack grows downwards from this address, so the upper limit itself is allowed, while
        // the lower one would leave no room.
        const bool isStackValid = stack % 8 == 0 && stack > 0x20000000 && stack <= 0x20020000;
        // The order matters: the entry is known to be above `imageAddress` before the subtraction,
        // which would otherwise wrap around. In an image of 1282 bytes, the only valid vector is
        // 0x1FFE0501, whose entry has the offset 1280.
        const bool isResetValid = (word(ResetVector) & thumbBit) &&
                                  entryAddress() >= imageAddress + DescriptorEnd &&
                                  entryAddress() - imageAddress <= image.size() - instructionBytes;
        diagnostics.check(
            isStackValid && isResetValid,
            "Firmware CM4 vectors are invalid: stack=0x%0, reset=0x%1, image size=%2. The stack must be "
            "8-byte aligned in (0x20000000, 0x20020000]; reset must be a Thumb address within this image at "
            "or above 0x1FFE0500. Obtain firmware built for the JWX Model processor.",
            eightDigits(stack), eightDigits(word(ResetVector)), image.size());
    }

    void checkIdentity() const {
        std::string epk(field(Epk, IpcHash));
        diagnostics.check(
            isPaddedText(epk),
            "Firmware EPK at offsets 0x418 to 0x457 is not a nonempty, null-terminated printable ASCII "
            "string with zero padding. Ask the model supplier to correct the firmware identity descriptor.");
        // Takes off the padding, which would make the field differ from the manifest's shorter
        // text. The comparison also runs if the field was malformed.
        std::erase(epk, '\0');
        diagnostics.check(package.epk.toUtf8() == epk,
                          "Manifest EPK '%0' does not match firmware EPK '%1'. Obtain a package whose "
                          "manifest and firmware come from the same build.",
                          package.epk, epk);
        diagnostics.check(!hasStationName() || isPaddedText(field(StationName, ReservedTail)),
                          "Firmware station name at offsets 0x478 to 0x4B7 is not a nonempty, "
                          "null-terminated printable ASCII string with zero padding. Ask the model supplier "
                          "to correct the named firmware descriptor.");
    }

    void checkReservedBytes() const {
        for (uint32_t offset = HashPadding; offset < DescriptorEnd; ++offset) {
            // With a station name, the loop jumps from 0x478 to 0x4B8 and tests that byte in the
            // same pass. Without one, the name region counts as reserved and is tested too.
            if (offset == StationName && hasStationName()) offset = ReservedTail;
            // Stops at the first byte that isn't zero, so that a filled region gives one message
            // rather than one for each byte.
            if (!diagnostics.check(
                    image[offset] == 0,
                    "Firmware reserved byte at offset 0x%0 is %1 instead of zero. Ask the model supplier to "
                    "zero the hash padding (0x46C to 0x477), reserved tail (0x4B8 to 0x4FF), and, for legacy "
                    "descriptors 1 and 2, the unused name region (0x478 to 0x4B7).",
                    eightDigits(offset), int(uint8_t(image[offset]))))
                return;
        }
    }

    void checkCalibration() const {
        // The general size check ended at 0x500, but this block reaches to 0x540. One instruction
        // more makes 1346 bytes.
        diagnostics.require(image.size() >= CalibrationEnd + instructionBytes,
                            "Version-3 firmware contains %0 bytes; at least 1346 are required to read its "
                            "calibration descriptor. Obtain a complete calibrated firmware image.",
                            image.size());
        // `checkVectors` allows an entry from 0x500 on, which in a calibrated image would lie in
        // the calibration block.
        diagnostics.check(entryAddress() >= imageAddress + CalibrationEnd,
                          "Calibrated firmware reset entry 0x%0 precedes 0x1FFE0540 and overlaps calibration "
                          "metadata. Ask the model supplier to correct the linker layout.",
                          eightDigits(entryAddress()));
        checkFirmwareWord(CalibrationMagic, 0x4C41434D); // "MCAL"
        checkFirmwareWord(CalibrationVersion, 1);
        checkFirmwareWord(FirstReservedWord, 0);
        checkFirmwareWord(SecondReservedWord, 0);
        const uint32_t size = word(CalibrationSize);
        diagnostics.check(
            size >= 1 && size <= 4096 && word(LayoutVersion) != 0,
            "Calibration size=%0 and layout version=%1 are invalid. Size must be 1 to 4096 bytes and layout "
            "version must be nonzero. Ask the model supplier to correct the descriptor.",
            size, word(LayoutVersion));
        // The ID consists of raw bytes, not text, so a single byte other than zero is enough.
        diagnostics.check(field(LayoutId, DefaultsOffset).find_first_not_of('\0') != image.npos,
                          "Calibration layout ID at offsets 0x510 to 0x52F is all zero. Ask the model "
                          "supplier to supply the generated layout identity.");
        checkCalibrationDefaults();
        compareCalibration();
    }

    void checkCalibrationDefaults() const {
        // With 64 bits the sum can't wrap around. In 32 bits, offset 0xFFFFFFFF and size 4096
        // would add up to 4095 and seem to fit.
        const uint64_t offset = word(DefaultsOffset), size = word(CalibrationSize);
        // Without the return, `substr` would throw for an offset behind the image's end, or
        // shorten the range without notice.
        if (!diagnostics.check(
                offset >= CalibrationEnd && offset + size <= image.size(),
                "Calibration defaults at offset %0 with size %1 do not fit the %2-byte firmware image, or "
                "precede offset 1344. Ask the model supplier to correct the defaults location and size.",
                offset, size, image.size()))
            return;
        const uint32_t crc = quor::zipCrc(image.substr(offset, size));
        diagnostics.check(crc == word(DefaultsCrc),
                          "Calibration defaults CRC is 0x%0; descriptor CRC is 0x%1. The defaults are "
                          "damaged or from another build; obtain a matching package.",
                          eightDigits(crc), eightDigits(word(DefaultsCrc)));
    }

    // Compares the descriptor's values with the manifest's copy of them. Each value comes from the
    // image, except for the version and the two addresses, which are fixed.
    void compareCalibration() const {
        const quor::JsonValue* const value = manifest.object.find("calibration");
        // Must stop here, because the next statement dereferences the object.
        diagnostics.require(
            value && value->object(),
            "Manifest version 3 requires a 'calibration' object, but it is missing or has the wrong type. "
            "Ask the model supplier to include the generated calibration metadata.");
        // Shares the Diagnostics, so errors in the nested object count for the same step.
        const ManifestFields calibration{*value->object(), diagnostics, "calibration."};
        calibration.allowOnly({"version", "layout_version", "layout_id", "size", "address", "xcp_address",
                               "defaults_offset", "defaults_crc32"},
                              "Calibration manifest field '%0' is unknown or duplicated. Ask the model "
                              "supplier to use the calibration schema and include each field only once.");
        calibration.expect("version", 1);
        calibration.expect("layout_version", word(LayoutVersion));
        calibration.expect("layout_id", fieldDigits(LayoutId, DefaultsOffset));
        calibration.expect("size", word(CalibrationSize));
        calibration.expect("address", "20282040");
        calibration.expect("xcp_address", "0000f000");
        calibration.expect("defaults_offset", word(DefaultsOffset));
        calibration.expect("defaults_crc32", wordDigits(DefaultsCrc));
    }

    void checkIpcHash() const {
        const std::string computed = ipcHashFromDbcs(package);
        // A manifest without a hash gives an empty text, which can't equal the 40 computed digits
        // and is reported as a mismatch.
        const std::string ofManifest = package.ipcHash.value_or("").toUtf8();
        const std::string ofFirmware = fieldDigits(IpcHash, HashPadding);
        diagnostics.check(ofManifest == computed && ofFirmware == computed,
                          "IPC DBC hash mismatch: manifest='%0', firmware='%1', calculated from RX/TX DBC "
                          "files='%2'. Obtain firmware and DBC definitions generated together; do not mix "
                          "files from different model builds.",
                          ofManifest, ofFirmware, computed);
    }

    void checkCrc() const {
        // The CRC can't cover its own value, so it is computed over a copy in which its four bytes
        // are zero. The length stays the same.
        const uint32_t crc = quor::zipCrc(std::string(image).replace(ImageCrc, 4, 4, '\0'));
        diagnostics.check(crc == word(ImageCrc),
                          "Firmware CRC is 0x%0; descriptor CRC at offset 0x414 is 0x%1. The binary is "
                          "damaged or was changed after packaging; obtain a new package.",
                          eightDigits(crc), eightDigits(word(ImageCrc)));
        manifest.expect("firmware_crc32", wordDigits(ImageCrc));
    }

    const Package& package;
    const std::string_view image;
    const ManifestFields manifest;
    Diagnostics& diagnostics;
    // Set by `check` before the checks that compare with it or print it.
    uint32_t manifestVersion = 0;
};

} // namespace

// Odd descriptor versions are plain and even ones calibrated; 3 and 4 are the variants with a
// station name. Returns 0 for any other version, which `isSupportedDescriptorVersion` relies on.
uint32_t manifestVersionForDescriptor(uint32_t descriptorVersion) {
    if (descriptorVersion == 1 || descriptorVersion == 3) return plainManifestVersion;
    if (descriptorVersion == 2 || descriptorVersion == 4) return calibratedManifestVersion;
    return 0;
}

bool isSupportedDescriptorVersion(uint32_t descriptorVersion) {
    return manifestVersionForDescriptor(descriptorVersion) != 0;
}

// The result depends neither on the order of the files nor on their direction, since the set sorts
// the digests of both lists together. Files with the same bytes count once.
std::string ipcHashFromDbcs(const Package& package) {
    std::set<std::string> digests;
    for (const auto* const list : {&package.receive, &package.transmit})
        for (const DbcReference& file : *list) digests.insert(quor::toHex(quor::Sha1::of(file.bytes)));
    quor::Sha1 whole;
    // The digests go in as hexadecimal text, not as raw bytes; a change of their notation would
    // change the hash.
    for (const std::string& digest : digests) whole.update(digest);
    return quor::toHex(whole.finish());
}

void checkFirmware(const Package& package, const quor::JsonObject& manifest, Diagnostics& diagnostics) {
    FirmwareChecker(package, {manifest, diagnostics}).check();
}

} // namespace JwModelPackageLocal
