/*
 * Rebuilds an old logger's file, whose fields mostly have fixed places, as items below one new
 * logger item. importLegacyLoggerFile() makes an Importer, which loads the fixed part once and
 * replaces the session's root; import() then runs the steps. The channels come first, as they note
 * which sensors are used, which of these stand for functions, and those functions' ranges; the
 * later steps build on the notes. Items refer to each other by kind and name, so a target may be
 * appended after the references to it. Samples and laps are read from the link separately.
 */
#include "store/legacy_import.h"

#include <algorithm>
#include <array>
#include <boost/endian/conversion.hpp>
#include <string>
#include <string_view>
#include <vector>

#include "framework/base/narrow_cast.h"
#include "store/item_values.h"
#include "store/tree_session.h"

namespace Velmora5 {

namespace {

constexpr uint16_t EQUIP_XQ97 = 2, RID_INPUT = 1, RID_SENSOR = 65;
constexpr uint16_t TID_SOURCE = 100, TID_SCALAR = 101, TID_FUNCTION = 102, TID_DISTANCE = 104,
                   TID_XQ97RECBLOCK = 106, TID_OUTPUT = 107, TID_FT_IOPAIR = 108, TID_GROUP = 110,
                   TID_BIT_STRING = 120, TID_COMSTR = 125, TID_XQ99RECTAB = 133, TID_DATA = 135,
                   TID_LAPMARK = 137;
constexpr uint16_t VID_NAME = 1002, VID_MIN = 1005, VID_MAX = 1006, VID_VARSTR = 1007, VID_GAIN = 1010,
                   VID_MULTIPLIER = 1011, VID_OFFSET = 1012, VID_COMCODE = 1015, VID_RUNTIME = 1018,
                   VID_FTI_WORD = 1025, VID_FTO_DOUBLE = 1031, VID_OUTPUT = 1040, VID_COUNT = 1041,
                   VID_BITMASK = 1048, VID_ABS_RATE = 1050, VID_PRIORITY = 1054, VID_MILLISECS = 1067,
                   VID_SECONDS = 1068, VID_MINUTES = 1069, VID_HOURS = 1070, VID_DAYS = 1071,
                   VID_MONTH = 1072, VID_YEAR = 1073, VID_LMCODE = 1074, VID_MPP = 8024;

// ---- The file. Sources, sensors and functions are numbered from 1, channels from 0.

constexpr uint8_t mostSources = 120, mostSensors = 60, mostFunctions = 10, mostChannels = 60;
// A source is a name and a sensor number (12 + 1), a sensor is a name, a gain byte and four reals
// (12 + 1 + 16), a function is a name, 20 inputs, 20 outputs and a scale (12 + 40 + 40 + 4).
constexpr size_t sourceLength = 13, sensorLength = 29, functionLength = 96, lapLength = 12;
constexpr size_t nameLength = 12;
/// Years have two digits in the file. Years below 93 belong to the 21st century.
constexpr uint32_t firstYear = 93;
// From the sources to the addresses the parts adjoin, so a changed length or count shifts what
// follows: 21 + 120 * 13 = 1581, and 1584 + 60 * 29 = 3324.
constexpr size_t contentKindAt = 11, sourcesAt = 21, distanceAt = 1581, sensorsAt = 1584, channelsAt = 3324,
                 functionsAt = 3445, addressesAt = 4405, runTimeAt = 4598, lapsAt = 4602, fixedEnd = 4603;

/// The period in milliseconds for each rate code.
constexpr uint32_t samplePeriods[] = {1,    2,    5,    10,    20,    50,    100,    200,   500,
                                      1000, 2000, 5000, 10000, 30000, 60000, 120000, 300000};

/// The bytes of a part of a file. Positions count from the start of the part.
class Bytes {
  public:
    Bytes(const FileLink& link, uint64_t start, size_t length) : bytes(length) {
        link.read(start, bytes.data(), length);
    }

