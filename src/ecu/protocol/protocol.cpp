#include "ecu/protocol/protocol.h"

#include <algorithm>
#include <bit>
#include <functional>
#include <numeric>

#include "framework/base/translate.h"
#include "framework/services/digests.h"

namespace quorcom {

namespace {

using enum CommandCode;

constexpr uint32_t highestShortAddress = 0x1FFF;
constexpr uint8_t shortFrameBit = 0x80, shortReadBit = 0x40, shortWideBit = 0x20;
constexpr uint8_t longFrameBit = 0x20, longReadBit = 0x10;
constexpr uint8_t write32Mark = 0x02, read32Mark = 0x03, headerMark = 0x08, headerWithDataMark = 0x09;
constexpr uint8_t selectMark = 0x60;
constexpr size_t longHeaderSize = 3, header32Size = 6, plainHeaderSize = 9;
/// Frames contain a size as the exponent of a power of two, in four bits. With addresses of 32 bits, the
/// highest exponent means that there is no data.
constexpr unsigned highestExponent = 15;

constexpr std::pair<CommandCode, uint8_t> commandLetters[] = {
    {ControlL, 'L'}, {ControlBackslash, '\\'}, {ControlX, 'X'},   {ControlH, 'H'},     {ControlN, 'N'},
    {ControlJ, 'J'}, {LetterG, 'G'},           {ReadBlockG, 'G'}, {ReadBlockF, 'f'},   {LetterZ, 'Z'},
    {LetterX, 'X'},  {LetterS, 'S'},           {LetterY, 'Y'},    {OtherLetterY, 'Y'},
};

uint8_t letterOf(CommandCode code) {
    for (const auto& [lettered, letter] : commandLetters)
        if (lettered == code) return letter;
    return 0;
}

bool has32BitFrame(CommandCode code) {
    return code >= Read32 && code <= Write32WithoutData;
}

bool beginsLongFrame(uint8_t first) {
    return (first & 0xE0) == longFrameBit;
}

bool beginsWithError(FrameBytes bytes) {
    return bytes.size() >= 4 && std::ranges::count(bytes.first(4), 0xFF) == 4;
}

unsigned exponentOf(uint32_t size) {
    return unsigned(std::bit_width(std::max(size, 1U))) - 1;
}

uint64_t lackOf(FrameBytes received, uint64_t expected) {
    return expected - std::min<uint64_t>(expected, received.size());
}

// Checksums.

uint8_t xorOf(FrameBytes bytes) {
    return std::accumulate(bytes.begin(), bytes.end(), uint8_t(0), std::bit_xor<uint8_t>());
}

CommandData blockCheck(FrameBytes block, uint8_t option) {
    if (option == ProtocolCommand::sumCheck)
        return {uint8_t(std::accumulate(block.begin(), block.end(), 0U))};
    const uint16_t crc = quor::crc16({reinterpret_cast<const char*>(block.data()), block.size()});
    if (option == ProtocolCommand::crcLowByteCheck) return {uint8_t(crc)};
    if (option == ProtocolCommand::crcCheck) return {uint8_t(crc >> 8), uint8_t(crc)};
    return {};
}

size_t blockCheckSize(uint8_t option) {
    return blockCheck({}, option).size();
}

// Requests.

[[noreturn]] void refuseCommand() {
    throw quor::Exception(quor::translate("Protocol command error"));
}

void appendBigEndian(Frame& frame, uint32_t number, unsigned size) {
    while (size-- > 0) frame.push_back(uint8_t(number >> 8 * size));
}

void appendData(Frame& frame, const CommandData& data) {
    frame.insert(frame.end(), data.begin(), data.end());
}

/// Appends the data and a check byte. The size has to be a power of two, as the header only contains its
/// exponent.
void appendCheckedData(Frame& frame, const ProtocolCommand& command) {
    if (command.data.size() != command.range.size || !std::has_single_bit(command.range.size))
        refuseCommand();
    appendData(frame, command.data);
    frame.push_back(xorOf(frame));
}

Frame encodeShortFrame(const ProtocolCommand& command) {
    const bool isWide = command.range.size == 2;
    Frame frame;
    appendBigEndian(frame, command.range.address & highestShortAddress, 2);
    frame[0] |= shortFrameBit | (command.code == Read ? shortReadBit : 0) | (isWide ? shortWideBit : 0);
    if (command.code == Read) return frame;
    const CommandData& data = command.data;
    if (data.empty()) refuseCommand();
    frame.push_back(isWide && data.size() > 1 ? data[data.size() - 2] : 0);
    frame.push_back(data.back());
    return frame;
}

Frame encodeLongFrame(const ProtocolCommand& command) {
    const unsigned exponent = exponentOf(command.range.size);
    if (exponent > highestExponent) refuseCommand();
    Frame frame{uint8_t(longFrameBit | (command.code == Read ? longReadBit : 0) | exponent)};
    appendBigEndian(frame, command.range.address, 2);
    if (command.code == Write) appendCheckedData(frame, command);
    return frame;
}

Frame encode32BitFrame(const ProtocolCommand& command) {
    const bool hasSize = command.code != Write32WithoutData;
    const unsigned exponent = hasSize ? exponentOf(command.range.size) : highestExponent;
    if (hasSize && exponent >= highestExponent) refuseCommand();
    Frame frame{command.code == Read32 ? read32Mark : write32Mark,
                uint8_t(std::any_cast<unsigned>(command.extra) << 4 | exponent)};
    appendBigEndian(frame, command.range.address, 4);
    if (command.code == Write32) appendCheckedData(frame, command);
    if (!hasSize) frame.push_back(xorOf(frame));
    return frame;
}

Frame encodeOtherFrame(const ProtocolCommand& command) {
    const CommandCode code = command.code;
    if (has32BitFrame(code)) return encode32BitFrame(command);
    if (code == Select) return {uint8_t(selectMark | (command.range.address & 0x1F))};
    if (code >= FirstFileType && code <= LastFileType)
        throw quor::Exception(quor::translate("ECU File type not handled by this version of software"));
    Frame frame;
    if (code != WriteBlock && code != Raw) {
        if (letterOf(code) == 0) refuseCommand();
        frame.push_back(letterOf(code));
    }
    if (code == ControlBackslash || code == ControlX) appendBigEndian(frame, command.range.size, 3);
    if (code == LetterS || code == WriteBlock || code == Raw) appendData(frame, command.data);
    if (code == WriteBlock) appendData(frame, blockCheck(frame, command.option));
    return frame;
}

uint64_t lengthOfRequest(const ProtocolCommand& command, bool isLong, uint64_t dataLength) {
    switch (command.code) {
        case Read:
            return isLong ? longHeaderSize : 2;
        case Write:
            return isLong ? longHeaderSize + dataLength + 1 : 4;
        case Select:
            return 1;
        case ControlBackslash:
        case ControlX:
            return 4;
        case WriteBlock:
            return dataLength + blockCheckSize(command.option);
        case LetterS:
            return dataLength + 1;
        case Read32:
            return header32Size;
        case Write32:
            return header32Size + uint64_t(command.range.size) + 1;
        case Write32WithoutData:
            return header32Size + 1;
        case Raw:
            return command.data.size();
        default:
            return letterOf(command.code) == 0 ? 0 : 1;
    }
}

// Responses.

/// Returns a big-endian number, or `noAddress` if not all of its bytes have been received.
uint32_t bigEndianAt(FrameBytes bytes, size_t offset, size_t size) {
    if (bytes.size() < offset + size) return DataRef::noAddress;
    uint32_t number = 0;
    for (const uint8_t byte : bytes.subspan(offset, size)) number = number << 8 | byte;
    return number;
}

CommandData payloadAt(FrameBytes bytes, size_t offset, size_t size = SIZE_MAX) {
    if (bytes.size() <= offset) return {};
    const FrameBytes payload = bytes.subspan(offset, std::min(size, bytes.size() - offset));
    return {payload.begin(), payload.end()};
}

ParsedFrame parseShortFrame(FrameBytes bytes) {
    const CommandCode code = (bytes[0] & shortReadBit) != 0 ? Read : Write;
    if (bytes.size() == 1) return {{code, {}}, {}, 1};
    if (beginsWithError(bytes)) return {{ErrorResponse}, {}, 4};
    const DataRef range{bigEndianAt(bytes, 0, 2) & highestShortAddress,
                        (bytes[0] & shortWideBit) != 0 ? 2U : 1U};
    return {
        {code, range}, bytes.size() < 4 ? CommandData() : payloadAt(bytes, 4 - range.size, range.size), 4};
}

ParsedFrame parseLongFrame(FrameBytes bytes) {
    const bool isRead = (bytes[0] & longReadBit) != 0;
    const DataRef range{bigEndianAt(bytes, 1, 2), 1U << (bytes[0] & 0x0F)};
    return {{.code = isRead ? Read : Write, .range = range, .forceLongFrame = true},
            payloadAt(bytes, longHeaderSize, range.size),
            longHeaderSize + (isRead ? range.size : 0) + 1};
}

ParsedFrame parse32BitFrame(FrameBytes bytes) {
    ProtocolCommand command{.code = bytes[0] == read32Mark ? Read32 : Write32,
                            .range = {bigEndianAt(bytes, 2, 4), 0},
                            .forceLongFrame = true};
    if (bytes.size() > 1) {
        const unsigned exponent = bytes[1] & 0x0F;
        if (exponent == highestExponent) command.code = Write32WithoutData;
        command.range.size = exponent == highestExponent ? exponent : 1U << exponent;
        command.extra = unsigned(bytes[1] >> 4);
    }
    return {command, payloadAt(bytes, header32Size, command.range.size),
            header32Size + (command.code == Read32 ? command.range.size : 0) + 1};
}

ParsedFrame parseHeaderFrame(FrameBytes bytes) {
    if (bytes.size() < plainHeaderSize) return {};
    const bool hasData = bytes[0] == headerWithDataMark;
    const DataRef range{bigEndianAt(bytes, 5, 4), bigEndianAt(bytes, 1, 4)};
    return {{.code = hasData ? HeaderWithData : Header, .range = range, .forceLongFrame = true},
            hasData ? payloadAt(bytes, plainHeaderSize) : CommandData(),
            plainHeaderSize + uint64_t(range.size)};
}

ParsedFrame parseControlResponse(FrameBytes bytes) {
    if (bytes[0] >= selectMark) return {{Select}, payloadAt(bytes, 0), bytes.size()};
    if (bytes[0] < 0x40) return {{Unknown}, payloadAt(bytes, 0), 0};
    // These three bits distinguish the letters of control commands.
    constexpr uint8_t letterBits = 0x16;
    CommandCode code = Unknown;
    for (const auto& [lettered, letter] : commandLetters)
        if (lettered <= ControlJ && (letter & letterBits) == (bytes[0] & letterBits)) code = lettered;
    return {{code}, payloadAt(bytes, 0), 4};
}

// Matchers.

template <size_t size>
bool sameHeader(FrameBytes request, FrameBytes response) {
    return request.size() >= size && response.size() >= size &&
           std::ranges::equal(request.first(size), response.first(size));
}

bool isEcho(FrameBytes request, FrameBytes response) {
    return std::ranges::equal(request, response);
}

bool isNoError(FrameBytes, FrameBytes response) {
    return response.size() != 4 || !beginsWithError(response);
}

template <uint8_t option>
bool isSoundBlock(FrameBytes, FrameBytes response) {
    const size_t size = blockCheckSize(option);
    return response.size() >= size &&
           std::ranges::equal(blockCheck(response.first(response.size() - size), option),
                              response.last(size));
}

template <size_t headerSize, size_t exponentPlace>
bool answersRead(FrameBytes request, FrameBytes response) {
    return sameHeader<headerSize>(request, response) &&
           response.size() == headerSize + (size_t(1) << (request[exponentPlace] & 0x0F)) + 1 &&
           xorOf(response) == 0;
}

template <size_t headerSize>
bool answersWrite(FrameBytes request, FrameBytes response) {
    return request.size() > headerSize && response.size() > headerSize &&
           sameHeader<headerSize>(request, response) && request.back() == response.back();
}

ResponseMatcher blockMatcher(uint8_t option) {
    if (option == ProtocolCommand::sumCheck) return isSoundBlock<ProtocolCommand::sumCheck>;
    if (option == ProtocolCommand::crcLowByteCheck) return isSoundBlock<ProtocolCommand::crcLowByteCheck>;
    if (option == ProtocolCommand::crcCheck) return isSoundBlock<ProtocolCommand::crcCheck>;
    return nullptr;
}

/// Reads and writes one or two bytes at a time.
class IProtocolQuor13bit : public IProtocol {
  public:
    using IProtocol::IProtocol;

