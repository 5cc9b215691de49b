/*
 * Builds logger files byte by byte in memory, opens them through the VM5 interface and checks the
 * item tree that results. recording() takes a LoggerFile full of default names and overwrites what
 * two channels need; later tests damage, cut or extend its result. The positions in LoggerFile,
 * recording() and the tests describe one layout, so a position moved in one place has to move in
 * the others.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <random>
#include <string>
#include <vector>

#include "store/files.h"

namespace {

constexpr uint16_t VID_NAME = 1002;

/// A logger's file. Each field has a fixed place in it.
class LoggerFile {
  public:
    // Bytes not written stay zero, so a new file has no channels and no laps. Sensors and tables
    // count from 1: the first sensor is at 1555 + 29 = 1584, the first table at 3349 + 96 = 3445.
    explicit LoggerFile(const std::string& magic, size_t size = 6000) : bytes(size, '\0') {
        put(0, magic);
        for (int number = 1; number <= 60; ++number)
            put(1555 + 29 * number, "Sensor " + std::to_string(number));
        for (int number = 1; number <= 10; ++number)
            put(3349 + 96 * number, "Table " + std::to_string(number));
    }

    // Replaces as many bytes as the text has, so later positions stay valid. The text must end
    // inside the file, or the string would grow.
    void put(size_t at, const std::string& text) { bytes.replace(at, text.size(), text); }
    void putByte(size_t at, int byte) { bytes[at] = static_cast<char>(byte); }
    // Low byte first: -100 is 0xFF9C and is stored as 9C FF. Addresses and the running time have
    // the high byte first, so they are put as text.
    void putWord(size_t at, int word) { putByte(at, word), putByte(at + 1, word >> 8); }
    void putReals(size_t at, const std::vector<float>& reals) {
        std::memcpy(bytes.data() + at, reals.data(), 4 * reals.size());
    }
    // A source takes 13 bytes, 12 for the name and one for the sensor's number. The name isn't
    // padded, so a shorter one leaves the end of the old one.
    void putSource(int source, const std::string& name, int sensor) {
        put(13 * source + 8, name);
        putByte(13 * source + 20, sensor);
    }
    // The padding wipes out the default name. A name over 12 characters would make its length wrap
    // around. A record takes 12 + 1 + 16 = 29 bytes, and missing reals leave their old bytes.
    void putSensor(int sensor, const std::string& name, int gain, const std::vector<float>& reals) {
        put(1555 + 29 * sensor, name + std::string(12 - name.size(), '\0'));
        putByte(1567 + 29 * sensor, gain);
        putReals(1568 + 29 * sensor, reals);
    }
    void addChannel(int source, int rate, const std::string& address) {
        // The old count is the new channel's index. 60 channels fit, as their pairs then end at
        // 3445, where the first table starts.
        const int index = bytes[3324]++;
        putByte(3325 + 2 * index, source);
        putByte(3326 + 2 * index, rate);
        put(4405 + 3 * index, address);
    }

    std::string bytes;
};

std::string text(VM5_ItemHandle item, uint16_t vid) {
    // Starts empty, so the result is an empty text if the call writes nothing.
    char buffer[256] = "";
    VM5_getUtf8(item, vid, buffer, sizeof buffer);
    return buffer;
}

uint32_t number(VM5_ItemHandle item, uint16_t vid) {
    uint32_t number = 0;
    VM5_getValue(item, vid, &number, sizeof number);
    return number;
}

double real(VM5_ItemHandle item, uint16_t vid) {
    double real = 0;
    VM5_getValue(item, vid, &real, sizeof real);
    return real;
}

/// Returns the names of an item's children with this TID.
std::vector<std::string> names(VM5_ItemHandle item, uint16_t tid) {
    std::vector<std::string> found;
    for (int at = 0; at < VM5_getItemCount(item, tid); ++at)
        found.push_back(text(VM5_getItem(item, tid, at), VID_NAME));
    return found;
}

using Names = std::vector<std::string>;

/// Records two channels: one through a scaled sensor, one through a function.
LoggerFile recording(const std::string& magic = "XQ97 V1.00 data fil") {
    // Samples start at 5376. The 300 bytes after that reach up to 5676, which leaves the second
    // channel 12 bytes from 5664 on.
    LoggerFile file(magic, 5376 + 300);
    file.putSource(33, "Wheel FL   ", 60);
    file.putSensor(60, "Hall", 1, {0.5f, -2, 0, 300});
    file.putSource(120, "Water", 1);
    // A gain of 0 leads to a function instead of a sensor, and the second real is then its number,
    // here 10.
    file.putSensor(1, "NTC", 0, {0, 10, -40, 150});
    file.put(3349 + 960, "Curve\0"); // the tenth function
    // The default name is "Table 10". Without these zeros its end would remain and give "Curve
    // 10".
    file.put(3349 + 960 + 5, std::string(7, '\0'));
    // Inputs start at 3361 and outputs at 3401, two bytes a point. The real at 3441 scales the
    // outputs: -100 * 0.25 = -25.
    file.putWord(3361 + 960, 7), file.putWord(3401 + 960, -100);
    file.putWord(3363 + 960, 8), file.putWord(3403 + 960, 200);
    file.putWord(3367 + 960, 9);
    file.putReals(3441 + 960, {0.25f});
    // Addresses count from 5376: 0x000120 is 288 and gives 5664.
    file.addChannel(33, 3, std::string("\0\0\x04", 3));  // 100 samples a second, from byte 5380 on
    file.addChannel(120, 9, std::string("\0\1\x20", 3)); // one a second, from byte 5664 on
    // The second word covers the high byte of the first, so just the byte 33 remains at 1581. In
    // the other order, the low byte of 1234 would be lost.
    file.putWord(1581, 33), file.putWord(1582, 1234);
    file.put(4598, std::string("\0\0\7\xD0", 4)); // 2000 ms
    return file;
}

} // namespace

TEST(LegacyImport, MakesALoggerOfASetupFile) {
    for (const auto& [magic, type] :
         {std::pair("XQ97 V1.00 STUP FIL", 1), std::pair("XQ98 V2.00 stup fil", 13)}) {
        TestSession session;
        const LoggerFile file(magic);
        ASSERT_EQ(open(session, inMemory(file.bytes, VM5_FILE_KEEP_OPEN)), 0u);
        EXPECT_EQ(VM5_fileType(session), type);
        EXPECT_FALSE(VM5_isStreamed(session));
        VM5_ItemHandle logger = VM5_getItem(session.root(), 2, 0);
        EXPECT_EQ(names(logger, 107),
                  (Names{"Logger Status", "ECU String 1", "ECU String 2", "ECU String 3"}));
        EXPECT_EQ(names(logger, 125), Names{"8 byte string"});
        // The file names 60 sensors and 10 tables, but no channel uses them, so none is brought
        // in.
        EXPECT_EQ(VM5_getItemCount(logger, 101), 0);
        EXPECT_EQ(VM5_getItemCount(logger, 102), 0);
        EXPECT_EQ(VM5_getItemCount(logger, 135), 0);

        const Names sources = names(logger, 100);
        // The file's 120 sources come first, source n at index n - 1, and four more follow.
        ASSERT_EQ(sources.size(), 124u);
        const std::pair<size_t, std::string> someNames[] = {
            {0, "Analogue 1"},          {23, "Analogue 24"},   {24, "Temperature 1"}, {32, "Speed 1"},
            {38, "Distance"},           {39, "CAN 1"},         {79, "Serial 1"},      {99, "Internal 1"},
            {109, "Maths 1"},           {117, "Maths 9"},      {118, "Maths 10 "},    {119, "Maths 11 "},
            {120, "Logger Status Raw"}, {121, "ECU String 1"}, {123, "ECU String 3"}};
        for (const auto& [index, name] : someNames) EXPECT_EQ(sources[index], name);
        const std::pair<int, uint32_t> codes[] = {
            {0, 64512}, {119, 64750}, {120, 55708}, {121, 56279}, {123, 56535}};
        for (const auto& [index, code] : codes)
            EXPECT_EQ(number(VM5_getItem(logger, 100, index), 1015), code);

        VM5_ItemHandle status = VM5_getItem(logger, 120, 0);
        ASSERT_EQ(VM5_getItemCount(status, 110), 6);
        VM5_ItemHandle recording = VM5_getItem(status, 110, 3);
        EXPECT_EQ(text(recording, 1007), "Card Recording");
        EXPECT_EQ(number(recording, 1048), 4u);
        EXPECT_EQ(number(recording, 1054), 4u);
    }
}

TEST(LegacyImport, LeadsChannelsToTheirSensorsFunctionsAndSources) {
    TestSession session;
    ASSERT_EQ(open(session, inMemory(recording().bytes)), 0u);
    VM5_ItemHandle logger = VM5_getItem(session.root(), 2, 0);
    EXPECT_EQ(number(VM5_getItem(logger, 104, 0), 1024), 33u);
    EXPECT_EQ(number(VM5_getItem(logger, 104, 0), 8024), 1234u);
    // The sensor with gain 0 isn't listed, since its channel refers to the function directly.
    EXPECT_EQ(names(logger, 101), Names{"Hall"});
    EXPECT_EQ(names(logger, 102), Names{"Curve"});

    VM5_ItemHandle wheel = VM5_getItem(logger, 107, 0), water = VM5_getItem(logger, 107, 1);
    EXPECT_EQ(text(wheel, VID_NAME), "Wheel FL");
    EXPECT_EQ(number(wheel, 1050), 3u);
    VM5_ItemHandle sensor = VM5_getReference(wheel, 65), function = VM5_getReference(water, 65);
    ASSERT_EQ(sensor, VM5_getItem(logger, 101, 0));
    ASSERT_EQ(function, VM5_getItem(logger, 102, 0));
    EXPECT_EQ(VM5_getReference(wheel, 1), VM5_getItem(logger, 100, 32));
    EXPECT_EQ(VM5_getReference(water, 1), VM5_getItem(logger, 100, 119));
    uint32_t references = 0;
    EXPECT_EQ(VM5_checkIntegrity(session, &references), 0u);
    EXPECT_EQ(references, 12u);

    EXPECT_EQ(number(sensor, 1010), 1u);
    EXPECT_EQ(real(sensor, 1011), 0.5);
    EXPECT_EQ(real(sensor, 1012), -2);
    EXPECT_EQ(real(sensor, 1006), 300);
    EXPECT_EQ(real(function, 1005), -40);
    EXPECT_EQ(real(function, 1006), 150);
    ASSERT_EQ(VM5_getItemCount(function, 108), 3) << "the third point is empty, the fourth has an input";
    EXPECT_EQ(number(VM5_getItem(function, 108, 0), 1025), 7u);
    EXPECT_EQ(real(VM5_getItem(function, 108, 0), 1031), -25);
    EXPECT_EQ(number(VM5_getItem(function, 108, 2), 1025), 9u);
}

TEST(LegacyImport, BringsWhatWasRecorded) {
    LoggerFile file = recording();
    file.putByte(4602, 2);
    // A lap takes 12 bytes. The first eight hold two decimal digits each, so 0x59 means 59; the
    // first of them is multiplied by ten, 99 giving 990. Two words follow, high byte first: 1 *
    // 60000 + 2 = 60002. Year 93 becomes 1993, but 05 becomes 2005.
    file.put(4603, std::string("\x99\x59\x07\x23\x31\x12\x93\x05\0\1\0\2", 12));
    file.put(4615, std::string("\0\0\0\0\1\1\x05\0\0\0\0\0", 12));
    // Gives each byte the low byte of its position, so samples from a wrong place would differ
    // unless it is a multiple of 256 away.
    for (size_t at = 5376; at < file.bytes.size(); ++at) file.putByte(at, static_cast<int>(at));
    TestSession session;
    ASSERT_EQ(open(session, inMemory(file.bytes)), 0u);
    VM5_ItemHandle logger = VM5_getItem(session.root(), 2, 0);
    EXPECT_EQ(number(logger, 1018), 2000u);
    EXPECT_EQ(names(logger, 135), (Names{"Speed 1", "Maths 11 "}));
    EXPECT_EQ(names(logger, 133), (Names{"Speed 1", "Maths 11 "}));

    // 100 samples a second over 2000 ms, plus the one at the start, make 201 samples of one byte.
    std::string samples(201, '\0');
    ASSERT_EQ(VM5_getValue(VM5_getItem(logger, 135, 0), 1063, samples.data(), 201), 201u);
    EXPECT_EQ(samples, file.bytes.substr(5380, 201));
    // The running time gives three samples of two bytes each. The file has enough bytes for them.
    ASSERT_EQ(VM5_getValue(VM5_getItem(logger, 135, 1), 1063, samples.data(), 201), 6u);
    EXPECT_EQ(samples.substr(0, 6), file.bytes.substr(5664, 6));

    VM5_ItemHandle lap = VM5_getItem(logger, 137, 0);
    const std::pair<uint16_t, uint32_t> values[] = {{1067, 990},  {1068, 59}, {1069, 7},
                                                    {1070, 23},   {1071, 31}, {1072, 12},
                                                    {1073, 1993}, {1074, 5},  {1018, 60002}};
    for (const auto& [vid, value] : values) EXPECT_EQ(number(lap, vid), value) << vid;
    EXPECT_EQ(number(VM5_getItem(logger, 137, 1), 1073), 2005u);

    // Leaves five bytes for the second channel, enough for two samples of two bytes. Items are
    // fetched from the root again after each opening.
    file.bytes.resize(5664 + 5);
    ASSERT_EQ(open(session, inMemory(file.bytes)), 0u);
    EXPECT_EQ(VM5_getValueSize(VM5_getItem(VM5_getItem(session.root(), 2, 0), 135, 1), 1063), 4u)
        << "only whole samples";
    ASSERT_EQ(open(session, inMemory(recording("XQ97 V1.00 DATA FIL").bytes)), 0u);
    EXPECT_EQ(VM5_getItemCount(VM5_getItem(session.root(), 2, 0), 135), 0)
        << "DATA in capitals means no recording";
}

TEST(LegacyImport, RefusesDamagedFiles) {
    // An unchanged recording() opens without error, so the one change in each entry causes the
    // refusal. 255 laps would end at 4603 + 255 * 12 = 7663, past the file's 5676 bytes. The
    // function's number is a real, so it can also be a fraction or no number at all.
    const std::pair<const char*, void (*)(LoggerFile&)> faults[] = {
        {"too many channels", [](LoggerFile& file) { file.putByte(3324, 61); }},
        {"source 0", [](LoggerFile& file) { file.putByte(3325, 0); }},
        {"source 121", [](LoggerFile& file) { file.putByte(3325, 121); }},
        {"sensor 0", [](LoggerFile& file) { file.putSource(33, "", 0); }},
        {"sensor 61", [](LoggerFile& file) { file.putSource(33, "", 61); }},
        {"function 0", [](LoggerFile& file) { file.putSensor(1, "", 0, {0, 0.5f}); }},
        {"function 11", [](LoggerFile& file) { file.putSensor(1, "", 0, {0, 11}); }},
        {"no function", [](LoggerFile& file) { file.putSensor(1, "", 0, {0, std::nanf("")}); }},
        {"an unknown rate", [](LoggerFile& file) { file.putByte(3326, 17); }},
        {"laps past the end", [](LoggerFile& file) { file.putByte(4602, 255); }},
        {"an early end", [](LoggerFile& file) { file.bytes.resize(4600); }},
    };
    for (const auto& [name, damage] : faults) {
        LoggerFile file = recording();
        damage(file);
        TestSession session;
        EXPECT_EQ(open(session, inMemory(file.bytes)), 1u) << name;
    }
}

// Any file is either opened or refused, whatever bytes it has.
TEST(LegacyImport, SurvivesAnyCutAndAnyByte) {
    const LoggerFile whole = recording();
    TestSession session;
    // Each cut keeps the 19 bytes of the magic, so the file still starts as a logger's file does.
    for (size_t length = 19; length < whole.bytes.size(); length += 7)
        EXPECT_LE(open(session, inMemory(whole.bytes.substr(0, length))), 1u) << length;
    std::mt19937 random(3);
    for (int round = 0; round < 1000; ++round) {
        // Starts from the whole file, so changes don't add up over the rounds. Positions run from
        // 19 to 5418, which spares the magic and includes the first samples.
        LoggerFile file = whole;
        for (int change = 0; change < 5; ++change)
            file.putByte(19 + random() % 5400, static_cast<int>(random()));
        EXPECT_LE(open(session, inMemory(file.bytes)), 1u) << round;
    }
}
