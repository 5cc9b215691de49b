/*
 * Turns a CAN bit timing into four texts and back. Both directions keep the order of
 * CanTimingTexts, and a mistake names its text by the same position. Checking stops at the first
 * wrong text, so a later mistake is reported only once the earlier ones are corrected.
 */
#include "can/ports/can_timing_texts.h"

#include <charconv>

#include "can/ports/can_port_settings.h"
#include "framework/base/translate.h"

namespace {

constexpr uint64_t highestTypedDataBitRate = 20'000'000;

/// Returns the number in a text; empty if the text is no number.
template <class Number>
std::optional<Number> typedTimingNumber(const quor::String& text) {
    const std::string digits = quor::String::fromTrimmed(text).toUtf8();
    const char* const end = digits.data() + digits.size();
    Number number = {};
    const auto result = std::from_chars(digits.data(), end, number);
    // The number must use up the whole text. "87,5" stops at the comma and is refused, as are an
    // empty text, a leading plus sign and a number too large for the type.
    return result.ec == std::errc() && result.ptr == end ? std::optional(number) : std::nullopt;
}

} // namespace

CanTimingTexts formatCanTiming(const quor::CanBitTiming& timing) {
    using quor::toString;
    return {toString(timing.nominalBitRate), toString(timing.dataBitRate),
            toString(timing.nominalSamplePoint), toString(timing.dataSamplePoint)};
}

std::variant<quor::CanBitTiming, CanTimingMistake> parseCanTiming(const CanTimingTexts& texts) {
    using quor::translate;
    // An unreadable text becomes 0, which the range check refuses too.
    const uint64_t nominal = typedTimingNumber<uint64_t>(texts[0]).value_or(0);
    if (nominal < 1 || nominal > highestNominalBitRate)
        return CanTimingMistake{
            0, translate("Enter a nominal bitrate from 1 to 1000000 bit/s, using decimal whole numbers.")};
    // Here 0 is a valid entry, so an unreadable text must stay distinct from it. With a nominal
    // rate of 500000, 0 and 2000000 pass, but 250000 doesn't.
    const auto data = typedTimingNumber<uint64_t>(texts[1]);
    if (!data || *data > highestTypedDataBitRate || (*data != 0 && *data < nominal))
        return CanTimingMistake{
            1, translate("Enter 0 for classic CAN, or an FD data bitrate from the nominal bitrate to "
                         "20000000 bit/s. Check adapter support.")};

    // from_chars also accepts "nan" and "inf". Both fail here, as comparisons with NaN are false.
    const auto isPercentage = [](double value) { return value > 0 && value < 100; };
    const double nominalPoint = typedTimingNumber<double>(texts[2]).value_or(0);
    if (!isPercentage(nominalPoint))
        return CanTimingMistake{
            2, translate("Enter a nominal sample point greater than 0 and less than 100 percent (for "
                         "example 87.5).")};
    const double dataPoint = typedTimingNumber<double>(texts[3]).value_or(0);
    if (!isPercentage(dataPoint))
        return CanTimingMistake{
            3, translate("Enter an FD data sample point greater than 0 and less than 100 percent (for "
                         "example 80).")};
    return quor::CanBitTiming{nominal, *data, nominalPoint, dataPoint};
}