    Frame encodeRequest(const ProtocolSettings&, const ProtocolCommand& command) const override {
        return command.code == Read || command.code == Write ? encodeShortFrame(command)
                                                             : encodeOtherFrame(command);
    }

    ParsedFrame parseFrame(FrameBytes bytes) const override {
        if (bytes.empty()) return {};
        if (bytes[0] >= shortFrameBit) return parseShortFrame(bytes);
        if (bytes[0] == headerMark || bytes[0] == headerWithDataMark) return parseHeaderFrame(bytes);
        return parseControlResponse(bytes);
    }

    uint64_t decodeResponse(ProtocolTransaction& transaction, FrameBytes bytes) const override {
        ParsedFrame frame = parseFrame(bytes);
        transaction.responseData = std::move(frame.payload);
        return frame.length;
    }

    uint64_t responseLength(const ProtocolSettings& settings, const ProtocolCommand& command) const override {
        const uint64_t size = command.range.size;
        switch (command.code) {
            case Read:
                return usesLongFrame(settings, command) ? longHeaderSize + size + 1 : 4;
            case Write:
                return command.option == ProtocolCommand::withoutResponse ? 0 : 4;
            case Select:
                return size + 1;
            case ReadBlockG:
            case ReadBlockF:
            case BlockResponse:
                return size + blockCheckSize(command.option);
            case WriteBlock:
                return 1;
            case LetterS:
                return 0;
            default:
                if (has32BitFrame(command.code))
                    return header32Size + (command.code == Read32 ? size : 0) + 1;
                return isControlCommand(command) ? 4 : letterOf(command.code) == 0 ? 0 : 1;
        }
    }

