/*
 * Builds a file's sources, sensors, outputs, maths channels and options from the items of its
 * setup, and then gives the sources their recorded samples. The order in read() matters: sources
 * and sensors are entered in maps by item handle, outputs look up their sensor and their upstream
 * channel there, and options look up channels for their conditions. An error in a source or an
 * output ends up in its message, and the channel stays in the list. bindSamples() needs the
 * finished sources and matches them by name with the log's data items.
 */
#include "logdata/stf/setup_reader.h"

#include <algorithm>
#include <bit>
#include <ranges>

#include "ecu/model/qin.h"
#include "framework/base/exception.h"
#include "framework/base/tagged_number_text.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "framework/units/unit_system.h"
#include "logdata/channels/stored_maths.h"
#include "logdata/stf/ecu_outputs.h"
#include "logdata/stf/item_fields.h"
#include "logdata/stf/item_rates.h"
#include "maths/setup_script.h"
#include "setup/store/ids.h"

namespace qtr::stf {

using quor::RCPtr;
using quor::String;
using quor::TaggedNumber;
using quor::translate;

namespace {

/// The most outputs in a chain, each derived from the one before.
constexpr size_t longestChain = 100;

/// Calls `read`, and stores an error in the channel's message, so that the other channels can still be read.
template <class Read>
void readInto(LogChannelInfo& info, const Read& read) {
    try {
        read();
    } catch (const quor::OperationAbortedException&) {
        // Must stand before the other handlers, which could take an abort for an error of one
        // channel and go on.
        throw;
    } catch (const quor::Exception& error) {
        info.message = error.message();
    } catch (const std::exception& error) { // such as errors in calculations with `Rational`
        info.message = error.what();
    }
}

// ---- Raw samples

quor::RawDataType storedType(const SetupItemAdaptor& item, const Source& source) {
    // For items other than CAN sources, the item's own type goes before the recorded one. If
    // neither exists, the gain code decides: 0 means 16 bits, others mean 8, both unsigned and
    // big-endian.
    uint8_t code = source.recordedStorageType;
    if (item.getTid() != TID_DUDAZ_CAN_SOURCE) code = item.getValueOr<uint8_t>(VID_DATA_TYPE, code);
    if (code != Source::noStorageType) return quor::fromRawDataType(code);
    return {source.info->input.gainCode == 0 ? TaggedNumber::UInt16 : TaggedNumber::UInt8, true};
}

/// Returns the raw type for a CAN signal's type code and size.
RawType signalType(uint8_t code, uint32_t size) {
    // A raw type carries its size in the low bits, so code 0 with size 2 gives a signed type of
    // two bytes. Codes 2 and 3 are valid only with 4 and 8 bytes; other combinations give None.
    if (code == 0) return size | TaggedNumber::signedFlag;
    if (code == 1) return size;
    if (code == 2 && size == sizeof(float)) return TaggedNumber::Float;
    return code == 3 && size == sizeof(double) ? TaggedNumber::Double : TaggedNumber::None;
}

void readRawLayout(const SetupItemAdaptor& item, Source& source) {
    LogChannelInfo& info = *source.info;
    RawLayout& layout = info.layout;
    const auto [tag, isBigEndian] = storedType(item, source);
    RawType type = tag;
    // Set before the signal type is worked out, which needs the size.
    layout.rawSize = item.getValueOr<uint8_t>(VID_BYTE_LENGTH, uint8_t(tag & TaggedNumber::sizeMask));
    if (const auto code = item.getValueTP<uint8_t>(VID_CAN_DBC_DATA_TYPE))
        type = signalType(*code, layout.rawSize);
    info.isBigEndian = isBigEndian && layout.byteSelect == 0;
    info.isSigned = (type & TaggedNumber::signedFlag) != 0;
    // If whole values are stored, the size follows from the type again. A byte length of 3 with a
    // 16-bit type and no signal code thus ends as 2.
    if (layout.byteSelect == 0 && !layout.hasSwizzle()) {
        layout.rawSize = type & TaggedNumber::sizeMask;
        layout.rawType = type;
    } else {
        layout.setPackedRawType();
    }
    if (layout.rawSize <= 8) return;
    // Samples over 8 bytes fit no raw type here; size 0 goes with the message.
    layout.rawSize = 0;
    info.message = translate("Invalid sample size");
}

// ---- Maths

/// Returns the names of a computed output's inputs. The first name belongs to "$0".
std::vector<String> inputNames(const SetupItemAdaptor& output) {
    // Reference number 1 fills the place of "$0", number 2 that of "$1". Numbers that are missing
    // or out of range are ignored, and inputs without a reference keep an empty name.
    std::vector<String> names(RID_LAST_INPUT);
    for (const SetupItemAdaptor reference : output.childRange(TID_REFERENCE)) {
        const auto number = reference.getValueOr<uint16_t>(VID_RID, 0);
        if (number >= 1 && number <= RID_LAST_INPUT) names[number - 1] = reference.getString(VID_NAME);
    }
    return names;
}

/// Replaces "$0" and so on in a script by names.
String withInputNames(const std::string& script, const std::vector<String>& names) {
    std::string named;
    // Goes through the script once and never looks at inserted text again, so a "$1" within a
    // channel's name stays. In "$1*2", the first step replaces "$1" by the second name, and "*2"
    // is then copied.
    for (size_t place = 0; place < script.size();) {
        const size_t digits = place + 1;
        // The search returns npos if the digits reach the end of the script; min() turns that into
        // the script's size.
        const size_t end = std::min(script.find_first_not_of("0123456789", digits), script.size());
        // A "$" without digits is copied like other characters.
        if (script[place] != '$' || end <= digits) {
            named += script[place++];
            continue;
        }
        // Three or more digits count as out of range without being converted, so std::stoi can't
        // overflow. Numbers out of range become a quoted empty name.
        const size_t number =
            end - digits > 2 ? names.size() : size_t(std::stoi(script.substr(digits, end - digits)));
        named += quoteChannelName(number < names.size() ? names[number] : String()).toUtf8();
        place = end;
    }
    return String(named);
}

void readMathsOutput(const SetupItemAdaptor& item, const SetupItemAdaptor& sensor, LogChannelInfo& info) {
    const std::string script = sensor.getUtf8String(VID_MATH_FUNCTION);
    if (script.empty()) return configureMathsChannel(item, info);
    info.script = withInputNames(script, inputNames(item));
    // Marks the output as computed, so upstreamOf() gives it no upstream channel.
    info.hasOwnData = true;
    info.hasRawLayout = false;
    info.setDoubleLayout();
    const ChannelRange range =
        ChannelRange::between(item.getValueOr<double>(VID_MIN, 0), item.getValueOr<double>(VID_MAX, 0));
    info.autoRange = item.getBool(VID_AUTO, true) && !range.isEmpty();
    // A sensor made here carries the range, so that rangeFromSensor() can be used as for outputs
    // with a stored sensor. It must be set in `info` before that call.
    const RCPtr<LogSensorInfo> conversion = new LogSensorInfo;
    conversion->dataType = TaggedNumber::Double;
    conversion->sampleSize = sizeof(double);
    std::tie(conversion->minimum, conversion->maximum) = std::tie(range.minimum, range.maximum);
    info.setSensor(conversion);
    info.rangeFromSensor();
}

// ---- Outputs

void layOutOutput(RawLayout& layout) {
    // Each set bit selects one byte, so the mask 0b0110 gives a size of 2. The size has to be
    // known before the packed type is set.
    if (layout.byteSelect != 0) layout.rawSize = uint32_t(std::popcount(layout.byteSelect));
    if (layout.byteSelect != 0 || layout.bitmask != 0 || layout.bitshift != 0) layout.setPackedRawType();
}

} // namespace

SetupReader::SetupReader(File& file) : file(file), log(file.logItem()) {}

void SetupReader::read() {
    readMathChannels();
    readSources();
    readSensors();
    readOutputs();
    readOptions();
}

// ---- Sources

void SetupReader::readSources() {
    file.sources.clear();
    file.timeSources.clear();
    // If several records have the same name, try_emplace() keeps the first.
    for (const SetupItemAdaptor record : log.childRange(TID_XQ99RECTAB))
        records.try_emplace(record.getString(VID_NAME), record);

    const SetupItemAdaptor root = log.getParent();
    if (isDisplayLogger(file.loggerType)) {
        // The order in which sources are read is also the order in which bindSamples() hands data
        // to sources with the same name.
        for (const SetupItemAdaptor node : root.childRange(EQUIP_EXTERNAL)) readSources(node, TID_SOURCE);
        for (const uint16_t tid : {TID_A2D, TID_SPEED_SSR, TID_DUDAZ_CAN_SOURCE, TID_UBLOX_GPS_SOURCE})
            for (const SetupItemAdaptor display : root.childRange(file.loggerType)) readSources(display, tid);
    } else {
        // The type is the outer loop, so the sources of all loggers come before the zero sources.
        for (const uint16_t tid : {TID_SOURCE, TID_ZERO_SOURCE})
            for (const SetupItemAdaptor logger : root.childRange(file.loggerType)) readSources(logger, tid);
    }
}

void SetupReader::readSources(const SetupItemAdaptor& parent, uint16_t tid) {
    for (const SetupItemAdaptor item : parent.childRange(tid)) {
        // Skips the item's multiplexed parts as well.
        if (!item.hasValue(VID_NAME)) continue;
        readSource(item);
        for (const SetupItemAdaptor part : item.childRange(TID_MULTIPLEX))
            if (part.hasValue(VID_NAME)) readSource(part);
    }
}

void SetupReader::readSource(const SetupItemAdaptor& item) {
    const RCPtr<Source> source = new Source(std::make_shared<LogChannelInfo>());
    LogChannelInfo& info = *source->info;
    // The place is set outside readInto(), so that a source whose fields can't be read can still
    // be traced to its item.
    VM5_getTid(item.storeItem(), &info.place.outputIndex);
    info.place.bookmark = VM5_createBookmark(item.storeItem());
    readInto(info, [&] {
        ItemFields fields = ItemFields::reading(item);
        sourceFields(fields, info, file.loggerType);
        // Possible only after sourceFields(), as the record is found by the source's name.
        const auto found = records.find(info.name);
        const SetupItemAdaptor record = found == records.end() ? SetupItemAdaptor() : found->second;
        // A record's rate goes before the source's own, even if the record says `Off`.
        info.ownRate = readRate(record ? record : item, file.baseUnit);
        if (record) {
            ItemFields recorded = ItemFields::reading(record);
            recordFields(recorded, *source);
        } else if (item.getTid() == TID_ZERO_SOURCE && info.ownRate.kind == LogRateKind::Off) {
            info.ownRate = {LogRateKind::Variable};
        }
        // Comes last, since it works from the layout, gain code and recorded storage type, which
        // must be filled in by then.
        readRawLayout(item, *source);
    });
    file.sources.push_back(source);
    channels.emplace(item.storeItem(), source);
}

void SetupReader::readSensors() {
    file.sensors.clear();
    for (const uint16_t tid : {TID_SCALAR, TID_RATIONAL, TID_FUNCTION, TID_FUNCTION_STRING, TID_BITMASK,
                               TID_INTEGRATE, TID_INTEGRATOR, TID_BIT_STRING, TID_COMSTR, TID_MATHS}) {
        for (const SetupItemAdaptor item : log.childRange(tid)) {
            const RCPtr<LogSensorInfo> sensor = new LogSensorInfo;
            // An output that refers to a sensor skipped here finds nothing in `sensors` and stays
            // without one.
            if (!sensor->load(item)) continue;
            file.sensors.push_back(sensor);
            sensors.emplace(item.storeItem(), sensor);
        }
    }
}

// ---- Outputs

void SetupReader::readOutputs() {
    file.outputs.clear();
    const auto definition = loadEcu(file);
    for (const SetupItemAdaptor output : log.childRange(TID_OUTPUT)) readOutput(output);
    // Waits until all outputs are read, because an output can be derived from one that comes later
    // in the log.
    linkOutputs();
    if (!definition) return;
    // Loops over a copy of the list, since added objects become outputs of the file, and growing
    // the list would invalidate the loop's iterators.
    for (const RCPtr<Output>& output : std::vector(file.outputs))
        if (!output->info->hasOwnData) addObjectsInMemory(file, output, *definition);
}

void SetupReader::readOutput(const SetupItemAdaptor& item) {
    const RCPtr<Output> output = new Output(std::make_shared<LogChannelInfo>());
    LogChannelInfo& info = *output->info;
    VM5_getTid(item.storeItem(), &info.place.outputIndex);
    info.place.bookmark = VM5_createBookmark(item.storeItem());
    readInto(info, [&] {
        ItemFields fields = ItemFields::reading(item);
        outputFields(fields, info);
        // The units are made canonical before the formatter is updated, so that it sees the final
        // ones.
        if (file.units) info.setSourceUnits(file.units->canonicalize(info.sourceUnits));
        info.updateFormatter();
        info.isVisible = item.getBool(VID_VISIBLE, true);
        info.ownRate = readRate(item, file.baseUnit);
        layOutOutput(info.layout);
        readSensorOf(item, *output);
    });
    // Done even after an error, so that outputs derived from this one can still be linked.
    file.outputs.push_back(output);
    channels.emplace(item.storeItem(), output);
}

void SetupReader::readSensorOf(const SetupItemAdaptor& item, Output& output) const {
    const SetupItemAdaptor sensorItem = item.getReference(RID_SENSOR);
    if (!sensorItem) return;
    // Must come before the lookup: readSensors() loads maths items too, and the output would then
    // get a plain sensor and no script.
    if (sensorItem.getTid() == TID_MATHS) return readMathsOutput(item, sensorItem, *output.info);
    const auto sensor = sensors.find(sensorItem.storeItem());
    if (sensor == sensors.end()) return;
    output.info->setSensor(sensor->second);
    output.info->rangeFromSensor();
}

RCPtr<Channel> SetupReader::upstreamOf(const Output& output) const {
    if (output.info->hasOwnData) return nullptr;
    const SetupItemAdaptor item = output.item(file.session());
    // Without a reference the handle is null, which isn't a key in the map, so the output gets no
    // upstream channel.
    const auto channel = channels.find(item.getReference(RID_INPUT).storeItem());
    return channel == channels.end() ? nullptr : channel->second;
}

void SetupReader::linkOutputs() {
    std::unordered_map<Channel*, size_t> depths; // of the channels that are linked
    for (const RCPtr<Source>& source : file.sources) depths[source.get()] = 0;
    for (const RCPtr<Output>& first : file.outputs) {
        // Links the upstream channel first, since an output inherits that channel's sample layout.
        std::vector<std::pair<RCPtr<Output>, RCPtr<Channel>>> chain;
        // Walks up until it meets a channel with a known depth: a source, an output that is
        // already linked, or one in this very chain.
        for (RCPtr<Channel> next = first; next && !depths.contains(next.get());) {
            // The cast is valid because all sources already have a depth and so end the walk; what
            // remains are outputs.
            const RCPtr<Output> output = static_cast<Output*>(next.get());
            next = upstreamOf(*output);
            // Prevents loops: until this output is linked, no other output can be derived from it.
            depths[output.get()] = longestChain;
            chain.emplace_back(output, next);
        }
        // For A derived from B, and B from a source, the chain is A, B. Going backwards, B gets
        // depth 1 and then A gets 2. If A and B are derived from each other, B sees A's
        // provisional 100, would get 101 and isn't linked; it restarts at 0, and A is linked to it
        // with depth 1.
        for (const auto& [output, upstream] : std::views::reverse(chain)) {
            const size_t depth = upstream ? depths[upstream.get()] + 1 : 0;
            const bool isLinked = upstream && depth <= longestChain;
            if (isLinked) output->setUpstream(upstream);
            depths[output.get()] = isLinked ? depth : 0;
        }
    }
    // Needs the finished links, as the layout of an output can depend on its upstream channel. A
    // message from reading the output isn't overwritten.
    for (const RCPtr<Output>& output : file.outputs) {
        LogChannelInfo& info = *output->info;
        info.updateRawFlag();
        if (info.rawSampleLayout().hasError && info.message.empty())
            info.message = translate("An error was encountered building channel bit operations.");
    }
}

void SetupReader::readMathChannels() {
    file.maths.channels.clear();
    const auto fileTime = file.path().empty() ? 0 : int64_t(quor::getFileModifiedTime(file.path()));
    for (const SetupItemAdaptor item : log.childRange(TID_MATHS)) {
        // Maths items can also be the sensors of computed outputs; those without this value don't
        // become channels here.
        if (!item.hasValue(VID_LONG_VARSTR)) continue;
        const auto info = std::make_shared<LogChannelInfo>();
        VM5_getTid(item.storeItem(), &info->place.outputIndex);
        info->place.bookmark = VM5_createBookmark(item.storeItem());
        ItemFields fields = ItemFields::reading(item);
        mathsFields(fields, *info);
        // Puts swapped limits in order. The braces matter: this form of std::minmax returns
        // values, while the one with two arguments returns references to the fields being
        // assigned, and limits 5 and 2 would both become 2.
        std::tie(info->minimum, info->maximum) = std::minmax({info->minimum, info->maximum});
        info->hasOwnData = true;
        info->hasRawLayout = false;
        info->setDoubleLayout();
        // A file without a path has no time, and the channel's cache time is then left alone.
        if (fileTime != 0) info->cacheTime = fileTime;
        file.maths.addChannel(info);
    }
}

// ---- Options

void SetupReader::readOptions() {
    file.options = {};
    LoggerOptions& options = file.options;
    // Telemetry values that a log lacks are 0, unlike in a new setup.
    if (isXq1Family(file.loggerType)) options.telemetryBaud = options.settingC = 0;
    ItemFields fields = ItemFields::reading(log);
    // Has to follow the changed defaults above, which remain for values that the log lacks.
    optionFields(fields, options, file.loggerType);
    if (log.itemCount(TID_ZERO_TRIGGER) != 0)
        options.zeroTrigger = readCondition(log.getItem(TID_ZERO_TRIGGER, 0));
    if (file.loggerType == EQUIP_HN90) options.settingC = options.settingD = 0;
    if (isXq1Family(file.loggerType))
        for (uint32_t rule = 0; rule < std::min<uint32_t>(log.itemCount(TID_LIGHTS), 2); ++rule)
            options.twoLightRules[rule] = readLightRule(log.getItem(TID_LIGHTS, rule));
    if (!isXq99Family(file.loggerType)) return;
    for (const SetupItemAdaptor rule : log.childRange(TID_LIGHTS))
        options.lightRules.push_back(readLightRule(rule));
    const auto readSettings = [this](uint32_t inputType, uint8_t& upper, uint8_t& lower) {
        // The first source with this input type decides; without one, the settings stay as they
        // are.
        const auto source = std::ranges::find(
            file.sources, inputType, [](const RCPtr<Source>& source) { return source->info->input.type; });
        if (source == file.sources.end()) return;
        const auto code = uint32_t((*source)->info->input.canId);
        // Two settings are packed into the identifier, five bits from bit 11 and seven bits from
        // bit 4. For 6320, which is 3 * 2048 + 11 * 16, they are 3 and 11.
        upper = code >> 11 & 0x1F;
        lower = code >> 4 & 0x7F;
    };
    readSettings(4, options.settingA, options.settingC);
    readSettings(5, options.settingB, options.settingD);
}

LightRule SetupReader::readLightRule(const SetupItemAdaptor& item) const {
    const SetupItemAdaptor first = item.getItem(TID_GROUP, 0), second = item.getItem(TID_GROUP, 1);
    // The logic that combines both conditions is stored with the first group.
    return {.isInUse = true,
            .first = readCondition(first),
            .logic = first.getValueOr<uint8_t>(VID_LOGIC, 0),
            .second = readCondition(second)};
}

LoggerCondition SetupReader::readCondition(const SetupItemAdaptor& item) const {
    constexpr uint8_t beaconIndex = 255;
    LoggerCondition condition;
    // A rule without a second group thus gets a default condition, with no channel and no
    // comparator.
    if (!item) return condition;
    ItemFields fields = ItemFields::reading(item);
    conditionFields(fields, condition);
    // Three ways lead to the channel, tried in this order: the index 255 for the beacon, the
    // reference to an item, and the name of an output. A missing index never equals 255. If all
    // fail, the channel stays null.
    if (item.getValueTP<uint8_t>(VID_CHAN_INDEX) == beaconIndex) {
        condition.channel = file.beaconChannel;
    } else if (const auto channel = channels.find(item.getReference(RID_INPUT).storeItem());
               channel != channels.end()) {
        condition.channel = channel->second->info;
    } else if (const Output* const output = file.findOutput(item.getString(VID_NAME))) {
        condition.channel = output->info;
    }
    return condition;
}

// ---- Samples

void bindSamples(File& file) {
    // Names are in lower case here and in the lookup below, so case doesn't matter. The reverse
    // order puts the first source at the back, where it can be taken off cheaply: of two sources
    // with one name, the first data item goes to the first.
    std::map<String, std::vector<Source*>> free; // by name; sources with the same name are in reverse order
    for (const RCPtr<Source>& source : std::views::reverse(file.sources))
        free[source->info->name.Lower()].push_back(source.get());
    std::unordered_map<Velmora5::ItemHandle, RCPtr<TimeSource>> timeSources;
    const auto attachTimes = [&](Source& source) {
        const SetupItemAdaptor item = source.item(file.session());
        const Velmora5::ItemHandle times = item.getReference(RID_TIME_INDEX).storeItem();
        if (!times) return;
        // Sources that refer to the same time item share one TimeSource, which is made when the
        // first of them asks for it.
        RCPtr<TimeSource>& shared = timeSources[times];
        if (!shared) shared = file.timeSources.emplace_back(new TimeSource(times));
        source.timeSource = shared;
        // An error in shared times shows in each source that uses them, unless the source already
        // has a message.
        if (source.info->message.empty()) source.info->message = shared->message;
    };

    for (const SetupItemAdaptor data : SetupItemAdaptor(file.logItem()).childRange(TID_DATA)) {
        // Set for data without a matching source too.
        file.hasData = true;
        const auto found = free.find(data.getString(VID_NAME).Lower());
        if (!data.hasValue(VID_NAME) || found == free.end() || found->second.empty()) continue;
        Source& source = *found->second.back();
        readInto(*source.info, [&] {
            // If binding fails or throws, the source isn't taken off the list, and the next data
            // item with this name can still use it.
            if (!source.bind(data.storeItem(), file.baseUnit)) return;
            found->second.pop_back();
            attachTimes(source);
            source.limitTo(file.runTime());
        });
    }
}

} // namespace qtr::stf