    uint8_t byte(size_t at) const { return *take(at, 1); }
    uint16_t word(size_t at) const { return boost::endian::load_little_u16(take(at, 2)); }
    int16_t signedWord(size_t at) const { return boost::endian::load_little_s16(take(at, 2)); }
    double real(size_t at) const {
        return boost::endian::endian_load<float, 4, boost::endian::order::little>(take(at, 4));
    }
    // Every read of a field passes through here, so a truncated file fails at the first field it
    // lacks, not when it is loaded. The pointer is valid only as long as this object.
    const uint8_t* take(size_t at, size_t length) const {
        if (at + length > bytes.size()) throw FileError();
        return bytes.data() + at;
    }

    /// Returns the number that two binary-coded decimal digits form.
    uint32_t decimal(size_t at) const { return (byte(at) >> 4) * 10 + (byte(at) & 0xF); }

    /// Returns a time in milliseconds. The file holds it as minutes and milliseconds.
    uint32_t time(size_t at) const {
        // Unlike the words elsewhere, both are big-endian: 00 02 03 E8 gives 2 * 60000 + 1000 =
        // 121000. The largest result still fits in 32 bits.
        const uint8_t* parts = take(at, 4);
        return boost::endian::load_big_u16(parts) * 60000u + boost::endian::load_big_u16(parts + 2);
    }

    /// Returns a name, without the bytes that fill up its field.
    std::string name(size_t at) const {
        const uint8_t* start = take(at, nameLength);
        // The name ends at the first byte outside this range, so a field that starts with a NUL
        // gives an empty name.
        const uint8_t* end = std::find_if_not(start, start + nameLength,
                                              [](uint8_t byte) { return byte >= 0x20 && byte <= 0x7C; });
        while (end > start && end[-1] == ' ') --end;
        return {start, end};
    }

    /// Returns the number. Throws unless it lies between 1 and `most`.
    static uint8_t checked(uint8_t number, uint8_t most) {
        if (number < 1 || number > most) throw FileError();
        return number;
    }

  private:
    std::vector<uint8_t> bytes;
};

// The order matters: source n has the name at n - 1. The families up to "Maths 11 " give exactly
// the 120 names that a file's source numbers can reach; the names after them are addressed by the
// positions below.
std::vector<std::string> makeChannelNames() {
    constexpr struct {
        const char* name;
        int count; ///< 0 for a name without a number
    } families[] = {
        {"Analogue", 24},
        {"Temperature", 8},
        {"Speed", 6},
        {"Distance", 0},
        {"CAN", 40},
        {"Serial", 20},
        {"Internal", 10},
        {"Maths", 9},
        {"Maths 10 ", 0},
        {"Maths 11 ", 0},
        {"Logger Status Raw", 0},
        {"Logger Status", 0},
        {"Card In", 0},
        {"Card Full", 0},
        {"Card Recording", 0},
        {"Card Write Protected", 0},
        {"Setup Failure", 0},
        {"ECU String", 3},
        {"8 byte string", 0},
    };
    std::vector<std::string> names;
    for (const auto& family : families) {
        if (family.count == 0) names.emplace_back(family.name);
        for (int number = 1; number <= family.count; ++number)
            names.push_back(std::string(family.name) + ' ' + std::to_string(number));
    }
    return names;
}

/// The names of a logger's sources and formats.
const std::vector<std::string> legacyChannelNames = makeChannelNames();
constexpr size_t rawStatusName = 120, statusName = 121, firstEcuStringName = 127, byteStringName = 130;

// ---- The tree

Item& append(Item& parent, uint16_t tid) {
    if (parent.appendItems(tid, 1)) throw FileError();
    return *parent.findGroup(tid)->items().back();
}

void setInteger(Item& item, uint16_t vid, uint32_t number) {
    uint8_t bytes[4];
    boost::endian::store_little_u32(bytes, number);
    setValue(item, vid, bytes, sizeof bytes);
}

void setReal(Item& item, uint16_t vid, double number) {
    uint8_t bytes[8];
    boost::endian::endian_store<double, 8, boost::endian::order::little>(bytes, number);
    setValue(item, vid, bytes, sizeof bytes);
}

void setLegacyText(Item& item, uint16_t vid, const std::string& text) {
    setValue(item, vid, text.c_str(), 0);
}

// The reference holds no pointer, only the target's kind and name. The name serves as key because
// it is the one value besides VID_RID and VID_REF, so it must equal the target's VID_NAME.
void appendReference(Item& item, uint16_t number, uint16_t targetTid, const std::string& targetName) {
    Item& reference = append(item, TID_REFERENCE);
    setInteger(reference, VID_RID, number);
    setInteger(reference, VID_REF, targetTid);
    setLegacyText(reference, VID_NAME, targetName);
}

class Importer {
  public:
    // Members are initialised in the order of their declaration, so the fixed part has been read
    // before the old tree goes. A shorter file is loaded as far as it reaches.
    Importer(TreeSession& session, const FileLink& link)
        : link(link),
          file(link, 0, std::min<uint64_t>(link.size(), fixedEnd)),
          isSecondGeneration(session.fileType == VM5_FILE_TYPE_LOGGER_DATA_2),
          logger(append(session.replaceRoot(), EQUIP_XQ97)) {}