    uint64_t requestLength(const ProtocolSettings& settings, const ProtocolCommand& command,
                           uint32_t dataLength) const override {
        return lengthOfRequest(command, usesLongFrame(settings, command), dataLength);
    }

    uint64_t missingResponseBytes(const ProtocolSettings& settings, const ProtocolCommand& command,
                                  FrameBytes received) const override {
        return lackOf(received, responseLength(settings, command));
    }

    uint64_t missingRequestBytes(const ProtocolSettings& settings, const ProtocolCommand& command,
                                 FrameBytes received) const override {
        const bool isLong = received.empty() ? usesLongFrame(settings, command) : isLongFrame(received);
        return lackOf(received,
                      lengthOfRequest(command, isLong, command.code == LetterS ? 4 : command.range.size));
    }

    ResponseMatcher responseMatcher(const ProtocolSettings&, const ProtocolCommand& command) const override {
        switch (command.code) {
            case Read:
                return sameHeader<2>;
            case Select:
                return sameHeader<1>;
            case Write:
            case ControlBackslash:
            case ControlX:
            case LetterG:
            case LetterZ:
            case LetterX:
                return isEcho;
            case ReadBlockG:
            case ReadBlockF:
            case BlockResponse:
                return blockMatcher(command.option);
            default:
                return isControlCommand(command) ? isNoError : nullptr;
        }
    }

