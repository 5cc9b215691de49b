#include "logdata/files/log_file_kind.h"

#include <algorithm>

#include "framework/base/paths.h"
#include "framework/serial/streams/file_stream.h"
#include "logdata/stf/file.h"
#include "logdata/stf/log_keys.h"
#include "setup/store/ids.h"
#include "setup/store/store_items.h"
#include "setup/store/store_values.h"

namespace qtr {

namespace {

constexpr size_t testedStart = 64;
constexpr int64_t testedText = 1024 * 1024;

bool isFromKlx(const Velmora5::Session& session, const std::string& vendor) {
    const Velmora5::ItemHandle program = Velmora5::getItemAt(session.root(), TID_APP_ACCESS, 0);
    return quor::String(vendor).lower() == "klx" ||
           Velmora5::findUtf8String(program, VID_UUID_STR) == stf::LogKeys::ofProgram().klxProduct;
}

LogFileKind kindOfStore(const quor::String& path) {
    Velmora5::Session session;
    if (stf::File::openStore(session, path, Velmora5::FileReading::AsNeeded) != VM5_ERROR_NONE)
        return LogFileKind::Unknown;
    return LogFileKindInfo(session).kind;
}

LogFileKind kindOfCompound(const quor::String& path) {
    const quor::String extension = quor::fileExtensionNoDot(path).lower();
    if (extension == "klxvlog") return LogFileKind::CompoundLogKlx;
    return extension == "zrnpclog" ? LogFileKind::CompoundLogZrn : LogFileKind::CompoundLog;
}

/// True if the file is a long text, and most of its lines have commas.
bool looksLikeCsv(quor::FileStream& stream) {
    stream.seek(0);
    const std::string text = stream.readSizedString(uint32_t(std::min(stream.size(), testedText)));
    int lines = 0, linesWithComma = 0;
    bool hasComma = false;
    for (const char character : text) {
        const auto code = uint8_t(character);
        const bool isText = (code >= '\t' && code <= '\r' && code != '\f') || (code >= ' ' && code <= 127);
        if (!isText) return false;
        hasComma |= character == ',';
        if (character != '\n') continue;
        ++lines;
        linesWithComma += std::exchange(hasComma, false);
    }
    return lines > 128 && 2 * linesWithComma > lines;
}

} // namespace

LogFileKindInfo::LogFileKindInfo(const Velmora5::Session& session) {
    const Velmora5::ItemHandle root = session.root();
    if (VM5_getItemCount(root, EQUIP_QLD_LOGGER) != 0) {
        loggerType = EQUIP_QLD_LOGGER;
        return;
    }
    const Velmora5::ItemHandle log = stf::File::findLogItem(root);
    if (!log) return;
    loggerType = VM5_getTid(log, nullptr);
    hasData = VM5_getItemCount(log, TID_DATA) != 0;
    vendor = Velmora5::getUtf8String(log, VID_VENDOR);
    compatibilityVersion = Velmora5::getValueOr<int32_t>(root, VID_COMPATIBILITY_VERSION, 0);
    if (isFromKlx(session, vendor))
        kind = hasData ? LogFileKind::StoreLogKlx : LogFileKind::StoreFileKlx;
    else
        kind = hasData ? LogFileKind::StoreLog : LogFileKind::StoreFile;
}

LogFileKind detectLogFileKind(const quor::String& path) {
    quor::FileStream stream(path, quor::FileMode::Read | quor::FileMode::ShareAll);
    const std::string start = stream.readSizedString(testedStart);
    if (start.starts_with("VELMORA")) return kindOfStore(path);
    if (start.substr(36).starts_with("QUOR COMPOUND FILE")) return kindOfCompound(path);
    if (start.starts_with("EL-L") || start.starts_with("L-LE")) return LogFileKind::ITLog;
    return looksLikeCsv(stream) ? LogFileKind::Csv : LogFileKind::Unknown;
}

} // namespace qtr