    void import() {
        const uint8_t channelCount = file.byte(channelsAt);
        if (channelCount > mostChannels) throw FileError();
        Item& distance = append(logger, TID_DISTANCE);
        Item& status = append(logger, TID_BIT_STRING);
        Item& byteString = append(logger, TID_COMSTR);
        // Makes the blocks for all channels at once; importAddresses() later takes the one at each
        // channel's index.
        logger.appendItems(TID_XQ97RECBLOCK, channelCount);

        // Also puts the channels' outputs ahead of the logger's own, so that an output and its
        // channel share an index.
        for (size_t index = 0; index < channelCount; ++index) importChannel(index);
        makeLoggersOwnOutputs();
        setInteger(distance, VID_REF, file.byte(distanceAt));
        setInteger(distance, VID_MPP, file.word(distanceAt + 1));
        for (uint8_t number = 1; number <= mostSensors; ++number) importSensor(number);
        for (uint8_t number = 1; number <= mostFunctions; ++number) importFunction(number);
        importAddresses();
        makeSources();
        describeStatus(status);
        setLegacyText(byteString, VID_NAME, legacyChannelNames[byteStringName]);
        setInteger(byteString, VID_COUNT, 8);
        // With other bytes here, only the setup is imported; samples and laps are left unread.
        if (std::equal(contentKind.begin(), contentKind.end(), file.take(contentKindAt, contentKind.size())))
            importRecording();
    }

  private:
    static constexpr std::string_view contentKind = "data";

    struct Channel {
        std::string name; ///< the name of its source
        uint8_t rate;
        uint8_t gain;
        // Where its samples start in the file. importAddresses() must set it before
        // importSamples() reads there.
        uint64_t dataAt = 0;
    };
    // Notes that the channels leave for importSensor(): a used sensor is kept whatever its name,
    // one that stands for a function is dropped.
    struct Sensor {
        bool isUsed = false;
        bool isFunction = false;
    };
    // Range and gain come from the sensor that stands for the function. A function without such a
    // sensor keeps these defaults.
    struct Function {
        double minimum = 0;
        double maximum = 255;
        uint8_t gain = 0;
    };

