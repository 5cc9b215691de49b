/*
 * Keeps numbers meaningful that others compare with a channel when the units of that channel
 * change. A `ComparedNumbers` object is made before the change and records the units, the sensor
 * kind and all readers. After the change, `follow` labels the numbers of readers whose units got
 * lost, while `followCount` recalculates them for sensors that count over time. Both compare the
 * recorded state with the present one, so an object made after the change would find no
 * difference.
 */
#include "setup/channels/compared_numbers.h"

#include <algorithm>

#include "framework/base/translate.h"
#include "framework/units/unit_system.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/conversion_numbers.h"
#include "setup/channels/display_names.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/channels/units_over_time.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/store/ids.h"

using quor::units::UnitID;
using quor::units::UnitScaling;

namespace {

/// Of its input as it comes. A shared conversion may ask for those of another quantity.
UnitID takenUnits(UnifiedChannel& channel) {
    // The sensor's own Input Units count only if the source can be converted to them. With a
    // source in mph, Input Units of km/h are taken, but for bar the answer is mph.
    const UnitID taken = channel.inputUnits();
    const UnitID shown = channel.setupChannel() ? channel.setupChannel()->sourceDisplayUnits() : UnitID();
    return taken.isEmpty() || !findUnitsConversion(channel.getSetup(), shown, taken) ? shown : taken;
}

/// In which a value without units is compared. The number behind a text is the input itself.
UnitID comparedUnits(UnifiedChannel& channel) {
    const quor::RCPtr<SetupItem> sensor = channel.sensorItem();
    const bool isText = channel.flags() & ChannelFlag::Text;
    const uint16_t sensorTid = sensor ? sensor->getTid() : 0;
    const bool hasNumbers = sensorTid == TID_SCALAR || sensorTid == TID_FUNCTION || sensorTid == TID_MATHS;
    // Other sensors make values that aren't numbers of the input, so there are no units to name.
    if (!isText && !hasNumbers) return {};
    // Units kept at the sensor apply only if the channel owns it, as a shared sensor can't speak
    // for one channel. A text never uses them.
    const bool mayKeep = !isText && ownsSensor(*channel.item());
    const UnitID kept = mayKeep ? UnitID::fromText(sensor->getString(VID_UNITS_OVERRIDE)) : UnitID();
    return kept.isEmpty() ? takenUnits(channel) : kept;
}

/// The member that others compare with.
quor::RCPtr<SetupItem> comparedItem(UnifiedChannel& channel) {
    // The raw number comes before the converted member, and the channel's own item is the last
    // resort.
    for (const auto member : {UnifiedChannel::Member::Raw, UnifiedChannel::Member::Units})
        if (const SetupChannel* const found = channel.member(member)) return found->item();
    return channel.item();
}

void tellOfCount(UnifiedChannel& channel, const UnitID& former, const UnitID& now) {
    const quor::units::UnitSystem& units = *channel.getSetup().getUnitSystem();
    // The placeholders are in another order than the parameters: for a change from bar to psi, %1
    // is psi and %2 is bar.
    const auto tell = [&](const quor::String& from, const quor::String& to) -> quor::String {
        return quor::translate(
                   "'%0' counts its input in \"%1\" now, and no longer in \"%2\". Limits, scales and sent "
                   "signals that read it were converted. Formulas, the tables of texts, signals with "
                   "units of their own, and sums and rates of it were not.")
            .arg(channel.name())
            .arg(to)
            .arg(from);
    };
    channel.getSetup().getSetupCheck().addAdhocChange(tell, units.abbreviationOf(former),
                                                      units.abbreviationOf(now), channel.item());
}

/// Nothing leads from a number without units to those that a text takes: it goes on with the number as it
/// comes. Answers what holds that; null for others.
quor::RCPtr<SetupItem> dropInputUnits(const quor::RCPtr<SetupItem>& reader) {
    // Predefined sensors and those from the library are left alone, since a change would reach
    // beyond this channel.
    const bool isKept = reader->isPredefined() || isSensorFromLibrary(*reader);
    if (!hasCodes(*reader) || isKept || getInputUnits(*reader).isEmpty()) return nullptr;
    setInputUnits(*reader, {});
    updateCompanions(*unifiedChannelOfItem(reader));
    // Read only after `updateCompanions`, which may change the companions.
    return getXref(*reader, RID_RAW_COMPANION);
}

/// Nothing else shows it. No units end it.
void tellOfLostUnits(UnifiedChannel& channel, const UnitID& lost) {
    const auto tell = [&](const quor::String& units) -> quor::String {
        return quor::translate(
                   "'%0' has no units now. Channels with Input Units still convert it from \"%1\".")
            .arg(channel.name())
            .arg(units);
    };
    channel.getSetup().getSetupCheck().addAdhocState(
        tell, channel.getSetup().getUnitSystem()->abbreviationOf(lost), channel.item());
}

} // namespace

// Members are initialized in the order of their declaration. `hasUnits` reads `channel`, and
// `formerLost` reads `hadUnits`, so the class has to declare them in this order.
ComparedNumbers::ComparedNumbers(UnifiedChannel& channel)
    : channel(channel),
      hadUnits(hasUnits()),
      formerKind(getReferenceTid(*channel.item(), RID_SENSOR)),
      formerInput(takenUnits(channel)),
      formerOutput(channel.sensorUnits()),
      formerLost(hadUnits ? UnitID() : comparedUnits(channel)) {
    forEachReading(comparedItem(channel), [&](const quor::RCPtr<SetupItem>& reference) {
        const quor::RCPtr<SetupItem> reader = reference->getParent();
        // The units of a compared number are searched in steps: the label at the reference if the
        // channel had no units, then the units that the channel had lost before, and finally those
        // of the reader's limits.
        UnitID units = hadUnits ? UnitID() : UnitID::fromText(reference->getString(VID_UNITS_OVERRIDE));
        // Display Units only name a value that has none.
        if (units.isEmpty()) units = formerLost;
        if (units.isEmpty())
            units = ChannelLimits{reader.get(), reference->getValueOr<uint16_t>(VID_RID, 0), {}}.units();
        readers.push_back({reference, units});
        // Readers behind a text get the same units, but are listed apart, because only
        // `followCount` converts them.
        forEachBehindText(*reference, [&](const auto& behind) { behindTexts.push_back({behind, units}); });
    });
}

