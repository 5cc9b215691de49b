/*
 * Copies values between a log's items and the objects that stand for them, mostly with one list of
 * fields for both directions. The caller makes an `ItemFields` that reads or writes, and passes it
 * to the function for its kind of item. Where the directions differ, as for inputs and bit fields,
 * `isReading` chooses between a read and a write function. Reading an input is a chain in which
 * later steps overrule earlier ones, so their order matters. The logger's type decides which
 * values are used and what they mean. Protected CAN ids and bit fields are read, but not written
 * back.
 */
#include "logdata/stf/item_fields.h"

#include <algorithm>

#include "logdata/stf/file.h"
#include "setup/store/ids.h"
#include "setup/store/item_uuid.h"

namespace qtr::stf {

namespace {

constexpr CanIdPlace logCanId{VID_CANCODE, VID_EXT_CAN_CODE, true, false};
// `readInputId` reads this place, and nothing here writes to it.
constexpr CanIdPlace protectedLogCanId{VID_PROTECTED_CANCODE, VID_PROTECTED_EXT_CAN_CODE, true, false};

bool isOneOf(uint16_t loggerType, std::initializer_list<uint16_t> types) {
    return std::ranges::count(types, loggerType) != 0;
}

// ---- Inputs

bool isMarkedByPosition(uint16_t loggerType) {
    return isOneOf(loggerType, {EQUIP_XQ99, EQUIP_XQ39, EQUIP_XQ99P});
}

/// Sets the kind of an input by its index, for loggers where the index determines the kind.
void markByPosition(LoggerInput& input, int32_t index, uint16_t loggerType) {
    // Both bounds are inclusive. The index overrules what was read before: index 40 makes a CAN
    // input, while index 10 clears `isCan` and sets the first mark.
    const auto isIn = [index](int32_t first, int32_t last) { return index >= first && index <= last; };
    if (isMarkedByPosition(loggerType)) {
        input.isCan = isIn(39, 78) || isIn(99, 138);
        input.hasFirstMark = isIn(8, 15);
        input.hasSecondMark = isIn(16, 23);
    }
    // Here the index decides only `isCan`; the marks stay as they were read.
    if (loggerType == EQUIP_XQ99L2) input.isCan = isIn(0, 103);
}

/// True if the CAN code of an input contains settings.
bool hasSettingsAsCanCode(const LoggerInput& input, uint16_t loggerType) {
    // Types 4 and 5 keep settings in the code whatever the flags say. Other types do so only if
    // the input is neither CAN, CCP nor XCP, so these flags must be final before this is called.
    constexpr uint32_t settingsTypes[] = {4, 5};
    const bool hasSettings = std::ranges::count(settingsTypes, input.type) != 0;
    return (isXq99Family(loggerType) || loggerType == EQUIP_XQ99P) &&
           (hasSettings || !(input.isCan || input.isCcp || input.isXcp));
}

// The item's TID decides the type, since `sourceFields` doesn't copy VID_INPUT_TYPE for displays.
// `isCan` must be set before, because it separates types 3 and 5. For other TIDs, the type doesn't
// change.
void readDisplayInputType(const SetupItemAdaptor& item, LoggerInput& input) {
    switch (item.getTid()) {
        case TID_SOURCE:
            input.type = input.isCan ? 3 : 5;
            break;
        case TID_A2D:
            input.type = 1;
            break;
        case TID_SPEED_SSR:
            input.type = 2;
            break;
        case TID_DUDAZ_CAN_SOURCE:
            // Ports 0 and 1 give types 6 and 7. A missing port reads as 255 and, like every port
            // above 1, leaves the type alone.
            if (const auto port = item.getValueOr<uint8_t>(VID_CAN_PORT, 255); port < 2)
                input.type = 6 + port;
            break;
        case TID_UBLOX_GPS_SOURCE:
            input.type = 8;
            break;
    }
}

/// Sets what loggers of this type assume for each type of input.
void adaptInputType(LoggerInput& input, uint16_t loggerType) {
    // Replaces the stored type, and depends on `isCan`, so `readInputId` has to run first.
    if (loggerType == EQUIP_XQ1) input.type = input.isCan ? 0 : 1;
    if (!isOneOf(loggerType, {EQUIP_XQ2, EQUIP_XQ3, EQUIP_TRIXQ3})) return;
    // This is only a default: `readInput` keeps it if the item has no VID_CAN_CHANNEL.
    if (input.type == 2) input.canBus = 1;
    if (input.type != 3) return;
    // Type 3 isn't a CAN input for these loggers, even if `readInputId` has found an id.
    input.isCan = false;
    if (loggerType != EQUIP_XQ2) input.hasFirstMark = true;
}

// Prefers the protected id, except if the plain one is extended and the protected one isn't. A
// protected id marks the input as protected even if the plain id is used. Without an id, `canId`
// and `isCan` don't change.
void readInputId(const SetupItemAdaptor& item, LoggerInput& input, const CanIdPlace& place) {
    auto id = readLogCanId(item, place);
    if (const auto hidden = readLogCanId(item, protectedLogCanId)) {
        if (!id || !id->isExtended() || hidden->isExtended()) id = hidden;
        input.isProtected = true;
    }
    if (!id) return;
    input.canId = int32_t(id->bits());
    input.isCan = true;
}

// Copies in both directions. `fields` must belong to the request's own item, not to the input's.
// `isCcp` must be set before, because only CCP requests have a channel.
void requestFields(ItemFields fields, LoggerInput& input) {
    LoggerInput::Request& request = input.request;
    fields.canId(logCanId, request.canId);
    fields.number<uint32_t>(VID_ADDRESS_32, request.address);
    fields.number<uint32_t>(VID_ADDRESS_EXTENSION, request.addressExtension);
    fields.number<uint8_t>(VID_BYTE_LENGTH, request.byteLength);
    if (input.isCcp) fields.number<int16_t>(VID_IDNUM, request.channel);
}

// If an item has both kinds of request, CCP is used. A request clears `isCan` but not `canId`,
// which `writeInput` still stores, as it treats requested inputs as received.
void readRequest(const SetupItemAdaptor& item, LoggerInput& input) {
    constexpr uint32_t secondBusType = 5;
    input.isCcp = item.itemCount(TID_CCP_TX) != 0;
    input.isXcp = !input.isCcp && item.itemCount(TID_XCP_TX) != 0;
    if (!input.isCcp && !input.isXcp) return;
    input.isCan = false;
    requestFields(ItemFields::reading(item.getItem(input.isCcp ? TID_CCP_TX : TID_XCP_TX, 0)), input);
    // Overrules the bus from VID_CAN_CHANNEL, so that value has to be read before the request.
    if (input.isCcp && input.type == secondBusType) input.canBus = 1;
}

// Later steps overrule earlier ones: first the ids, then what the type implies, the extended
// codes, the request, and at last the index. Displays need only the id and the type from the TID.
void readInput(const SetupItemAdaptor& item, LoggerInput& input, uint16_t loggerType) {
    if (isDisplayLogger(loggerType)) {
        readInputId(item, input, canOutputId);
        return readDisplayInputType(item, input);
    }
    readInputId(item, input, logCanId);
    adaptInputType(input, loggerType);
    // An extended code is enough to make this a CAN input, even if `adaptInputType` has just
    // cleared the flag.
    if (item.hasValue(VID_EXT_CAN_CODE) || item.hasValue(VID_PROTECTED_EXT_CAN_CODE)) input.isCan = true;
    input.canBus = item.getValueOr<uint8_t>(VID_CAN_CHANNEL, input.canBus);
    readRequest(item, input);
    int32_t index = 0;
    // Only the index is needed here, so the returned TID is ignored.
    VM5_getTid(item.storeItem(), &index);
    markByPosition(input, index, loggerType);
    // Comes last because it needs the final flags. It replaces whatever id was found with the
    // plain 16-bit code.
    if (hasSettingsAsCanCode(input, loggerType)) input.canId = item.getValueOr<uint16_t>(VID_CANCODE, 0);
}

// Expects the flags as `readInput` leaves them. The id of a protected input isn't written, because
// `canId` may hold the hidden id, which would then be copied to the unprotected values.
void writeInput(SetupItemAdaptor item, LoggerInput& input, uint16_t loggerType) {
    ItemFields fields = ItemFields::writing(item);
    const bool isReceived = input.isCan || input.isCcp || input.isXcp;
    if (hasSettingsAsCanCode(input, loggerType)) {
        // A code of 0 isn't added: some loggers treat every input that has a code as a CAN input.
        const auto code = uint16_t(std::max(input.canId, 0));
        if (item.getValueOr<uint16_t>(VID_CANCODE, 0) != code) item.insertValueT<uint16_t>(VID_CANCODE, code);
    } else if (isReceived && !input.isProtected) {
        fields.canId(isDisplayLogger(loggerType) ? canOutputId : logCanId, input.canId);
    }
    if (isDisplayLogger(loggerType) || !isReceived) return;
    fields.number<uint8_t>(VID_CAN_CHANNEL, input.canBus);
    if (input.isProtected || input.isCan) return;
    const uint16_t tid = input.isCcp ? TID_CCP_TX : TID_XCP_TX;
    // An input that has only now become a CCP or XCP input has no request item yet, and
    // `requestFields` needs one to fill.
    if (item.itemCount(tid) == 0) item.appendItem(tid);
    requestFields(ItemFields::writing(item.getItem(tid, 0)), input);
}

// ---- Outputs

void unitFields(ItemFields& fields, LogChannelFields& info) {
    // The item stores text but the member holds units, so both directions go through this copy. If
    // the item has no text, the current units are converted to text and back.
    quor::String text = info.sourceUnits.toText();
    fields.text(VID_UNITS, text);
    if (fields.isReading) info.setSourceUnits(quor::units::UnitID::fromText(text));
}

// A single protected value marks the whole channel as protected. A missing length or start bit
// becomes 0, whereas a missing type or byte order leaves the layout's own.
void readBitField(const SetupItemAdaptor& item, LogChannelFields& info) {
    // If a value is stored twice, the protected one is used.
    const auto read = [&](uint16_t vid, uint16_t protectedVid) {
        const auto hidden = item.getValueTP<uint8_t>(protectedVid);
        if (hidden) info.input.isProtected = true;
        return hidden ? hidden : item.getValueTP<uint8_t>(vid);
    };
    RawLayout& layout = info.layout;
    layout.bitlength = read(VID_CAN_DBC_LENGTH, VID_PROTECTED_CAN_DBC_LENGTH).value_or(0);
    layout.bitstart = read(VID_CAN_DBC_START_BIT, VID_PROTECTED_CAN_DBC_START_BIT).value_or(0);
    if (const auto type = read(VID_CAN_DBC_DATA_TYPE, VID_PROTECTED_CAN_DBC_DATA_TYPE))
        layout.setValueType(*type);
    if (const auto isLittle = read(VID_LITTLE_ENDIAN, VID_PROTECTED_LITTLE_ENDIAN))
        layout.endian = *isLittle ? Endian::Little : Endian::Big;
}

// Values that aren't given are deleted, so that no old one is read back later.
void writeBitField(SetupItemAdaptor item, const RawLayout& layout) {
    const auto write = [&](uint16_t vid, bool isGiven, uint8_t value) {
        if (isGiven)
            item.changeValueT<uint8_t>(vid, value);
        else
            item.deleteValue(vid);
    };
    write(VID_CAN_DBC_LENGTH, layout.bitlength != 0, layout.bitlength);
    // 0 is a valid start bit, so the length decides here too: length 8 at bit 0 stores 8 and 0,
    // while length 0 deletes both values.
    write(VID_CAN_DBC_START_BIT, layout.bitlength != 0, layout.bitstart);
    write(VID_CAN_DBC_DATA_TYPE, layout.valueType().has_value(), layout.valueType().value_or(0));
    // A byte order that isn't given must be deleted, since a stored 0 reads back as big endian.
    write(VID_LITTLE_ENDIAN, layout.endian != Endian::NotGiven, layout.endian != Endian::Big);
}

void bitFields(ItemFields& fields, LogChannelFields& info) {
    // The layout may hold values that were read from the protected ones. Writing them would copy
    // them to the plain ones.
    if (!fields.isReading && info.input.isProtected) return;
    fields.numberUnless<uint32_t>(0, VID_BYTE_MASK, info.layout.byteSelect);
    fields.numberUnless<uint64_t>(ValueLayout::noSwizzle, VID_SHUFFLE_VEC_64, info.layout.swizzle);
    fields.numberUnless<uint64_t>(0, VID_BITMASK_64, info.layout.bitmask);
    fields.numberUnless<int16_t>(0, VID_BIT_SHIFT, info.layout.bitshift);
    if (fields.isReading)
        readBitField(fields.item, info);
    else
        writeBitField(fields.item, info.layout);
}

// ---- Options

void xq1Fields(ItemFields& fields, LoggerOptions& options) {
    fields.flag(VID_BOOL, options.optionFlag);
    // `canId` needs a signed member, in which a negative number means no identifier. An unsigned
    // 0xFFFFFFFF becomes -1 here, and so deletes the stored id.
    auto canOutput = int32_t(options.canOutputId);
    fields.canId(canOutputId, canOutput);
    options.canOutputId = uint32_t(canOutput);
    fields.number<uint8_t>(VID_SERIAL_TYPE, options.settingA);
    fields.number<uint32_t>(VID_TELE_BAUD, options.telemetryBaud);
    fields.number<uint8_t>(VID_TELE_SIZE, options.settingC);
    fields.number<uint8_t>(VID_CAN_TIM_0, options.buses[0].timing0);
    fields.number<uint8_t>(VID_CAN_TIM_1, options.buses[0].timing1);
    fields.number<uint8_t>(VID_CAN2_TIM_0, options.buses[1].timing0);
    fields.number<uint8_t>(VID_CAN2_TIM_1, options.buses[1].timing1);
    fields.flag(VID_CAN_LITTLEEND, options.buses[0].isLittleEndian);
    fields.flag(VID_CAN2_LITTLEEND, options.buses[1].isLittleEndian);
    fields.flag(VID_CAN_OUTPUT_INTERNALS, options.outputsInternals);
    fields.flag(VID_USE_AIM_BEACON, options.usesOutsideBeacon);
    fields.flag(VID_USE_GPS_CAN_BEACON, options.usesGpsCanBeacon);
    fields.number<uint16_t>(VID_BEACON_MASK, options.beaconMask);
    fields.flag(VID_CAN_LISTEN_ONLY, options.listensOnly);
    // Packs two bytes into one number: high 2 and low 3 give 0x0203, which is 515. If the item has
    // no value when reading, the packed members are just split again.
    auto bridge = uint32_t(options.bridgeHigh) << 8 | uint8_t(options.bridgeLow);
    fields.number<uint32_t>(VID_BRIDGE_MODE, bridge);
    options.bridgeLow = int32_t(bridge & 0xFF);
    options.bridgeHigh = int32_t(bridge >> 8 & 0xFF);
}

void xq99Fields(ItemFields& fields, LoggerOptions& options) {
    // For these loggers, `timing0` only tells whether the bus is on: 1 is on, and all else counts
    // as off and becomes 0 below.
    bool isFirstBusOn = options.buses[0].timing0 == 1, isSecondBusOn = options.buses[1].timing0 == 1;
    bool areOptionsOff = !options.areOptionsOn;
    // Bit 7 is stored inverted: it is set if the options are off. With the first bus, `optionFlag`
    // and the options on, the number is 1 + 4 = 5. Writing keeps bits 4 to 6 as stored. On other
    // items, `writeRate` uses the same VID for a rate code, so it must not be used on this one.
    fields.bits<uint8_t>(
        VID_ABS_RATE, {&isFirstBusOn, &isSecondBusOn, &options.optionFlag, &options.secondOptionFlag, nullptr,
                       nullptr, nullptr, &areOptionsOff});
    options.buses[0].timing0 = isFirstBusOn;
    options.buses[1].timing0 = isSecondBusOn;
    options.areOptionsOn = !areOptionsOff;
    auto& flags = options.optionFlags;
    // The order differs from that of the array: bits 0 and 1 are flags 4 and 5, and bits 2 to 5
    // are flags 0 to 3. Flag 0 alone is thus stored as 4.
    fields.bits<uint32_t>(VID_LOGGER_OPTION_BITS,
                          {&flags[4], &flags[5], &flags[0], &flags[1], &flags[2], &flags[3]});
    fields.number<uint32_t>(VID_CAN0_RATECODE, options.buses[0].rateCode);
    fields.number<uint32_t>(VID_CAN1_RATECODE, options.buses[1].rateCode);
    fields.number<uint32_t>(VID_CAN0_ID, options.buses[0].identifier);
    fields.number<uint32_t>(VID_CAN1_ID, options.buses[1].identifier);
}

} // namespace

// ---- ItemFields

void ItemFields::text(uint16_t vid, quor::String& member) {
    if (isReading) {
        if (const auto stored = item.findString(vid)) member = *stored;
    } else if (member.empty()) {
        item.deleteValue(vid);
    } else if (item.getString(vid) != member) {
        item.setString(vid, member);
    }
}

// A missing UUID leaves the member alone when reading. When writing, it differs from every member,
// so the member's UUID is then always stored.
void ItemFields::guid(quor::Uuid& member) {
    if (isReading)
        member = Velmora5::readUuid(item.storeItem()).value_or(member);
    else if (Velmora5::readUuid(item.storeItem()) != member)
        item.setUtf8(VID_UUID_STR, uuidText(member));
}

void ItemFields::canId(const CanIdPlace& place, int32_t& member) {
    if (isReading) {
        if (const auto id = readLogCanId(item, place)) member = int32_t(id->bits());
    } else if (member < 0) {
        // Both must go, or `readLogCanId` would still find the one that is left.
        item.deleteValue(place.standardVid);
        item.deleteValue(place.extendedVid);
    } else if (const quor::CanId id{uint32_t(member)}; readLogCanId(item, place) != id) {
        writeCanId(item, place, id);
    }
}

std::optional<quor::CanId> readLogCanId(const ValueInterface& item, const CanIdPlace& place) {
    constexpr int unusedBits = 32 - 29;
    // The 29 bits of an extended identifier are stored at the upper end of the 32-bit value, so
    // the lowest 3 bits are dropped: 0x800 gives 0x100.
    if (const auto extended = item.getValueTP<uint32_t>(place.extendedVid))
        return quor::CanId::extended(*extended >> unusedBits);
    return readCanId(item, place);
}

// ---- The items

bool isXq1Family(uint16_t loggerType) {
    return isOneOf(loggerType, {EQUIP_XQ1, EQUIP_XQ2, EQUIP_XQ3, EQUIP_TRIXQ3});
}

// EQUIP_XQ99P isn't included, so it gets no options from `optionFields`. `hasSettingsAsCanCode`
// has to name it separately.
bool isXq99Family(uint16_t loggerType) {
    constexpr uint16_t xq99s = 16;
    return isOneOf(loggerType, {EQUIP_XQ99, EQUIP_XQ99L2, EQUIP_XQ99L1, xq99s});
}

bool isDisplayLogger(uint16_t loggerType) {
    return isOneOf(loggerType, {EQUIP_JW24, EQUIP_FZ10});
}

void logFields(ItemFields& fields, LogFacts& log) {
    fields.number<uint32_t>(VID_RUNTIME, log.runTimeMs);
    // A unit with a 0 in it can't serve to convert rates, so the stored one is kept. Both parts
    // are written together, as one is meaningless without the other.
    if (fields.isReading || (log.baseUnit.numerator != 0 && log.baseUnit.denominator != 0)) {
        fields.number<int64_t>(VID_RATE_64, log.baseUnit.numerator);
        fields.number<int64_t>(VID_RATE_DIVISOR_64, log.baseUnit.denominator);
    }
    fields.numberUnless<bool>(false, VID_IS_ECU_LOG, log.isEcuLog);
    fields.numberUnless<bool>(false, VID_IS_CSV_IMPORT, log.isImported);
    fields.text(VID_FILE_NAME, log.definitionPath);
}

void sourceFields(ItemFields& fields, LogChannelFields& info, uint16_t loggerType) {
    LoggerInput& input = info.input;
    fields.text(VID_NAME, info.name);
    fields.guid(info.guid);
    fields.numberUnless<uint16_t>(0, VID_COMCODE, input.comCode);
    fields.numberUnless<int16_t>(-1, VID_IDNUM, input.loggerChannel);
    // Has to be copied before `readInput`, which reads the type and may replace it.
    if (!isDisplayLogger(loggerType)) fields.number<uint16_t>(VID_INPUT_TYPE, input.type);
    if (fields.isReading)
        readInput(fields.item, input, loggerType);
    else
        writeInput(fields.item, input, loggerType);
    fields.numberUnless<uint8_t>(0, VID_CANMASK, input.canMask);
    // The mere presence of this value has a meaning: when read, it sets the first mark, unless the
    // index decides the marks. So a 0 is written only if the item already has the value, and is
    // never added.
    const bool hasPullUp = fields.item.hasValue(VID_PULLUP);
    if (hasPullUp || input.pullUp != 0) fields.number<uint8_t>(VID_PULLUP, input.pullUp);
    if (fields.isReading && hasPullUp && !isMarkedByPosition(loggerType)) input.hasFirstMark = true;
    fields.numberUnless<uint32_t>(0, VID_BYTE_MASK, info.layout.byteSelect);
    fields.numberUnless<uint64_t>(ValueLayout::noSwizzle, VID_SHUFFLE_VEC_64, info.layout.swizzle);
    fields.numberUnless<int16_t>(0, VID_POS, input.position);
}

void recordFields(ItemFields& fields, Source& source) {
    fields.text(VID_NAME, source.info->name);
    fields.number<uint8_t>(VID_GAIN, source.info->input.gainCode);
    // `noStorageType` stands for an unknown type, and deletes the value when written.
    fields.numberUnless<uint8_t>(Source::noStorageType, VID_DATA_TYPE, source.recordedStorageType);
}

void outputFields(ItemFields& fields, LogChannelFields& info) {
    fields.text(VID_NAME, info.name);
    fields.number<uint16_t>(VID_OUTPUT, info.outputKind);
    unitFields(fields, info);
    fields.guid(info.guid);
    fields.text(VID_FORMAT, info.format);
    fields.number<uint8_t>(VID_INTERPOLATE, info.interpolation);
    fields.text(VID_CANSPEC, info.canspec);
    fields.text(VID_COMMENT, info.comment);
    fields.number<int16_t>(VID_ZERO_TRIGGER_INDEX, info.zeroTriggerIndex);
    // For a protected channel, only this step writes nothing; the name, units and other values
    // above are still stored.
    bitFields(fields, info);
}

void mathsFields(ItemFields& fields, LogChannelFields& info) {
    fields.text(VID_NAME, info.name);
    unitFields(fields, info);
    fields.text(VID_LONG_VARSTR, info.script);
    fields.guid(info.guid);
    fields.flag(VID_AUTO, info.autoRange);
    // The limits are copied even if `autoRange` is on, so they aren't lost while it is.
    fields.number<double>(VID_LOW, info.minimum);
    fields.number<double>(VID_HIGH, info.maximum);
}

// For a logger of neither family, this copies nothing, and the options keep their values.
void optionFields(ItemFields& fields, LoggerOptions& options, uint16_t loggerType) {
    if (isXq1Family(loggerType)) xq1Fields(fields, options);
    if (isXq99Family(loggerType)) xq99Fields(fields, options);
}

void conditionFields(ItemFields& fields, LoggerCondition& condition) {
    fields.number<uint8_t>(VID_COMPARATOR, condition.comparator);
    fields.number<double>(VID_DOUBLE, condition.threshold);
    // Unlike the mask of an output, a mask of 0 is stored here and not deleted.
    fields.number<uint64_t>(VID_BITMASK_64, condition.bitMask);
}

} // namespace qtr::stf