    // Goes from the channel to its source, and from there to the sensor. The entry for index 2 is
    // at 3324 + 1 + 4 = 3329; if it holds source 5, that source is at 21 + 13 * 4 = 73 and its
    // sensor number at 85.
    void importChannel(size_t index) {
        const size_t at = channelsAt + 1 + 2 * index;
        const uint8_t sourceNumber = Bytes::checked(file.byte(at), mostSources);
        const uint8_t rate = file.byte(at + 1);
        const size_t source = sourcesAt + sourceLength * (sourceNumber - 1);
        const uint8_t sensor = Bytes::checked(file.byte(source + nameLength), mostSensors);
        const uint8_t gain = file.byte(sensorAt(sensor) + nameLength);
        // The source goes by its built-in name, which makeSources() gives it too. The name in the
        // file becomes that of the output.
        const std::string& name = legacyChannelNames[sourceNumber - 1];
        channels.push_back({name, rate, gain});
        sensors[sensor].isUsed = true;

        Item& output = append(logger, TID_OUTPUT);
        setInteger(output, VID_ABS_RATE, rate);
        setInteger(output, VID_OUTPUT, 1);
        setLegacyText(output, VID_NAME, file.name(source));
        referToSensor(output, sensor, gain);
        appendReference(output, RID_INPUT, TID_SOURCE, name);
    }

    /// Refers to the channel's sensor, or to a function. A sensor without a multiplier stands for the
    /// function whose number is the sensor's offset.
    void referToSensor(Item& output, uint8_t number, uint8_t gain) {
        const size_t at = sensorAt(number);
        const size_t reals = at + nameLength + 1;
        if (file.real(reals) != 0) return appendReference(output, RID_SENSOR, TID_SCALAR, file.name(at));
        const double function = file.real(reals + 4);
        // Written as a negation so that a NaN fails too. The cast then cuts off the fraction: 10.9
        // means function 10, while 0.5 and 11 throw.
        if (!(function >= 1 && function < mostFunctions + 1)) throw FileError();
        const auto functionNumber = static_cast<uint8_t>(function);
        sensors[number].isFunction = true;
        // If several channels use one function, the range and gain of the last one stay.
        functions[functionNumber] = {file.real(reals + 8), file.real(reals + 12), gain};
        appendReference(output, RID_SENSOR, TID_FUNCTION, file.name(functionAt(functionNumber)));
    }

    // Adds four outputs that don't come from the file's channels: the status, which formats the
    // raw status as a bit string, and three ECU strings, which share one format and have a source
    // of their own name.
    void makeLoggersOwnOutputs() {
        makeOutput(legacyChannelNames[statusName], TID_BIT_STRING, legacyChannelNames[statusName],
                   legacyChannelNames[rawStatusName]);
        for (size_t at = firstEcuStringName; at < byteStringName; ++at)
            makeOutput(legacyChannelNames[at], TID_COMSTR, legacyChannelNames[byteStringName],
                       legacyChannelNames[at]);
    }

    void makeOutput(const std::string& name, uint16_t formatTid, const std::string& format,
                    const std::string& source) {
        Item& output = append(logger, TID_OUTPUT);
        setInteger(output, VID_OUTPUT, 2);
        setLegacyText(output, VID_NAME, name);
        appendReference(output, RID_SENSOR, formatTid, format);
        appendReference(output, RID_INPUT, TID_SOURCE, source);
    }

    void importSensor(uint8_t number) {
        const size_t at = sensorAt(number);
        const std::string name = file.name(at);
        // An unused sensor is left out only if its name starts with "Sensor"; with another name it
        // stays.
        const bool isUnnamed = !sensors[number].isUsed && name.starts_with("Sensor");
        if (isUnnamed || sensors[number].isFunction) return;
        Item& scalar = append(logger, TID_SCALAR);
        setLegacyText(scalar, VID_NAME, name);
        setInteger(scalar, VID_GAIN, file.byte(at + nameLength));
        size_t real = at + nameLength + 1;
        // These VIDs must stay in the order of the reals in the file.
        for (const uint16_t vid : {VID_MULTIPLIER, VID_OFFSET, VID_MIN, VID_MAX}) {
            setReal(scalar, vid, file.real(real));
            real += 4;
        }
    }