    uint32_t normalizedSize(const ProtocolSettings& settings, const ProtocolCommand& command) const override {
        if (command.code != Read && command.code != Write) return command.range.size;
        return std::min(command.range.size, command.code == Read || settings.maxWriteSize >= 2 ? 2U : 1U);
    }

    bool isControlCommand(const ProtocolCommand& command) const override {
        return command.code >= Select && command.code <= ControlJ;
    }

  protected:
    virtual bool isLongFrame(FrameBytes) const { return false; }
};

/// Adds long frames for blocks at addresses of 16 bits. Can also read frames with addresses of 32 bits.
class IProtocolQuorExtended : public IProtocolQuor13bit {
  public:
    using IProtocolQuor13bit::IProtocolQuor13bit;

    Frame encodeRequest(const ProtocolSettings& settings, const ProtocolCommand& command) const override {
        const bool isLong =
            usesLongFrame(settings, command) || (!command.forceShortFrame && !command.range.hasAddress());
        return isLong && (command.code == Read || command.code == Write)
                   ? encodeLongFrame(command)
                   : IProtocolQuor13bit::encodeRequest(settings, command);
    }

    ParsedFrame parseFrame(FrameBytes bytes) const override {
        if (isLongFrame(bytes)) return parseLongFrame(bytes);
        if (!bytes.empty() && (bytes[0] == read32Mark || bytes[0] == write32Mark))
            return parse32BitFrame(bytes);
        return IProtocolQuor13bit::parseFrame(bytes);
    }

