#include "setup/channels/gauge_format_text.h"

#include <algorithm>
#include <cmath>
#include <cwchar>

#include "framework/base/translate.h"
#include "framework/units/unit_system.h"
#include "setup/channels/channel_units.h"
#include "setup/channels/unified_channel.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "widgets/properties/property_errors.h"

using quor::String;
using quor::units::UnitID;

namespace {

/// What shows a time as other programs write it, such as 0:00.000 or hh:mm:ss; empty for all others.
String formatOfTime(const String& text) {
    const std::wstring_view letters = text.view();
    const auto colons = std::ranges::count(letters, L':');
    if (colons == 0 || letters.find_first_not_of(L"0123456789#hHmMsSfF:.,") != letters.npos) return {};
    if (colons == 1 && letters.find_first_of(L"hH") != letters.npos) return "HM";
    const size_t last = letters.size() - 1, point = std::min(letters.find_first_of(L".,"), last);
    return String(colons > 1 ? "HMs" : "ms") + String("fff").substr(0, last - point);
}

/// What the user may have meant by a text that is no format: a time, or digits as spreadsheets write them,
/// with or without units. Empty where nobody knows.
String similarFormat(const String& text) {
    if (const String time = formatOfTime(text); !time.empty()) return time;
    String digits;
    for (const wchar_t letter : text.view()) {
        if (!std::wcschr(L"-#0123456789.,", letter)) break;
        digits += letter == L',' ? L'.' : letter >= L'0' && letter <= L'9' ? L'#' : letter;
    }
    return digits.find(L'#') != String::npos && GaugeFormat(digits).isValid() ? digits : String();
}

/// What a format does that hardly anybody means by it; empty for all others.
String describeSurprise(const String& text) {
    if (text.length() > 1 && GaugeFormat(text).sampleText() == "BINARY" &&
        !String("binary").StartsWith(text.lower()))
        return quor::translate(
                   "The format \"%0\" stands for a binary number. Units go into a Text beside it.")
            .arg(text);
    if (!text.empty() && text.view().find_first_not_of(L'0') == std::wstring_view::npos)
        return quor::translate(
                   "The format \"%0\" rounds to multiples of %1. Type a # for each digit, or a 9 for one "
                   "with leading zeros.")
            .arg(text)
            .arg("1" + text);
    return {};
}

} // namespace

const GaugeFormat& GaugeFormatText::format() const {
    if (!parsed) parsed.emplace(formatText, setup);
    return *parsed;
}

bool GaugeFormatText::setText(const String& text) {
    if (text == formatText) return false;
    std::optional<GaugeFormat> newFormat;
    if (!text.StartsWith(L"@")) {
        newFormat.emplace(text, setup);
        if (!newFormat->isValid()) {
            const String similar = similarFormat(text);
            const String advice = similar.empty()
                                      ? quor::translate("Type a # for each digit, such as ###.# for 213.4.")
                                      : quor::translate("Type %0 instead.").arg(similar).text();
            throw quor::PropertyError(quor::translate("Invalid Format String\n\n%0\n\n%1")
                                          .arg(newFormat->errorMessage())
                                          .arg(advice));
        }
    }
    formatText = text;
    parsed = std::move(newFormat);
    return true;
}

void GaugeFormatText::readFromItem(const ValueInterface& gauge) {
    const String text = gauge.getString(VID_FORMAT);
    if (text == formatText) return;
    formatText = text;
    parsed.reset();
}

void GaugeFormatText::writeToItem(ValueInterface& gauge) const {
    gauge.setString(VID_FORMAT, formatText);
}

void GaugeFormatText::reportProblems(SetupCheckModel& checks, const quor::RCPtr<SetupItem>& gauge) const {
    if (isPlaceholder()) return;
    const SetupLocation place(gauge, "gauge/formatString");
    if (format().isValid()) {
        if (const String surprise = describeSurprise(formatText); !surprise.empty())
            checks.addWarning(surprise, place, false);
        return;
    }
    const String& reason = format().errorMessage();
    checks.addError(
        reason.empty() ? quor::translate("Invalid format text") : quor::translate("Format Text: ") + reason,
        place, false);
}

String resolvePlaceholder(const String& text, Channel& channel) {
    if (text == "@name") return channel.name();
    if (text != "@units") return "!FORMAT";
    const UnifiedChannel* const family = channel.unifiedChannel();
    return channel.getSetup().getUnitSystem()->abbreviationOf(family ? family->displayUnits()
                                                                     : channel.displayUnits());
}

String resolvePlaceholder(const String& text, const SetupItemAdaptor& channel,
                          const quor::units::UnitSystem& unitSystem) {
    if (text == "@name") return channel.getString(VID_NAME);
    return text == "@units" ? unitSystem.abbreviationOf(getSensorUnits(channel)) : String("!FORMAT");
}
