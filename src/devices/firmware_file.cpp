#include "devices/firmware_file.h"

#include <algorithm>
#include <locale>
#include <tuple>

#include "devices/display_commands.h"
#include "devices/display_error.h"
#include "devices/driver_info.h"
#include "exchange/export/device_image.h"
#include "framework/base/paths.h"
#include "framework/base/text_encoding.h"
#include "framework/base/translate.h"
#include "framework/serial/streams/file_stream.h"
#include "framework/services/files.h"
#include "framework/services/folder_scan.h"
#include "framework/services/known_folders.h"
#include "store/file_type.h"

namespace Display {

FirmwareFileInfo::FirmwareFileInfo(const quor::String& path) : path(path) {
    constexpr std::string_view ending = ".bin";
    constexpr size_t tailLength = versionLength + ending.size();
    if (path.length() < tailLength || quor::fileExtension(path) != quor::String(ending)) return;
    name = quor::toAnsi(quor::fileName(path).view());
    if (name.size() > tailLength) {
        version =
            FirmwareVersion::parse(std::string_view(name).substr(name.size() - tailLength, versionLength));
        name.resize(name.size() - tailLength);
    }
    while (!name.empty() && !std::isalnum(name.back(), std::locale::classic())) name.pop_back();
}

bool FirmwareFileInfo::isNewerThan(const FirmwareFileInfo& other) const {
    const auto rank = [](const FirmwareVersion& of) {
        return std::tuple(of.major, of.minor, of.separator == 'X' || of.separator == 'x');
    };
    return version && (!other.version || rank(*version) > rank(*other.version));
}

quor::String firmwareFolder() {
    return quor::getDocumentsPath("Firmware");
}

std::vector<FirmwareFileInfo> listFirmwareFiles(const DriverInfo& model) {
    if (model.firmwarePrefixes().empty()) return {};
    std::vector<FirmwareFileInfo> files;
    for (const quor::String& path :
         quor::findFiles(firmwareFolder(), {"*.bin"}).value_or(quor::StringList())) {
        const std::string name = quor::fileName(path).toUtf8();
        const auto begins = [&name](std::string_view prefix) { return name.starts_with(prefix); };
        // Excludes applets: their names begin like those of the firmware.
        if (std::ranges::any_of(model.firmwarePrefixes(), begins) &&
            std::ranges::none_of(model.obdAppletPrefixes(), begins))
            files.emplace_back(path);
    }
    std::ranges::stable_sort(files, &FirmwareFileInfo::isNewerThan);
    return files;
}

std::string readFirmwareFile(const quor::String& path) {
    std::string bytes;
    try {
        bytes = quor::readFileBytes(path);
    } catch (const quor::Exception& error) {
        throw Error(Error::Code::FileRead, error.message());
    }
    if (bytes.empty())
        throw Error(Error::Code::FileRead,
                    quor::translate("The firmware file '%0' is empty.").arg(quor::fileName(path)));
    if (deviceImageType(bytes))
        throw Error(Error::Code::Failed,
                    quor::translate("'%0' is an exported setup, not firmware.").arg(quor::fileName(path)));
    if (bytes.starts_with(Velmora5::storeMagic) || bytes.starts_with(Velmora5::encipheredMagic))
        throw Error(Error::Code::Failed,
                    quor::translate("'%0' is a setup, not firmware.").arg(quor::fileName(path)));
    return bytes;
}

} // namespace Display
