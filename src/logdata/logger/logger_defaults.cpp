/*
 * Builds the first channels and options of a logger from its type. For the types in a table, it
 * numbers a fixed count of inputs. For the logger in an ECU, it searches the definition for
 * options named as log codes: each gives a block of memory, and the parameters that overlap the
 * block become channels whose layouts pick their bytes out of it. `LoggerDefaults::of` selects the
 * way; a type that fits neither gets no channels.
 */
#include "logdata/logger/logger_defaults.h"

#include <algorithm>
#include <bit>
#include <set>

#include <wx/regex.h>

#include "ecu/model/option.h"
#include "ecu/model/parameter.h"
#include "ecu/model/qin.h"
#include "framework/base/exception.h"
#include "framework/base/tagged_number_text.h"
#include "setup/store/ids.h"

namespace qtr {

using quor::String;
using quorcom::DataRef;

namespace {

// ---- Loggers with inputs of their own

struct LoggerKindDefaults {
    uint16_t type;
    int serialCount;
    int internalCount;
    size_t timedBusCount;
};

constexpr LoggerKindDefaults loggerKindDefaults[] = {
    {EQUIP_XQ1, 28, 0, 1},     {EQUIP_XQ2, 28, 10, 2},  {EQUIP_XQ3, 28, 10, 2},
    {EQUIP_TRIXQ3, 28, 10, 2}, {EQUIP_HN90, 0, 127, 0},
};

void addLoggerInputs(LoggerDefaults& defaults, const LoggerKindDefaults& kind) {
    constexpr uint32_t serialInput = 1, internalInput = 3;
    // The returned reference stays valid when the vector grows, since the vector holds pointers
    // and the infos themselves don't move.
    const auto add = [&](const char* pattern, int index, uint32_t type) -> LoggerInput& {
        LogChannelInfo& channel = *defaults.channels.emplace_back(std::make_shared<LogChannelInfo>());
        channel.name = String(pattern).arg(index + 1);
        channel.input.type = type;
        return channel.input;
    };
    for (int index = 0; index < kind.serialCount; ++index) add("Serial %0", index, serialInput);
    for (int index = 0; index < kind.internalCount; ++index) {
        LoggerInput& input = add("Internal %0", index, internalInput);
        // The names count from 1 and this number from 0, so "Internal 1" has the logger channel 0.
        if (kind.type == EQUIP_HN90) input.loggerChannel = int16_t(index);
    }
    for (size_t bus = 0; bus < kind.timedBusCount; ++bus) {
        defaults.options.buses[bus].timing0 = 0x45;
        defaults.options.buses[bus].timing1 = 0x43;
    }
    if (kind.type == EQUIP_HN90) defaults.options.settingC = defaults.options.settingD = 0;
}

// ---- The logger inside an ECU

/// How many of the log codes are fast, and how many are medium. All others are slow.
struct EcuLogLayout {
    bool isLinear = false;
    int fastCount = 0;
    int mediumCount = 0;

    // Reads the type from the second text of the LOG_TYPE row. Without it, the codes are linear if
    // there is a `linear_log` list; otherwise both counts are 0 and the codes from 1 on are slow.
    static EcuLogLayout of(const quorcom::Qin& definition) {
        const quor::StringList* const row = definition.findNamedList("LOG_TYPE");
        if (!row || row->size() < 2) return {.isLinear = definition.findNamedList("linear_log") != nullptr};
        const std::string type = (*row)[1].toUtf8();
        if (type == "linear") return {.isLinear = true};
        if (type == "v0.06") return {.fastCount = 6, .mediumCount = 8};
        return {.fastCount = type == "RZ80_00v01" ? 24 : 7};
    }

