/*
 * Writes an object's values as text and reads such text back into raw numbers. Both directions
 * first try the special forms, which are enumerations, booleans, communication codes and pin
 * tables, and treat the value as a number if none applies. For numbers, textOfRaw converts to the
 * physical value, and then a user scalar's format, the object's own format, the decimals or the
 * display base decides the text. textOfPhysical formats a number directly where it can and
 * otherwise goes through the raw number. Text that can't be read gives an empty optional or an
 * empty number.
 */
#include "ecu/model/value_text.h"

#include <algorithm>
#include <cmath>

#include "ecu/model/com_code_resolver.h"
#include "ecu/model/com_type.h"
#include "ecu/model/enumeration.h"
#include "ecu/model/qin.h"
#include "ecu/model/user_scalar.h"
#include "framework/base/numbers.h"
#include "framework/base/tagged_number_text.h"
#include "framework/base/translate.h"

namespace quorcom {

namespace {

String textWithDecimals(const ComType& object, const TaggedNumber& value, const Dimensions& position,
                        int decimals, const ICalibration* calibration) {
    if (!value.isFloating()) return quor::integerText(value, 10);
    if (decimals == automaticDecimals && object.kind() == ItemKind::Option) {
        // An option's decimals follow from its resolution at this very value, and resolution()
        // takes a raw number, so the value is converted back first.
        const TaggedNumber raw = object.toRaw(value, position, calibration);
        decimals = decimalsForResolution(object.resolution(raw, position, calibration).toDouble());
    } else if (decimals == automaticDecimals) {
        decimals = object.decimals(calibration);
    }
    return quor::formatDouble(value.toDouble(), 'f', decimals);
}

/// True if neither a user scalar nor a format nor fractions affect the texts of the object.
bool isShownPlainly(const ComType& object, const ICalibration* calibration) {
    return !object.activeUserScalar(calibration) && !object.displayFormatter() &&
           !object.keepsFraction(calibration);
}

String formattedText(const ComType& object, const TaggedNumber& value, const Dimensions& position,
                     int decimals, const ICalibration* calibration) {
    const UserScalar* const scalar = object.activeUserScalar(calibration);
    // The user scalar's format comes before the object's own, because the value is already in the
    // user scalar's units.
    if (scalar && scalar->hasFormat()) return scalar->formatValue(value);
    if (object.displayFormatter()) return object.displayFormatter()->format(value);
    if (scalar && !scalar->keepsFraction(calibration)) return wholeNumberText(value);
    return textWithDecimals(object, value, position, decimals, calibration);
}

String textInBase(const ComType& object, const TaggedNumber& value) {
    if (object.displayBase == DisplayBase::Decimal) return wholeNumberText(value);
    if (object.displayBase > DisplayBase::Binary) return quor::translate("Error");
    // Keeps the size of the type but drops its sign, so that -1 in a signed byte is written as FF
    // and not as a negative number.
    const auto unsignedType = TaggedNumber::Tag(object.layout().type() & TaggedNumber::sizeMask);
    const TaggedNumber bits =
        object.layout().isFloating() ? value : roundTaggedNumber(value).convertedTo(unsignedType);
    return quor::integerText(bits, object.displayBase == DisplayBase::Hexadecimal ? 16 : 2);
}

std::optional<String> textOfComCode(const ComType& object, const TaggedNumber& raw) {
    if (raw.payload == 0) return quor::translate("Not Set");
    const quor::EcuComCode code = object.comCodeOf(raw);
    if (code.isShort()) return quor::integerText({raw.payload, object.comCodeType()}, 16);
    // Without a text here, textOfRaw goes on and shows the code by a pin table or as a number.
    if (!object.definition()) return std::nullopt;
    ResolvedComCode resolved = resolveCode(code, *object.definition());
    if (resolved.packs.empty()) return std::nullopt;
    // Several objects can match the same code. The last target is moved to the front, so that the
    // text begins with it if it is among them.
    resolved.moveToFront(object.lastComCodeTarget());
    return resolved.text();
}

const EcuObject* objectNamed(const Qin& definition, const String& name) {
    // The order decides if objects of different kinds have the same name: a parameter is found
    // before an option, and so on.
    for (const ItemKind kind :
         {ItemKind::Parameter, ItemKind::Option, ItemKind::Table, ItemKind::Map, ItemKind::String})
        if (const QinItem* const item = definition.findObject(kind, name)) return item->as<EcuObject>();
    return nullptr;
}

/// Returns the communication code of the bytes, or nothing if this type has no code for them.
std::optional<TaggedNumber> packedComCode(const DataRef& range, TaggedNumber::Tag type) {
    quor::EcuComCode code{range.address};
    if (type == TaggedNumber::None || !code.setSize(range.size)) return std::nullopt;
    const TaggedNumber packed = TaggedNumber(code.to32(), TaggedNumber::ComCode32).convertedTo(type);
    // Converting to a smaller type can lose part of the address or size. The code is therefore
    // unpacked again and accepted only if it gives the same range.
    return DataRef::fromComCode(packed.toComCode()) == range ? std::optional(packed) : std::nullopt;
}

TaggedNumber rawOfTruth(const ComType& object, const String& text, const ICalibration* calibration) {
    if (text.empty()) return {};
    const String lowered = text.lower();
    // Text that isn't recognized as off counts as on. Its first letter is enough for words such as
    // "no".
    const bool saysOff =
        lowered == "off" || text == quor::translate("OFF") || lowered[0] == 'n' || lowered[0] == '0';
    // This has to agree with textOfRaw, which swaps ON and OFF for a negative scale under the same
    // conditions.
    const bool isInverted = object.scaleValue() < 0 && isShownPlainly(object, calibration);
    // "off" gives 0 normally, but the layout's truth value if the object is inverted. "on" gives
    // the opposite in both cases.
    return saysOff == isInverted ? object.layout().truth() : TaggedNumber(0, object.layout().type());
}

/// Returns the raw number whose bits are given by a hexadecimal or binary text, or nothing for other texts.
std::optional<TaggedNumber> numberOfBits(const ComType& object, const String& text) {
    const std::string utf8 = text.toUtf8();
    const auto [base, digits] = quor::detectNumberBase(utf8);
    const auto bits = base == 2 || base == 16 ? quor::parseNumber<uint64_t>(digits, base) : std::nullopt;
    if (!bits) return std::nullopt;
    const TaggedNumber::Tag type = object.layout().type();
    // Bits that don't fit the type are returned as a wider number, not cut off.
    if (*bits > maskOfBytes(type & TaggedNumber::sizeMask)) return *bits;
    const TaggedNumber number(*bits, type);
    // Shifting up and down again copies the sign bit into the unused bits. For a signed byte 56
    // bits are unused, and FF becomes -1.
    const unsigned unused = 64 - 8 * number.byteSize();
    return number.isSigned() ? number << unused >> unused : number;
}

std::optional<TaggedNumber> rawOfNumber(const ComType& object, const String& text, const Dimensions& position,
                                        const ICalibration* calibration) {
    // With a decimal display, a hexadecimal or binary text gives the raw bits themselves. With
    // another display base the object shows physical values in that base, so the text is read as a
    // physical value too.
    if (const auto bits = numberOfBits(object, text))
        return object.displayBase == DisplayBase::Decimal ? *bits
                                                          : object.toRaw(*bits, position, calibration);
    const auto value = quor::parseTaggedNumber(text, object.physicalType(calibration));
    if (!value) return std::nullopt;
    // A double can't hold all digits of such a large integer.
    const TaggedNumber exact = std::abs(value->toDouble()) >= 0x1p53 ? quor::parseTaggedNumber(text) : *value;
    // As a double, 9007199254740993 becomes 9007199254740992. The exact number is used if both are
    // equal as doubles; if they differ, the number read for the physical type counts.
    return object.toRaw(exact.toDouble() == value->toDouble() ? exact : *value, position, calibration);
}

} // namespace

String wholeNumberText(const TaggedNumber& number) {
    if (!number.isFloating()) return quor::integerText(number, 10);
    return quor::formatDouble(roundTaggedNumber(number).toDouble(), 'f', 0);
}

int decimalsForResolution(double resolution) {
    resolution = std::abs(resolution);
    // Written as a negation so that NaN also gives 0 decimals.
    if (!(resolution < 10)) return 0;
    const std::string text = quor::trimTrailingZeros(quor::formatDouble(resolution, 'f', 8)).toUtf8();
    const size_t point = text.find('.');
    if (point == std::string::npos) return 0;
    // Asks for one digit more than the first that isn't 0, but not for more than the text has:
    // 0.0125 gives 3 decimals, 0.05 gives 2.
    const size_t wanted = text.find_first_not_of('0', point + 1) - point + 1;
    // From 1 up, a resolution with a fraction, such as 1.5, gets one decimal.
    return resolution >= 1 ? 1 : int(std::min(wanted, text.size() - point - 1));
}

String textOfRaw(const ComType& object, const TaggedNumber& raw, const Dimensions& position, int decimals,
                 const ICalibration* calibration) {
    if (const Enumeration* const enumeration = object.getEnumeration(calibration))
        return enumeration->textAt(enumeration->indexOf(object.enumerationValueOf(raw, calibration)));
    // A code without a text isn't an error; the cases below handle it.
    if (const auto text = object.isComCode(calibration) ? textOfComCode(object, raw) : std::nullopt)
        return *text;
    if (const PinTable* const pins = object.pinTableFor(calibration))
        return pins->valueText(int(raw.convertedTo(TaggedNumber::Int32).payload));
    const TaggedNumber value = object.toPhysical(raw, position, calibration);
    // The conversion has no result, for example, where a reciprocal would divide by 0.
    if (value.tag == TaggedNumber::None) return quor::translate("Error");
    if (!isShownPlainly(object, calibration))
        return formattedText(object, value, position, decimals, calibration);
    // Raw 0 is OFF, but ON if the scale is negative. Booleans with a user scalar, a format or
    // fractions were already written as numbers above.
    if (object.isBoolean(calibration))
        return quor::translate((raw.payload == 0) != (object.scaleValue() < 0) ? "OFF" : "ON");
    return textInBase(object, value);
}

String textOfPhysical(const ComType& object, const TaggedNumber& value, const Dimensions& position,
                      int decimals, const ICalibration* calibration) {
    // A plain number needs no detour through the raw number, which could round it to what the
    // object can store. Enumerations, codes and pins need the raw number to find their text.
    const bool isNumber = value.tag != TaggedNumber::None && !object.getEnumeration(calibration) &&
                          !object.isComCode(calibration) && !object.pinTableFor(calibration);
    if (isNumber && !isShownPlainly(object, calibration))
        return formattedText(object, value, position, decimals, calibration);
    const TaggedNumber raw = object.toRaw(value, position, calibration);
    if (raw.tag == TaggedNumber::None) return quor::translate("Error");
    return object.rawToText(raw, position, decimals, calibration);
}

String widestTextOf(const ComType& object, int decimals, const ICalibration* calibration) {
    if (const Enumeration* const enumeration = object.getEnumeration(calibration)) {
        if (enumeration->entries.empty()) return "-";
        const auto lengthOf = [](const Enumeration::Entry& entry) { return entry.text.length(); };
        return std::ranges::max_element(enumeration->entries, {}, lengthOf)->text;
    }
    // "OFF" stands for both texts, since "ON" is shorter.
    if (object.isBoolean(calibration)) return quor::translate("OFF");
    const ValueRange range = object.range(defaultPosition, false, calibration);
    if (object.displayFormatter()) return object.displayFormatter()->format(range.maximum);
    const String upper = object.physicalToText(range.maximum, defaultPosition, decimals, calibration);
    const String lower = object.physicalToText(range.minimum, defaultPosition, decimals, calibration);
    // The minimum can need more room than the maximum because of its sign: -100 is longer than
    // 100.
    return lower.length() > upper.length() ? lower : upper;
}

std::optional<TaggedNumber> rawOfText(const ComType& object, const String& text, const Dimensions& position,
                                      const ICalibration* calibration) {
    if (const Enumeration* const enumeration = object.getEnumeration(calibration)) {
        // The enumeration gives its own value for the text, which still has to be turned into the
        // object's raw number.
        const auto value = enumeration->textToRaw(text, position, calibration);
        return value ? std::optional(object.rawOfEnumerationValue(*value, calibration)) : std::nullopt;
    }
    if (object.isBoolean(calibration)) return rawOfTruth(object, text, calibration);
    // The text may be the name of an object, whose address and size then give the code. If there
    // is no such object, the text is tried as a pin or a number.
    if (object.isComCode(calibration) && object.definition())
        if (const EcuObject* const named = objectNamed(*object.definition(), text))
            return packedComCode(named->storage().dataRef, object.comCodeType());
    if (const PinTable* const pins = object.pinTableFor(calibration)) return pins->valueFromText(text);
    return rawOfNumber(object, text, position, calibration);
}

} // namespace quorcom
