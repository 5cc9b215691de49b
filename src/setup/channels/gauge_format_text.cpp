/*
 * Keeps a gauge's format text together with the GaugeFormat parsed from it. setText refuses a text
 * that is neither valid nor a placeholder, while readFromItem takes over what an item stores and
 * leaves the parsing to format() and the complaint to reportProblems. For texts that begin with
 * "@", resolvePlaceholder finds a channel's name or units.
 */
#include "setup/channels/gauge_format_text.h"

#include "framework/base/translate.h"
#include "framework/units/unit_system.h"
#include "setup/channels/channel_units.h"
#include "setup/channels/unified_channel.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "widgets/properties/property_errors.h"

using quor::String;

// The reference holds until the text changes. A placeholder would be parsed into an invalid
// format, so ask isPlaceholder() first.
const GaugeFormat& GaugeFormatText::format() const {
    if (!parsed) parsed.emplace(formatText, setup);
    return *parsed;
}

bool GaugeFormatText::setText(const String& text) {
    if (text == formatText) return false;
    std::optional<GaugeFormat> newFormat;
    if (!text.StartsWith(L"@")) {
        newFormat.emplace(text, setup);
        // Throws before a member is changed, so the former text stays in use.
        if (!newFormat->isValid())
            throw quor::PropertyError(
                quor::translate("Invalid Format String\n\n%0").arg(newFormat->errorMessage()));
    }
    formatText = text;
    // Empty for a placeholder, which also drops the format of the former text.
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
    if (format().isValid()) return;
    // Some errors, as in "9x", have no message.
    const String& reason = format().errorMessage();
    checks.addError(
        reason.empty() ? quor::translate("Invalid format text") : quor::translate("Format Text: ") + reason,
        gauge, false);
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
