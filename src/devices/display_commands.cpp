#include "devices/display_commands.h"

#include <zlib.h>

#include <algorithm>

#include "devices/display_error.h"
#include "framework/base/translate.h"
#include "framework/serial/streams/memory_streams.h"

namespace Display {

namespace {

constexpr size_t identifierWidth = 24;
constexpr uint16_t tracksFeature = 1;

void readIdentifier(DeviceInfo& info, const std::string& identifier, const std::string& separateVersion) {
    info.model = identifier;
    info.firmware = FirmwareVersion::parse(separateVersion);
    if (identifier.size() <= versionLength) return;
    const size_t modelLength = identifier.size() - versionLength;
    // A version behind the model begins with a digit, unlike the end of the name "KLX JW-7v2".
    const bool beginsWithDigit = identifier[modelLength] >= '0' && identifier[modelLength] <= '9';
    const auto version =
        beginsWithDigit ? FirmwareVersion::parse(identifier.substr(modelLength)) : std::nullopt;
    if (version || !info.firmware) {
        info.model = trimmedText(identifier.substr(0, modelLength));
        info.firmware = version;
    }
}

} // namespace

bool takesPayload(Opcode opcode) {
    using enum Opcode;
    constexpr Opcode takers[] = {SetupImage, Firmware,         ModelFirmware, SourceSetup,
                                 LogSetup,   EraseSourceSetup, TrackDatabase, Reserved};
    return std::ranges::count(takers, opcode) > 0;
}

std::string Command::encode() const {
    quor::StdStringStream record;
    record.writeValue(int32_t(opcode));
    record.write(arguments.data(), std::ssize(arguments));
    record.writeValue(payloadLength);
    return record.take();
}

Command Command::decode(std::string_view bytes) {
    quor::ConstMemRefStream record(bytes.data(), std::ssize(bytes));
    // Displays only read the lowest byte.
    Command command{Opcode(uint8_t(record.readValue<int32_t>()))};
    record.read(command.arguments.data(), std::ssize(command.arguments));
    command.payloadLength = record.readValue<uint32_t>();
    return command;
}

std::string DeviceInfo::encode() const {
    const std::string version = firmware ? firmware->text : std::string(versionLength, '?');
    const bool fitsBehindModel = version.size() == versionLength;
    quor::StdStringStream record;
    record.write(
        fixedText(model.substr(0, identifierWidth - versionLength) + (fitsBehindModel ? version : ""),
                  identifierWidth));
    record.write(fixedText(fitsBehindModel ? "" : version, versionLength));
    record.writeValue(uint8_t(state));
    record.writeValue(serialNumber);
    record.writeValue(displayType);
    record.writeValue(setupMemory);
    record.writeValue<uint16_t>(keepsTracks ? tracksFeature : 0);
    record.writeValue(payloadCrc);
    return record.take();
}

DeviceInfo DeviceInfo::decode(std::string_view bytes) {
    if (bytes.size() < size)
        throw Error(Error::Code::DeviceRead, quor::translate("The display's answer is incomplete."));
    quor::ConstMemRefStream record(bytes.data(), std::ssize(bytes));
    DeviceInfo info;
    const std::string identifier = trimmedText(record.readSizedString(identifierWidth));
    readIdentifier(info, identifier, trimmedText(record.readSizedString(versionLength)));
    info.state = State(record.readValue<uint8_t>());
    info.serialNumber = record.readValue<uint32_t>();
    info.displayType = record.readValue<uint16_t>();
    info.setupMemory = record.readValue<uint32_t>();
    info.keepsTracks = record.readValue<uint16_t>() & tracksFeature;
    info.payloadCrc = record.readValue<uint32_t>();
    return info;
}

uint32_t payloadCrc(std::string_view bytes, uint32_t start) {
    // For an empty text, zlib may return 0 instead of `start`.
    return bytes.empty()
               ? start
               : uint32_t(crc32_z(start, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size()));
}

std::string fixedText(std::string_view text, size_t width) {
    std::string field(text);
    field.resize(width);
    return field;
}

std::string trimmedText(std::string_view field) {
    constexpr const char* whiteSpace = " \t\n\v\f\r";
    field = field.substr(0, field.find('\0'));
    const size_t first = field.find_first_not_of(whiteSpace);
    if (first == field.npos) return {};
    return std::string(field.substr(first, field.find_last_not_of(whiteSpace) + 1 - first));
}

} // namespace Display