bool ComparedNumbers::hasUnits() const {
    // A text counts as having no units, even if its sensor names some.
    return !channel.sensorUnits().isEmpty() && !(channel.flags() & ChannelFlag::Text);
}

void ComparedNumbers::follow() const {
    const bool hasThem = hasUnits();
    SetupItemAdaptor sensor = channel.sensorItem().get();
    // The kept units only stand in for missing ones, so they go once the sensor has units again.
    if (hasThem && sensor.hasValue(VID_UNITS_OVERRIDE)) sensor.deleteValue(VID_UNITS_OVERRIDE);
    if (hadUnits && hasThem) return;
    // Neither before nor now are there units, and the sensor is of the same kind: the former units
    // still hold, and the readers need no change.
    const bool isSame = !hadUnits && !hasThem && sensor.getTid() == formerKind;
    // Three cases: unchanged keeps the recorded units, new units mean that nothing is lost, and
    // otherwise the units are worked out from the present sensor.
    const UnitID lost = isSame ? formerLost : hasThem ? UnitID() : comparedUnits(channel);
    if (ownsSensor(*channel.item())) keepLostUnits(sensor, lost);
    if (isSame) return;
    const bool isConverted = std::ranges::any_of(readers, [](const Reader& reader) {
        using Chain = InputModifierChain;
        return reader.reference->isValid() &&
               Chain::kindOf(*reader.reference->getParent()) == Chain::Kind::Conversion;
    });
    if (isConverted || hasThem) tellOfLostUnits(channel, lost);
    for (const auto& [reference, units] : readers) {
        // A reader may have been removed since the object was made, and units that don't convert
        // to the lost ones can't label its number.
        if (!reference->isValid() || !findUnitsConversion(channel.getSetup(), units, lost)) continue;
        // Nobody knows what a bitmask makes of it: numbers wait for what comes after that.
        if (!hasThem) keepLostUnits(reference.get(), lost.isEmpty() ? units : lost);
        if (!units.isEmpty()) tellUnitsOfNumbers(*reference, units);
    }
}

bool ComparedNumbers::followCount() const {
    const SetupItemAdaptor sensor = channel.sensorItem().get();
    // With another kind of sensor, the old and new values have no common scale, so nothing is
    // converted.
    if (!countsOverTime(sensor) || sensor.getTid() != formerKind) return false;
    const Setup& setup = channel.getSetup();
    const UnitID input = takenUnits(channel), output = channel.sensorUnits();
    const auto scaling = findUnitsConversion(setup, formerInput, input);
    const bool hasUnits = !formerOutput.isEmpty() && !output.isEmpty();
    // Answers false if the factor can't be known or changes nothing, or if the former output units
    // still convert to the new ones.
    if (!scaling || scaling->isIdentity() || (hasUnits && findUnitsConversion(setup, formerOutput, output)))
        return false;
    const auto convert = [&](const Reader& reader) {
        const auto made = findUnitsConversion(setup, reader.units, formerOutput);
        // First to the former output units, then by the factor of the input. The offset is left
        // out, as it doesn't apply to sums and rates: from °C to °F, 10 becomes 18 and not 50.
        convertNumbers(*reader.reference, made.value_or(UnitScaling()).then({scaling->m, 0}));
        if (reader.reference->hasValue(VID_UNITS_OVERRIDE)) reader.reference->deleteValue(VID_UNITS_OVERRIDE);
        takeLimitsLabel(reader.reference.get()); // or a check would convert them once more
        tellUnitsOfNumbers(*reader.reference, output);
    };
    // The lists are separate, so numbers behind texts have to be converted here as well.
    for (const std::vector<Reader>* const all : {&readers, &behindTexts})
        std::ranges::for_each(*all, convert);
    // Without output units, a text can no longer convert its input. Its Input Units are dropped,
    // and the readers of its raw number are converted like the others.
    if (output.isEmpty())
        for (const auto& [reference, units] : readers)
            if (const quor::RCPtr<SetupItem> number = dropInputUnits(reference->getParent()))
                forEachReading(number, [&](const auto& behind) { convert({behind, units}); });
    if (!readers.empty()) tellOfCount(channel, formerInput, input);
    return true;
}

void forgetLostUnits(const quor::RCPtr<SetupItem>& reference) {
    if (!reference) return;
    const auto number = reference->getValueOr<uint16_t>(VID_RID, 0);
    // Goes back through the modifiers to the channel that the reference finally reads.
    const UnifiedChannel* const source =
        unifiedChannelOfItem(InputModifierChain(reference->getParent(), number).source());
    // A source with units of its own has no lost units to forget, unless it shows a text.
    if (!source || !(source->flags() & ChannelFlag::Text || source->sensorUnits().isEmpty())) return;
    if (reference->hasValue(VID_UNITS_OVERRIDE)) reference->deleteValue(VID_UNITS_OVERRIDE);
    takeLimitsLabel(reference.get());
    // Empty units mark the numbers as having none.
    tellUnitsOfNumbers(*reference, {});
}
