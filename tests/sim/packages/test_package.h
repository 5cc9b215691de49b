/*
 * Makes a package from a few fields and derives all that must agree between its parts. The DBC
 * texts give the IPC hash, which goes into the image; the image gives the CRC, which goes into the
 * manifest; write() packs them all. The three maps step in at different stages: `words` before the
 * CRC is computed, `fields` after the manifest's values are known, and `files` last, with nothing
 * recomputed for them. A test thus chooses whether its change stays consistent or contradicts the
 * rest.
 */
#pragma once

#include <filesystem>
#include <fstream>
#include <map>

#include "framework/base/hex.h"
#include "framework/serial/parsers/reporter.h"
#include "framework/services/zip_reader.h"
#include "sim/packages/diagnostics.h"
#include "sim/packages/firmware_image.h"
#include "sim/packages/package.h"
#include "support/printed_by.h"
#include "support/temporary_folder.h"

/// Returns all reported messages, each in a line.
inline std::string reportOf(const quor::parsers::ListReporter& reporter) {
    std::string text;
    for (const auto& message : reporter.messages()) text += message.text + "\n";
    return text;
}

/// A valid package, as the tools of model suppliers make it. Tests change it to make it invalid.
struct TestPackage {
    // Slip is big-endian: from bit 31 it fills byte 3 and then byte 4, so it does not overlap Grip
    // in bytes 0 and 1 or Mode in byte 2.
    std::string rx =
        "BO_ 256 Out: 8 Model\n"
        " SG_ Grip : 0|16@1+ (0.5,0) [0|0] \"kPa\" Dash\n"
        " SG_ Mode : 16|8@1+ (1,0) [0|0] \"\" Dash\n"
        " SG_ Slip : 31|16@0- (1,0) [0|0] \"\" Dash\n"
        "VAL_ 256 Mode 0 \"Dry\" 1 \"Wet\" ;\n";
    // When empty, the manifest lists no sent files, the hash leaves them out and the archive has
    // no ipc/tx.dbc.
    std::string tx =
        "BO_ 512 In: 8 Dash\n"
        " SG_ engine_speed : 0|16@1+ (0.25,0) [0|0] \"\" Model\n"
        " SG_ grip : 16|16@1+ (1,0) [0|0] \"\" Model\n";
    std::string epk = "build 1";
    // Even values add the calibration block and raise the manifest version from 2 to 3. Values
    // above 2 add a station name.
    uint32_t descriptor = 1;
    // The size is also declared in the image at 0x410 and in the manifest, so changing it alone
    // keeps them in agreement.
    size_t size = 0x600;
    /// Words that are written into the image before its checksum is computed, by their offsets.
    std::map<uint32_t, uint32_t> words{};
    /// Fields that replace those of the manifest. An empty one removes the field.
    std::map<std::string, std::string> fields{};
    /// Entries that replace those of the package. An empty one removes the entry.
    std::map<std::string, std::string> files{};

    bool isCalibrated() const { return descriptor % 2 == 0; }

    // Gives what a check of the image needs without packing and loading an archive.
    JwModelPackageLocal::Package inMemory() const {
        JwModelPackageLocal::Package package = withoutFirmware();
        package.firmware = image();
        return package;
    }

    std::string image() const {
        // The spare 0x600 bytes let the fixed offsets be written even when `size` is smaller than
        // they are, as with 1281. The surplus is cut off at the end.
        std::string bytes(size + 0x600, '\0');
        const auto put = [&](uint32_t offset, uint32_t word) {
            // Writes the lowest byte first: 0x494C444D becomes 4D 44 4C 49, the text "MDLI".
            for (uint32_t byte = 0; byte < 4; ++byte) bytes[offset + byte] = char(word >> 8 * byte);
        };
        // The calibrated entry is at 0x540 rather than 0x500, because the calibration block starts
        // at 0x500.
        put(0, 0x20020000), put(4, isCalibrated() ? 0x1FFE0541 : 0x1FFE0501), put(0x400, 0x494C444D);
        put(0x404, descriptor), put(0x408, 0x100), put(0x40C, 1), put(0x410, uint32_t(size));
        // Copies no terminating zero; the zeroed buffer supplies it. A text of 64 characters fills
        // the field up to the hash at 0x458 and leaves no room for one.
        epk.copy(&bytes[0x418], 64);
        // Turns the 40 hex digits into 20 bytes in reading order.
        const std::string hash = withoutFirmware().ipcHash->toUtf8();
        for (size_t byte = 0; byte < 20; ++byte)
            bytes[0x458 + byte] = char(*quor::hexPairToByte(hash[2 * byte], hash[2 * byte + 1]));
        if (descriptor > 2) bytes[0x478] = 'S';
        if (isCalibrated()) {
            // These values must match the calibration object in manifest(): version 1, size 4,
            // layout version 7 and a layout ID that starts with ab.
            put(0x500, 0x4C41434D), put(0x504, 1), put(0x508, 4), put(0x50C, 7), put(0x510, 0xAB);
            // The defaults are the four bytes at 0x544, which is 1348 in the manifest. They stay
            // zero unless `words` changes them, and then this checksum no longer fits.
            put(0x530, 0x544), put(0x534, 0x2144DF1C); // the checksum of four zeros
        }
        // Comes after the regular values so that it overrides them, and before the CRC so that the
        // CRC covers it.
        for (const auto& [offset, word] : words) put(offset, word);
        // The field at 0x414 is still zero here, as the rule for the sum demands. Only the bytes
        // that remain after the cut are counted.
        put(0x414, quor::zipCrc(bytes.substr(0, size)));
        return bytes.substr(0, size);
    }