    void importFunction(uint8_t number) {
        constexpr size_t points = 20;
        const size_t at = functionAt(number);
        const size_t inputs = at + nameLength, outputs = inputs + 2 * points, scaleAt = outputs + 2 * points;
        const auto isSet = [&](size_t point) {
            return file.word(inputs + 2 * point) != 0 || file.word(outputs + 2 * point) != 0;
        };
        const std::string name = file.name(at);
        // The second pair decides whether the function has any content, since two zeros can be a
        // real first pair. For the same reason the loop below keeps the first pair whatever it
        // holds, but skips later pairs of zeros.
        if (name.starts_with("Table") || !isSet(1)) return;
        Item& function = append(logger, TID_FUNCTION);
        setLegacyText(function, VID_NAME, name);
        setInteger(function, VID_GAIN, functions[number].gain);
        setReal(function, VID_MIN, functions[number].minimum);
        setReal(function, VID_MAX, functions[number].maximum);
        for (size_t point = 0; point < points; ++point) {
            if (point > 0 && !isSet(point)) continue;
            Item& pair = append(function, TID_FT_IOPAIR);
            setInteger(pair, VID_FTI_WORD, file.word(inputs + 2 * point));
            // Outputs are signed and share one scale: -250 with a scale of 0.5 gives -125.
            setReal(pair, VID_FTO_DOUBLE, file.signedWord(outputs + 2 * point) * file.real(scaleAt));
        }
    }

    void importAddresses() {
        const uint64_t blocks = isSecondGeneration ? 256 : 128;
        for (size_t index = 0; index < channels.size(); ++index) {
            const uint8_t* address = file.take(addressesAt + 3 * index, 3);
            setValue(*logger.findGroup(TID_XQ97RECBLOCK)->items()[index], VID_RECADDR, address, 3);
            // Address 1 2 5 gives (128 + 2 + 21) * 256 + 5 = 38661 in the first generation and
            // (256 + 2 + 21) * 256 + 5 = 71429 in the second.
            channels[index].dataAt = (address[0] * blocks + address[1] + 21) * 256 + address[2];
        }
    }

    void makeSources() {
        // All 120 sources are made, used or not, so each channel's reference has a target. The
        // codes are unsigned and wrap: position 0 gives 0xFFFFFC00, position 119 gives 0xFFFFFCEE.
        for (uint32_t at = 0; at < rawStatusName; ++at) makeSource(at, 2 * at - 1024);
        makeSource(rawStatusName, 55708);
        size_t ecuString = firstEcuStringName;
        for (const uint32_t code : {56279, 56287, 56535}) makeSource(ecuString++, code);
    }

    void makeSource(size_t name, uint32_t code) {
        Item& source = append(logger, TID_SOURCE);
        setLegacyText(source, VID_NAME, legacyChannelNames[name]);
        setInteger(source, VID_COMCODE, code);
    }

    void describeStatus(Item& status) {
        constexpr struct {
            uint16_t mask, priority;
            const char* text;
        } states[] = {{0, 6, "No Card"},
                      {1, 5, "Card In"},
                      {2, 3, "Card Full"},
                      {4, 4, "Card Recording"},
                      {8, 2, "Card Write Protected"},
                      {16, 1, "Setup Failure"}};
        // Must be the name by which makeLoggersOwnOutputs() refers to this format.
        setLegacyText(status, VID_NAME, legacyChannelNames[statusName]);
        for (const auto& state : states) {
            Item& group = append(status, TID_GROUP);
            setInteger(group, VID_BITMASK, state.mask);
            setInteger(group, VID_PRIORITY, state.priority);
            setLegacyText(group, VID_VARSTR, state.text);
        }
    }

