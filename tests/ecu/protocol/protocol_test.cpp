/*
 * Checks the frames that the protocols exchange with the ECU. Commands are encoded and compared
 * with frames in hexadecimal, and their responses are matched against right and wrong answers.
 * Other tests parse frames, trim sizes to what one frame can carry and compare a checksum with
 * Python's. The last one stores a connection in archives of two versions and reads it back.
 */
#include "ecu/protocol/protocol.h"

#include <cstdlib>
#include <random>

#include <gtest/gtest.h>

#include "ecu/archive/qin_archive.h"
#include "ecu/protocol/connection.h"
#include "framework/base/hex.h"

using namespace quorcom;
using namespace std::string_literals;
using enum CommandCode;

namespace {

const ProtocolSettings simple = ProtocolSettings::of(ProtocolType::Quor13bit);
const ProtocolSettings extended = ProtocolSettings::of(ProtocolType::QuorExtended);

// Needs an even number of digits, all of them hexadecimal, since pairs are taken without a check.
Frame frameOf(std::string_view digits) {
    Frame frame;
    for (size_t place = 0; place < digits.size(); place += 2)
        frame.push_back(*quor::hexPairToByte(digits[place], digits[place + 1]));
    return frame;
}

} // namespace

TEST(Protocols, EncodeRequestsAndKnowTheirResponses) {
    // Without a wrong response, the protocol is expected to have no matcher, and only the length
    // of the response is checked.
    struct Case {
        ProtocolSettings settings;
        ProtocolCommand command;
        const char *request, *response, *wrongResponse;
    };
    // A short frame joins the command with 13 bits of address: 0xE000 and 0x1234 give f234 for two
    // bytes, 0xC000 and 5 give c005 for one. The extended protocol takes the longer frame as soon
    // as a byte lies beyond 8191, so two bytes at 8191 need it already. Its last byte is the XOR
    // of the others: 21 ^ 01 ^ 00 ^ 11 ^ 22 = 13, and the response to that write repeats this 13.
    // A block's sum keeps its low byte: 1 + 2 + 255 = 258 gives 02.
    const Case cases[] = {
        {simple, {Read, {0x1234, 2}}, "f234", "f234aabb", "f235aabb"},
        {simple, {Read, {0x2005, 1}}, "c005", "c0050012", "ffffffff"},
        {simple, {Write, {5, 1}, {0xAB}}, "800500ab", "800500ab", "800500ac"},
        {extended, {Read, {8191, 1}}, "dfff", "dfff0012", "deff0012"},
        {extended, {Read, {8192, 1}}, "302000", "3020000111", "3020000112"},
        {extended, {Read, {8191, 2}}, "311fff", "311fff0000d1", "311fff000000d1"},
        {{ProtocolType::QuorExtended, 2, 1, false}, {Read, {1, 1}}, "300001", "3000010031", "3000020032"},
        {extended, {Write, {0x100, 2}, {0x11, 0x22}}, "210100112213", "21010013", "21010014"},
        {extended,
         {.code = Write, .range = {0x100, 2}, .data = {0x11, 0x22}, .forceShortFrame = true},
         "a1001122",
         "a1001122",
         "a100"},
        {simple, {Select, {0x25, 2}}, "65", "650102", "660102"},
        {simple, {ControlL}, "4c", "4c000000", "ffffffff"},
        {simple, {ControlBackslash, {0, 0x123456}}, "5c123456", "5c123456", "5c123457"},
        {simple, {LetterZ}, "5a", "5a", "00"},
        {simple, {ReadBlockF, {0, 3}, {}, ProtocolCommand::sumCheck}, "66", "0102ff02", "0102ff03"},
        {simple, {ReadBlockG, {0, 9}, {}, ProtocolCommand::crcCheck}, "47", "31323334353637383929b1", "b1"},
        {simple, {WriteBlock, {0, 3}, {1, 2, 0xFF}, ProtocolCommand::sumCheck}, "0102ff02", "00", nullptr},
        {simple, {LetterS, {0, 4}, {1, 2, 3, 4}}, "5301020304", "", nullptr},
        {simple, {Raw, {}, {9, 8}}, "0908", "", nullptr},
        {extended,
         {.code = Read32, .range = {0x12345678, 2}, .extra = 3U},
         "033112345678",
         "03311234567800003a",
         "03311234567800003b"},
        {extended,
         {.code = Write32, .range = {1, 1}, .data = {7}, .extra = 0U},
         "0200000000010704",
         "02000000000104",
         "02000000000105"},
        {extended,
         {.code = Write32WithoutData, .range = {0x12345678}, .extra = 3U},
         "023f1234567835",
         "023f1234567835",
         "023f12345678"},
    };
    for (const auto& [settings, command, request, response, wrongResponse] : cases) {
        SCOPED_TRACE(request);
        const IProtocol& protocol = settings.protocol();
        const Frame frame = protocol.encodeRequest(settings, command), answer = frameOf(response);
        EXPECT_EQ(quor::toHex(frame), request);
        EXPECT_EQ(protocol.requestLength(settings, command, uint32_t(command.data.size())), frame.size());
        // The first byte of a request has to be enough to tell how many follow.
        EXPECT_EQ(protocol.missingRequestBytes(settings, command, FrameBytes(frame).first(1)),
                  frame.size() - 1);
        // The length of the response is known before its first byte arrives, so a reader can tell
        // how much to wait for.
        EXPECT_EQ(protocol.missingResponseBytes(settings, command, {}), answer.size());
        const ResponseMatcher matches = protocol.responseMatcher(settings, command);
        ASSERT_EQ(matches != nullptr, wrongResponse != nullptr);
        if (!matches) continue;
        EXPECT_TRUE(matches(frame, answer));
        EXPECT_FALSE(matches(frame, frameOf(wrongResponse)));
    }
    // An error response is complete with four bytes, however much data the command asked for.
    EXPECT_EQ(extended.protocol().missingResponseBytes(extended, {Read, {0, 64}}, frameOf("ffffffff")), 0U);
}

