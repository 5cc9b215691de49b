#include "store/file_type.h"

#include <algorithm>
#include <string>

#include "framework/base/characters.h"
#include "store/file_link.h"

namespace Velmora5 {

namespace {

struct Magic {
    std::string_view start; ///< in capitals; files may have small letters
    uint16_t type;
};

constexpr Magic magics[] = {
    {"VELMORA V1.00 FILE\x1A", VM5_FILE_TYPE_STORE},
    {"VELMORA V1.00 ENCX\x1A", VM5_FILE_TYPE_ENCIPHERED},
    {"XQ97 V1.00 STUP FIL", VM5_FILE_TYPE_LOGGER_SETUP_1},
    {"XQ98 V1.00 STUP FIL", VM5_FILE_TYPE_LOGGER_SETUP_2},
    {"XQ98 V2.00 STUP FIL", VM5_FILE_TYPE_LOGGER_SETUP_2},
    {"XQ97 V1.00 DATA FIL", VM5_FILE_TYPE_LOGGER_DATA_1},
    {"XQ97 V1.01 DATA FIL", VM5_FILE_TYPE_LOGGER_DATA_1},
    {"XQ98 V2.00 DATA FIL", VM5_FILE_TYPE_LOGGER_DATA_1},
    {"XQ98 V1.00 DATA FIL", VM5_FILE_TYPE_LOGGER_DATA_2},
    {"HN36 V1.00 DISPLAY ", VM5_FILE_TYPE_DISPLAY},
    {"HN36 V1.01 DISPLAY ", VM5_FILE_TYPE_DISPLAY},
    {"QUOR INI FILE", VM5_FILE_TYPE_INI},
    {"JW99 V1.00 FILE\x1A", VM5_FILE_TYPE_DEVICE_IMAGE},
};

} // namespace

uint16_t detectFileType(const FileLink& link) {
    std::string start(storeMagic.size(), '\0');
    link.read(0, start.data(), start.size());
    std::transform(start.begin(), start.end(), start.begin(), quor::upperAscii<char>);
    for (const Magic& magic : magics)
        if (start.starts_with(magic.start)) return magic.type;
    return VM5_FILE_TYPE_UNKNOWN;
}

} // namespace Velmora5