    void importRecording() {
        const uint32_t runTime = file.time(runTimeAt);
        setInteger(logger, VID_RUNTIME, runTime);
        for (const Channel& channel : channels) importSamples(channel, runTime);
        for (const Channel& channel : channels) {
            Item& recorded = append(logger, TID_XQ99RECTAB);
            setLegacyText(recorded, VID_NAME, channel.name);
            setInteger(recorded, VID_GAIN, channel.gain);
            setInteger(recorded, VID_ABS_RATE, channel.rate);
        }
        for (uint8_t lap = 0; lap < file.byte(lapsAt); ++lap) importLap(lap);
    }

    void importSamples(const Channel& channel, uint32_t runTime) {
        // importChannel() takes the rate as it is, so it must be tested before it serves as an
        // index.
        if (channel.rate >= std::size(samplePeriods)) throw FileError();
        const uint64_t width = channel.gain ? 1 : 2;
        // Counts the samples at both ends of the run: 10000 ms at code 3, a period of 10 ms, give
        // 1001 samples, or 2002 bytes if the gain is 0.
        const uint64_t samples = runTime / samplePeriods[channel.rate] + 1;
        // Becomes 0 when the address lies past the end of the file, where a plain subtraction
        // would wrap.
        const uint64_t left = link.size() - std::min(link.size(), channel.dataAt);
        // Data that the file cuts short is kept, down to whole samples: with 101 bytes left and a
        // width of 2, 50 samples or 100 bytes remain.
        const auto size = quor::narrow_cast<uint32_t>(width * std::min(samples, left / width));
        std::vector<uint8_t> bytes(size);
        link.read(channel.dataAt, bytes.data(), size);
        Item& data = append(logger, TID_DATA);
        setInteger(data, VID_DATA_SIZE, size);
        setValue(data, VID_DATA, bytes.data(), size);
        setLegacyText(data, VID_NAME, channel.name);
    }

    void importLap(size_t index) {
        const Bytes lap(link, fixedEnd + lapLength * index, lapLength);
        Item& mark = append(logger, TID_LAPMARK);
        // The file counts hundredths of a second: the digits 47 give 470 ms.
        setInteger(mark, VID_MILLISECS, lap.decimal(0) * 10);
        size_t at = 1;
        for (const uint16_t vid : {VID_SECONDS, VID_MINUTES, VID_HOURS, VID_DAYS, VID_MONTH})
            setInteger(mark, vid, lap.decimal(at++));
        const uint32_t year = lap.decimal(6);
        setInteger(mark, VID_YEAR, year < firstYear ? 2000 + year : 1900 + year);
        setInteger(mark, VID_LMCODE, lap.byte(7));
        setInteger(mark, VID_RUNTIME, lap.time(8));
    }

    // Numbers start from 1: sensor 1 is at 1584, sensor 60 at 1584 + 29 * 59 = 3295.
    static size_t sensorAt(uint8_t number) { return sensorsAt + sensorLength * (number - 1); }
    static size_t functionAt(uint8_t number) { return functionsAt + functionLength * (number - 1); }

    const FileLink& link;
    const Bytes file; ///< the part of the file in which every field has a fixed place
    const bool isSecondGeneration;
    Item& logger;
    std::vector<Channel> channels;
    std::array<Sensor, mostSensors + 1> sensors;       ///< by number
    std::array<Function, mostFunctions + 1> functions; ///< by number
};

} // namespace

bool isLegacyLoggerFile(uint16_t fileType) {
    return fileType == VM5_FILE_TYPE_LOGGER_SETUP_1 || fileType == VM5_FILE_TYPE_LOGGER_SETUP_2 ||
           fileType == VM5_FILE_TYPE_LOGGER_DATA_1 || fileType == VM5_FILE_TYPE_LOGGER_DATA_2;
}

// Once the constructor has replaced the root, a FileError leaves the session with the partly built
// new tree, not the old one.
void importLegacyLoggerFile(TreeSession& session, const FileLink& link) {
    Importer(session, link).import();
}

} // namespace Velmora5