    std::string manifest() const {
        const auto quoted = [](const std::string& text) { return '"' + text + '"'; };
        // The finished image already contains its CRC, so the field is zeroed again to get the
        // same sum.
        const uint32_t crc = quor::zipCrc(image().replace(0x414, 4, 4, '\0'));
        std::map<std::string, std::string> all = fields;
        // insert() keeps the keys that are already there, so the entries of `fields` win. They are
        // raw JSON, and a string must bring its own quotes.
        all.insert({{"version", isCalibrated() ? "3" : "2"},
                    {"target", quoted("JW6")},
                    {"runtime", quoted(isCalibrated() ? "JWX_CM4_CAL_V1" : "JWX_CM4_V1")},
                    {"name", quoted("Traction")},
                    {"epk", quoted(epk)},
                    {"ipc_abi", "1"},
                    {"ipc_hash", quoted(withoutFirmware().ipcHash->toUtf8())},
                    {"firmware", quoted("model.bin")},
                    {"firmware_size", std::to_string(size)},
                    {"firmware_crc32", quoted(JwModelPackageLocal::eightDigits(crc).lower().toUtf8())},
                    {"rx", R"(["ipc/rx.dbc"])"},
                    {"tx", tx.empty() ? "[]" : R"(["ipc/tx.dbc"])"}});
        if (isCalibrated())
            all.emplace("calibration", R"({"version":1,"layout_version":7,"size":4,"address":"20282040",)"
                                       R"("xcp_address":"0000f000","defaults_offset":1348,)"
                                       R"("defaults_crc32":"2144df1c","layout_id":"ab)" +
                                           std::string(62, '0') + "\"}");
        std::string text;
        for (const auto& [name, value] : all)
            if (!value.empty()) text += (text.empty() ? "{" : ",") + quoted(name) + ":" + value;
        return text + "}";
    }

    /// Packs the package with `zip`, and replaces the file.
    quor::String write(const std::filesystem::path& path, const std::string& zipOptions = "-D") const {
        const TemporaryFolder folder;
        std::map<std::string, std::string> all = files;
        // Again the texts in `files` win over the regular ones, and an empty one is skipped below.
        all.insert(
            {{"manifest.json", manifest()}, {"model.bin", image()}, {"ipc/rx.dbc", rx}, {"ipc/tx.dbc", tx}});
        for (const auto& [name, bytes] : all) {
            if (bytes.empty()) continue;
            std::filesystem::create_directories((folder.path / name).parent_path());
            std::ofstream(folder.path / name, std::ios::binary) << bytes;
        }
        // Packs under another name, since zip would add to an existing archive and keep its old
        // entries. The rename then replaces the file at `path`. The path must be absolute, because
        // the command changes the folder first.
        const std::string packed = path.string() + ".zip";
        printedBy("cd " + folder.path.string() + " && zip -qrX " + zipOptions + " " + packed + " .");
        std::filesystem::rename(packed, path);
        return path.string();
    }

  private:
    // image() needs the hash before there is any firmware. It must call this and not inMemory(),
    // which calls image() itself and would recurse without end.
    JwModelPackageLocal::Package withoutFirmware() const {
        JwModelPackageLocal::Package package;
        package.name = "Traction";
        package.epk = epk;
        package.receive = {{"ipc/rx.dbc", rx}};
        // The hash is taken from the lists, so both must be filled before it is computed.
        if (!tx.empty()) package.transmit = {{"ipc/tx.dbc", tx}};
        package.ipcHash = JwModelPackageLocal::ipcHashFromDbcs(package);
        return package;
    }
};