TEST(Protocols, RefuseWhatNoFrameTells) {
    // The first three aren't requests. The others have less data than their size, a size that is
    // no power of two, and one that is too large.
    const ProtocolCommand commands[] = {
        {BlockResponse},      {CommandCode(30)},          {FirstFileType},
        {Write, {0, 2}, {1}}, {Write, {0, 3}, {1, 2, 3}}, {Read, {0, 0x10000}}};
    for (const ProtocolCommand& command : commands)
        EXPECT_THROW(extended.protocol().encodeRequest(extended, command), quor::Exception);
    // This command needs its `extra` value, and taking it from an empty `std::any` throws. XCP
    // builds no frame here and returns an empty one.
    EXPECT_THROW(simple.protocol().encodeRequest(simple, {Read32}), std::bad_any_cast);
    EXPECT_EQ(IProtocol::of(ProtocolType::Xcp).encodeRequest({}, {Read}), Frame());
}

TEST(Protocols, ParseFrames) {
    struct Case {
        const char* bytes;
        CommandCode code;
        DataRef range;
        const char* payload;
        uint64_t length;
    };
    // The length is that of the whole frame, even if only its start is there: 21 already tells a
    // write of two bytes and a frame of 4, but no address. Length 0 means that the start doesn't
    // tell yet, as with a header cut off after 8 of its bytes. The payload leaves out checksums
    // and the zero that widens a single byte, so dfff0012 carries only 12.
    const Case cases[] = {
        {"", Unknown, {0}, "", 0},
        {"c5", Read, {}, "", 1},
        {"a234", Write, {0x234, 2}, "", 4},
        {"ffffffff", ErrorResponse, {0}, "", 4},
        {"dfff0012", Read, {0x1FFF}, "12", 4},
        {"f234aabb", Read, {0x1234, 2}, "aabb", 4},
        {"3220000102030416", Read, {0x2000, 4}, "01020304", 8},
        {"21", Write, {DataRef::noAddress, 2}, "", 4},
        {"033112345678aabb00", Read32, {0x12345678, 2}, "aabb", 9},
        {"023f12345678", Write32WithoutData, {0x12345678, 15}, "", 7},
        {"090000000200001000aabb", HeaderWithData, {0x1000, 2}, "aabb", 11},
        {"0900000002000010", Unknown, {0}, "", 0},
        {"4c000000", ControlL, {0}, "4c000000", 4},
        {"4a", ControlJ, {0}, "4a", 4},
        {"5a", Unknown, {0}, "5a", 4},
        {"650102", Select, {0}, "650102", 3},
    };
    for (const auto& [bytes, code, range, payload, length] : cases) {
        const ParsedFrame frame = extended.protocol().parseFrame(frameOf(bytes));
        EXPECT_EQ(std::tuple(frame.command.code, frame.command.range,
                             quor::toHex({frame.payload.data(), frame.payload.size()}), frame.length),
                  std::tuple(code, range, payload, length))
            << bytes;
    }
    // The simple protocol has no frames of this form.
    EXPECT_EQ(simple.protocol().parseFrame(frameOf("3220000102030416")).length, 0U);
}