    uint64_t missingResponseBytes(const ProtocolSettings& settings, const ProtocolCommand& command,
                                  FrameBytes received) const override {
        return beginsWithError(received)
                   ? 0
                   : IProtocolQuor13bit::missingResponseBytes(settings, command, received);
    }

    ResponseMatcher responseMatcher(const ProtocolSettings& settings,
                                    const ProtocolCommand& command) const override {
        if (command.code == Read32) return answersRead<header32Size, 1>;
        if (has32BitFrame(command.code)) return answersWrite<header32Size>;
        if (!usesLongFrame(settings, command)) return IProtocolQuor13bit::responseMatcher(settings, command);
        if (command.code == Read) return answersRead<longHeaderSize, 0>;
        return answersWrite<longHeaderSize>;
    }

    uint32_t normalizedSize(const ProtocolSettings& settings, const ProtocolCommand& command) const override {
        if (has32BitFrame(command.code) || !usesLongFrame(settings, command))
            return IProtocolQuor13bit::normalizedSize(settings, command);
        const uint32_t most = command.code == Read ? settings.maxReadSize : settings.maxWriteSize;
        return 1U << std::min(exponentOf(std::min(command.range.size, most)), highestExponent);
    }

    bool usesLongFrame(const ProtocolSettings& settings, const ProtocolCommand& command) const override {
        if (command.forceShortFrame) return false;
        if (command.forceLongFrame || command.code == Write) return true;
        if (command.code != Read) return false;
        const DataRef& range = command.range;
        const bool isLow = range.size != 0 && uint64_t(range.address) + range.size - 1 <= highestShortAddress;
        return !settings.allowShortFrames || range.size > 2 || (range.hasAddress() && !isLow);
    }

  protected:
    bool isLongFrame(FrameBytes bytes) const override { return !bytes.empty() && beginsLongFrame(bytes[0]); }
};

} // namespace

const IProtocol& IProtocol::of(ProtocolType type) {
    static const IProtocolQuor13bit thirteenBit(highestShortAddress);
    static const IProtocolQuorExtended extended(UINT16_MAX);
    static const IProtocol xcp(UINT32_MAX), invalid(0);
    if (type == ProtocolType::Quor13bit) return thirteenBit;
    if (type == ProtocolType::QuorExtended) return extended;
    return type == ProtocolType::Xcp ? xcp : invalid;
}

} // namespace quorcom