    // Numbers each class from 1. With 6 fast and 8 medium codes, code 6 is "ECU Fast 6", 7 is "ECU
    // Medium 1", 14 is "ECU Medium 8" and 15 is "ECU Slow 1".
    String groupName(int logCode) const {
        if (isLinear) return String("ECU Log %0").arg(logCode);
        if (logCode <= fastCount) return String("ECU Fast %0").arg(logCode);
        if (logCode <= fastCount + mediumCount) return String("ECU Medium %0").arg(logCode - fastCount);
        return String("ECU Slow %0").arg(logCode - fastCount - mediumCount);
    }
};

// The swizzle has one byte for each byte of the value and is 64 bits wide, so this must stay 8.
// Larger blocks are read as records.
constexpr uint32_t ecuWordBytes = 8;

std::shared_ptr<LogChannelInfo> makeEcuLoggingGroup(const String& name, const DataRef& block) {
    auto group = std::make_shared<LogChannelInfo>();
    group->name = name;
    group->input.comCode = block.toComCode().to16();
    group->layout.rawSize = block.size;
    group->layout.rawType = block.size > ecuWordBytes ? recordRawType : packedRawType(block.size);
    return group;
}

/// Makes the layout take the parameter's value out of the block. Bytes that the block doesn't contain are 0.
void placeParameterInBlock(RawLayout& layout, const quorcom::Parameter& parameter, const DataRef& block) {
    using Places = std::array<uint8_t, ecuWordBytes>;
    const quorcom::EcuObject::Storage& storage = parameter.storage();
    const uint32_t size = std::min(storage.dataRef.size, ecuWordBytes);
    // Negative if the parameter begins before the block. The subtraction is signed, as an unsigned
    // one would wrap around to a huge offset.
    const int64_t start = int64_t(storage.dataRef.address) - block.address;
    // Cuts the parameter's part out of a record. In a block of 16 bytes, 4 bytes that start at 14
    // give the offset 14 and the count 2; with a start of -2, the offset is 0.
    if (layout.rawType == recordRawType) {
        layout.recordOffset = uint16_t(std::max<int64_t>(start, 0));
        layout.byteCount = uint8_t(std::min(size, block.size - layout.recordOffset));
    }

    const auto valueBytes =
        std::bit_cast<Places>(quor::byteOrderPermutation(parameter.resolvedEndianMode(), size));
    Places sources;
    // 0xFF marks a byte of the value that has no source in the block. The loop then enters the
    // others: if 2 bytes at offset 4 are in swapped order and `recordOffset` is 0, place 0 sets
    // `sources[1]` to 4 and place 1 sets `sources[0]` to 5.
    sources.fill(0xFF);
    for (uint32_t place = 0; place < size; ++place)
        if (start + place >= 0 && start + place < block.size && valueBytes[place] < size)
            sources[valueBytes[place]] = uint8_t(start + place - layout.recordOffset);
    layout.swizzle = std::bit_cast<uint64_t>(sources);
    layout.bitlength = uint8_t(8 * size);
    // A float of fewer than 4 bytes is treated as an integer.
    layout.arithmetic = storage.isFloating && size >= 4 ? Arithmetic::Floating
                        : storage.isSigned              ? Arithmetic::Signed
                                                        : Arithmetic::Unsigned;
}

std::shared_ptr<LogChannelInfo> makeEcuChannel(const quorcom::Parameter& parameter, const DataRef& block,
                                               const std::shared_ptr<LogChannelInfo>& group) {
    const DataRef& bytes = parameter.storage().dataRef;
    auto channel = std::make_shared<LogChannelInfo>();
    channel->name = parameter.name();
    channel->input.comCode = bytes.toComCode().to16();
    channel->input.loggingGroup = group;
    // The raw type has to be copied before the parameter is placed, since the placing depends on
    // it.
    channel->layout = group->layout;
    placeParameterInBlock(channel->layout, parameter, block);
    channel->sourceUnits = parameter.units;

    // The width 0 keeps the sensor from selecting a byte of the value.
    const quor::RCPtr<LogSensorInfo> sensor = new LogSensorInfo({int32_t(bytes.address), 0}, parameter);
    sensor->units = parameter.units;
    if (sensor->kind() == LogSensorInfo::Kind::BitString) sensor->tid = TID_SCALAR;
    channel->setSensor(sensor);
    return channel;
}

void addEcuLogCodes(LoggerDefaults& defaults, const quorcom::ICalibration* calibration,
                    const quorcom::Qin* definition) {
    if (!calibration) throw quor::InternalException("ECU calibration object required");
    if (!definition) throw quor::InternalException("ECU definition object required");

    const EcuLogLayout layout = EcuLogLayout::of(*definition);
    const wxRegEx logCodeName(String("^log code ([0-9]+)$"), wxRE_ICASE);
    // Shared by all log codes: a parameter that lies in two blocks becomes a channel of the first
    // one only.
    std::set<String> names;
    for (const quorcom::Option& option : definition->items<quorcom::Option>()) {
        int logCode = 0;
        if (!logCodeName.Matches(option.name()) || !logCodeName.GetMatch(option.name(), 1).ToInt(&logCode))
            continue;
        const DataRef block =
            option.isComCode(calibration)
                ? DataRef::fromComCode(option.readComCode(quorcom::defaultPosition, calibration))
                : DataRef();
        const auto group =
            defaults.ecuGroups.emplace_back(makeEcuLoggingGroup(layout.groupName(logCode), block));
        // The overlap is tested first. Otherwise a parameter would use up its name at a block that
        // doesn't contain it, and a later block would skip it.
        for (const quorcom::Parameter& parameter : definition->items<quorcom::Parameter>())
            if (block.overlaps(parameter.storage().dataRef) && names.insert(parameter.name()).second)
                defaults.channels.push_back(makeEcuChannel(parameter, block, group));
    }
}

} // namespace

LoggerDefaults LoggerDefaults::of(uint16_t loggerType, const quorcom::ICalibration* calibration,
                                  const quorcom::Qin* definition) {
    LoggerDefaults defaults{.loggerType = loggerType == EQUIP_FZ10 ? uint16_t(EQUIP_JW24) : loggerType};
    const auto kind = std::ranges::find(loggerKindDefaults, loggerType, &LoggerKindDefaults::type);
    if (kind != std::end(loggerKindDefaults)) addLoggerInputs(defaults, *kind);
    if (loggerType == EQUIP_ECU_LOGGER) addEcuLogCodes(defaults, calibration, definition);
    return defaults;
}

} // namespace qtr
