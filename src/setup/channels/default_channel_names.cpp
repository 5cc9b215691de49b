/*
 * Numbers new channels by the format of their kind. For each format, it keeps the first number
 * that it hasn't yet found taken, and a set of lower ones that were given up. firstFree() tries
 * the latter first, and asks `isTaken` before it relies on either.
 */
#include "setup/channels/default_channel_names.h"

#include <algorithm>

#include "framework/base/characters.h"
#include "framework/base/translate.h"

using quor::String;
using quor::translate;

namespace {

const char* nameFormat(ChannelKind kind) {
    switch (kind) {
        case ChannelKind::Text:
            return "Text %1";
        case ChannelKind::Logic:
            return "Logic %1";
        case ChannelKind::Notification:
            return "Notification %1";
        case ChannelKind::BitmapSelector:
            return "Selector %1";
        case ChannelKind::ColourGradient:
            return "Gradient %1";
        case ChannelKind::Filter:
            return "Filter %1";
        case ChannelKind::Stopwatch:
        case ChannelKind::PerformanceTimer:
            return "Timer %1";
        default:
            return "Channel %1";
    }
}

String nameFormatOf(ChannelKind kind) {
    if (kind < ChannelKind::CanSource1 || kind > ChannelKind::CanSource8) return translate(nameFormat(kind));
    // Needs the CAN kinds to follow each other without gaps: CanSource3 gives port 3 and "CAN3
    // %1".
    const auto port = static_cast<uint32_t>(kind) - static_cast<uint32_t>(ChannelKind::CanSource1) + 1;
    return translate("CAN" + quor::toString(port) + " %1");
}

/// Returns the number that the last digits in a name form, or 0 if there are none.
int lastNumberIn(std::wstring_view name) {
    constexpr int tooLarge = 100'000'000;
    const auto isDigit = [](wchar_t character) { return quor::isDigit(character); };
    int number = 0;
    auto digit = std::find_if(name.rbegin(), name.rend(), isDigit);
    // Goes from the last digit to the left: "Channel 12" gives 2 * 1 + 1 * 10. It stops after
    // eight digits, so that `number` can't overflow.
    for (int weight = 1; digit != name.rend() && isDigit(*digit) && weight < tooLarge; ++digit, weight *= 10)
        number += weight * (*digit - L'0');
    return number;
}

} // namespace

String DefaultChannelNames::firstFree(ChannelKind kind, const std::function<bool(const String&)>& isTaken) {
    const String format = nameFormatOf(kind);
    // Kinds with the same format, such as both timers, share their numbers.
    auto& [next, released] = numbersByFormat[format];
    while (!released.empty() && isTaken(format.arg(*released.begin()))) released.erase(released.begin());
    // The number stays in the set, as the caller may not use the name. The next call asks for it
    // again.
    if (!released.empty()) return format.arg(*released.begin());
    while (isTaken(format.arg(next))) ++next;
    return format.arg(next);
}

void DefaultChannelNames::release(const String& name) {
    const int number = lastNumberIn(name.view());
    // The name isn't matched with the format: "Text 3" releases 3 for each format that has got
    // beyond it. That only costs a question, since firstFree() checks whether it is taken.
    for (auto& [format, numbers] : numbersByFormat)
        if (number > 0 && number < numbers.next) numbers.released.insert(number);
}