TEST(Protocols, TrimSizesToOneFrame) {
    // Sets the same limit for reading and writing. The address 0x4000 is beyond 13 bits, so the
    // extended protocol uses its longer frames.
    const auto sizeOf = [](ProtocolSettings settings, CommandCode code, uint32_t size, uint32_t most) {
        settings.maxReadSize = settings.maxWriteSize = most;
        return settings.protocol().normalizedSize(settings, {code, {0x4000, size}});
    };
    // Sizes fall to a power of two: 100 becomes 64, although the limit would allow more.
    EXPECT_EQ(sizeOf(extended, Read, 100, 200), 64U);
    EXPECT_EQ(sizeOf(extended, Write, 100, 8), 8U);
    EXPECT_EQ(sizeOf(extended, Read, 0, 8), 1U);
    EXPECT_EQ(sizeOf(extended, Read, 100000, 200000), 32768U);
    // This command takes neither the limit nor a power of two into account.
    EXPECT_EQ(sizeOf(extended, Read32, 100, 8), 100U);
    // The simple protocol reads two bytes even though the limit is one, while a write below obeys
    // it.
    EXPECT_EQ(sizeOf(simple, Read, 9, 1), 2U);
    EXPECT_EQ(sizeOf(simple, Write, 2, 1), 1U);
}

TEST(Protocols, CheckBlocksAsPythonDoes) {
    // A fixed seed gives the same blocks in every run.
    std::mt19937 random(1);
    std::string frames;
    for (unsigned size = 0; size < 200; ++size) {
        ProtocolCommand command{.code = WriteBlock, .option = ProtocolCommand::crcCheck};
        while (command.data.size() < size) command.data.push_back(uint8_t(random()));
        // The spaces make each frame an argument of its own for the script.
        frames += " " + quor::toHex(simple.protocol().encodeRequest(simple, command));
    }
    // The script recomputes the CRC over all but the last two bytes and compares it with those,
    // high byte first. `any` makes the exit code 1 if one frame differs. The empty block is
    // covered too: its frame is just the start value FFFF.
    const std::string command =
        "python3 -c 'import binascii, sys; sys.exit(any(binascii.crc_hqx(f[:-2], 0xFFFF) != "
        "int.from_bytes(f[-2:], \"big\") for f in map(bytes.fromhex, sys.argv[1:])))'";
    // Needs python3 on the path and a shell that understands single quotes; otherwise the result
    // isn't 0.
    EXPECT_EQ(std::system((command + frames).c_str()), 0);
}

TEST(Protocols, AreKeptWithConnections) {
    Connection connection{"CAN", -7, {"a", "b"}, {ProtocolType::Quor13bit, 8, 4}};
    // The older version has to come last, because its round changes the connection that is
    // compared.
    for (const QinVersion version : {QinVersion::V3_24, QinVersion::V3_23}) {
        QinArchive stored(version);
        int warnings = 0;
        stored.warnings.connect([&](const quor::String&) { ++warnings; });
        connection.serialize(stored);
        // The older format can't hold the protocol and says so with exactly one warning; the newer
        // one stores it silently.
        EXPECT_EQ(warnings, version == QinVersion::V3_23);
        // What was not stored comes back as the default, so the expected connection gets it as
        // well.
        if (warnings != 0) connection.protocol = Connection().protocol;
        QinArchive archive(std::string(stored.contents()), version);
        Connection again;
        again.serialize(archive);
        EXPECT_EQ(again, connection);
    }
    // The suffix `s` keeps the zero bytes, at which a plain C string would end.
    QinArchive unknown("\5\0\0\0\0\0\0\0\0\0\0\0"s);
    EXPECT_THROW(connection.protocol.serialize(unknown), InvalidProtocolException);
}
