/*
 * Reads the control units and their supported parameters from the last scan in a binary log. The
 * reader searches the blocks backwards for a header and then reads the data behind it strictly in
 * sequence, so the order of the reads is the file format. Missing headers and truncated data end
 * in an exception.
 */
#include "can/database/obdii_scan_log.h"

#include <algorithm>
#include <fstream>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"

using quor::CanId;
using quor::translate;

namespace {

[[noreturn]] void throwInvalidScanLog() {
    throw quor::Exception(translate("OBDII log file is not valid."));
}

/// Reads the last scan of a log. A log consists of blocks, and each scan begins at the start of a block.
class ScanLogReader {
  public:
    explicit ScanLogReader(const quor::String& path)
        : blockCount(quor::isRegularFile(path) ? quor::getFileSize(path) / blockSize : 0) {
        // A file shorter than one block stays closed; findLastHeader then has no block to search
        // and throws.
        if (blockCount > 0) file.open(quor::toSystemPath(path), std::ios::binary);
    }

    std::vector<ObdiiPort> read() {
        // Leaves the file position directly behind the header, where the number of ports follows.
        const std::string version = findLastHeader().substr(35, 5);
        if (version != "01v01" && version != "01v02")
            throw quor::Exception(translate("Unknown OBDII log version."));
        std::vector<ObdiiPort> ports(readNumber(1));
        for (ObdiiPort& port : ports) {
            port.speedKhz = uint16_t(readNumber(2));
            port.ecus.resize(readNumber(1));
            for (ObdiiEcu& ecu : port.ecus) {
                const uint32_t id = readNumber(version == "01v01" ? 2 : 4);
                // The identifier is stored shifted to the left: 0xFD00 >> 5 gives the standard
                // identifier 0x7E8, and 0xC6D78880 >> 3 gives the extended one 0x18DAF110.
                ecu.canId = id <= 0xFFFF ? CanId::standard(id >> 5) : CanId::extended(id >> 3);
                std::ranges::copy(readBytes(ecu.pidMask.size()), ecu.pidMask.begin());
            }
        }
        return ports;
    }

  private:
    static constexpr uint64_t blockSize = 2048;
    static constexpr size_t headerSize = 44;

    std::string findLastHeader() {
        // The length is given because the mark contains zero bytes, at the first of which the view
        // would otherwise end.
        constexpr std::string_view mark("$APPLET_LOGGING$\1\0\0\0", 20);
        // The test comes before the decrement, so the unsigned counter visits block 0 and stops
        // without wrapping round.
        for (uint64_t block = blockCount; block-- > 0;) {
            file.seekg(std::streamoff(block * blockSize));
            std::string header = readBytes(headerSize);
            if (header.starts_with(mark)) return header;
        }
        throwInvalidScanLog();
    }

    std::string readBytes(size_t count) {
        std::string bytes(count, '\0');
        if (!file.read(bytes.data(), std::streamsize(count))) throwInvalidScanLog();
        return bytes;
    }

    uint32_t readNumber(size_t size) {
        const std::string bytes = readBytes(size);
        uint32_t number = 0;
        // The lowest byte comes first: 0xF4, 0x01 gives 0x01F4, which is 500. The result holds at
        // most 4 bytes.
        for (size_t place = 0; place < size; ++place) number |= uint32_t(uint8_t(bytes[place])) << 8 * place;
        return number;
    }

    const uint64_t blockCount;
    std::ifstream file;
};

} // namespace

std::vector<uint32_t> ObdiiEcu::supportedPids() const {
    std::vector<uint32_t> pids;
    // The highest bit of the first byte stands for parameter 1, so 0x10 in the second byte is bit
    // 11 and parameter 0x0C. Multiples of 32 are left out: in OBD-II they only tell which further
    // parameters are supported.
    for (uint32_t bit = 0; bit < 8 * pidMask.size(); ++bit)
        if (pidMask[bit / 8] & 0x80 >> bit % 8 && (bit + 1) % 32 != 0) pids.push_back(bit + 1);
    return pids;
}

std::vector<ObdiiPort> readObdiiScanLog(const quor::String& path) {
    std::vector<ObdiiPort> ports = ScanLogReader(path).read();
    // Also true for a log without any port, so the result has at least one control unit.
    if (std::ranges::all_of(ports, [](const ObdiiPort& port) { return port.ecus.empty(); }))
        throw quor::Exception(translate("No ECUs with PIDs found in log."));
    return ports;
}
