#include "checks/setup_check_units.h"

#include <algorithm>
#include <array>
#include <unordered_set>

#include "can/transmit/can_transmit_msg.h"
#include "can/transmit/conversion_channel.h"
#include "features/panels/lap_timing_setup.h"
#include "framework/base/translate.h"
#include "framework/units/unit_system.h"
#include "maths/setup_script.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_order.h"
#include "setup/channels/maths_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/channels/units_over_time.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"

using quor::RCPtr;
using quor::translate;
using quor::units::UnitID;

namespace {

void checkDisplayUnits(SetupCheckModel& model, UnifiedChannel& channel) {
    // Units that the user prefers fit by themselves.
    if (channel.unitsMode() != ChannelUnitsMode::Override) return;
    const UnitID shown = getUnitsOverride(*channel.item());
    const UnitID own = channel.sensorUnits();
    if (shown.isEmpty() || shown.quantity == own.quantity) return;
    if (own.isEmpty())
        model.addWarning(translate("Display unit conversion cannot be applied on channel \"%1\".  The sensor "
                                   "output units are not defined.")
                             .arg(channel.name()),
                         channel.item(), false);
    else if (!findUnitsConversion(model.getSetup(), own, shown))
        model.addWarning(translate("Display unit type mismatch on channel \"%1\".  The display unit quantity "
                                   "\"%2\" does not match the sensor output quantity \"%3\".")
                             .arg(channel.name())
                             .arg(shown.quantity)
                             .arg(own.quantity),
                         channel.item(), false);
}

/// The signal that sends what a hidden channel makes of the user's; nothing for other channels.
CanTransmitSignal signalSending(const UnifiedChannel& channel) {
    if (!isConversionChannelName(channel.name())) return {};
    for (const RCPtr<SetupItem>& reference : channel.item()->getReferrers())
        if (const RCPtr<SetupItem> reader = reference->getParent();
            reader && conversionChannelOf(*reader) == channel.item())
            return CanTransmitSignal(reader);
    return {};
}

void checkInputUnits(SetupCheckModel& model, UnifiedChannel& channel) {
    const UnitID taken = getInputUnits(*channel.item());
    if (taken.isEmpty()) return;
    const UnitID read = channel.setupChannel()->sourceDisplayUnits();
    if (findUnitsConversion(model.getSetup(), read, taken)) return;
    const quor::units::UnitSystem& units = *model.getSetup().getUnitSystem();
    const CanTransmitSignal signal = signalSending(channel);
    const quor::String name =
        signal ? signal.message().name() + ": " + signal.sourceChannelDisplayName() : channel.name();
    model.addWarning(translate("Input unit type mismatch on channel \"%1\".  Its input has the units \"%2\", "
                               "which can't be converted to \"%3\".")
                         .arg(name)
                         .arg(units.abbreviationOf(read))
                         .arg(units.abbreviationOf(taken)),
                     signal ? signal.item() : channel.item(), false);
}

void checkTime(SetupCheckModel& model, UnifiedChannel& channel) {
    const RCPtr<SetupItem> sensor = channel.sensorItem();
    if (!sensor) return;
    const UnitID converted = getInputUnits(*channel.item());
    const UnitID given = converted.isEmpty() ? channel.setupChannel()->sourceDisplayUnits() : converted;
    const UnitID output = channel.sensorUnits();
    const quor::units::UnitSystem& units = *model.getSetup().getUnitSystem();
    if (const auto counted = unitsPerSecond(*sensor, given);
        counted && (output.isEmpty() || output.quantity == given.quantity)) {
        model.addWarning(translate("Channel \"%1\" counts time in seconds, and its input comes in \"%2\".  "
                                   "Choose Input Units such as \"%3\".")
                             .arg(channel.name())
                             .arg(units.abbreviationOf(given))
                             .arg(units.abbreviationOf(*counted)),
                         channel.item(), false);
        return;
    }
    if (!countsOtherTime(*sensor, given, output)) return;
    model.addWarning(
        translate("Channel \"%1\" counts time in seconds: what it makes of \"%2\" isn't \"%3\".  "
                  "Choose other input or output units.")
            .arg(channel.name())
            .arg(units.abbreviationOf(given))
            .arg(units.abbreviationOf(output)),
        channel.item(), false);
}

/// What a kind of channels counts, and units in which it may come.
struct Counted {
    uint16_t tid;
    const char* text;
    std::array<const char*, 4> quantities;
    const char* example;
};

void checkCountedInput(SetupCheckModel& model, const UnifiedChannel& channel) {
    constexpr Counted all[] = {
        {TID_JW99_DISTANCE, "a distance", {"distance"}, "distance:km"},
        {TID_DIST_COUNTDOWN, "a distance", {"distance"}, "distance:km"},
        {TID_FUEL, "an amount of fuel", {"volume", "mass", "energy", "fraction"}, "volume:L"},
    };
    const RCPtr<SetupItem>& item = channel.item();
    const auto* const counted = std::ranges::find(all, getReferenceTid(*item, RID_SENSOR), &Counted::tid);
    // Those of the display have a page that names their inputs.
    if (counted == std::end(all) || item->isPredefined() || !channel.source()) return;
    const UnitID units = sourceUnits(InputModifierChain(item, RID_INPUT));
    const std::string quantity = units.quantity.toUtf8();
    const auto isMeant = [&](const char* each) { return each && quantity == each; };
    if (quantity.empty() || std::ranges::any_of(counted->quantities, isMeant)) return;
    const quor::units::UnitSystem& known = *model.getSetup().getUnitSystem();
    model.addWarning(translate("Channel \"%0\" counts %1, but its input comes in \"%2\".  Choose one in "
                               "units such as \"%3\".")
                         .arg(channel.name())
                         .arg(translate(counted->text))
                         .arg(known.abbreviationOf(units))
                         .arg(known.abbreviationOf(UnitID::fromText(counted->example))),
                     item, false);
}

/// An input that a formula adds, subtracts or compares as it is.
struct Term {
    const UnifiedChannel* channel;
    UnitID units; ///< in which the formula takes it
};

struct Terms {
    std::vector<Term> inputs;
    std::vector<const qtr::AstNode*> others;
};

bool isSum(qtr::MathOp op) {
    return op == qtr::MathOp::Add || op == qtr::MathOp::Subtract || op == qtr::MathOp::Negate;
}

bool isComparison(const qtr::AstNode& node) {
    using enum qtr::MathOp;
    if (node.function)
        return node.function->code == qtr::DisplayOperator::Minimum ||
               node.function->code == qtr::DisplayOperator::Maximum;
    return node.kind == Equal || node.kind == NotEqual || node.kind == Greater || node.kind == Less ||
           node.kind == GreaterEqual || node.kind == LessEqual;
}

void collectTerms(const qtr::AstNode& node, const MathScriptCheck& script, Terms& terms) {
    if (isSum(node.kind)) {
        for (const qtr::AstNode& part : node.arguments) collectTerms(part, script, terms);
    } else if (node.kind != qtr::MathOp::PushInputVariable && node.kind != qtr::MathOp::PushChannelName) {
        terms.others.push_back(&node);
    } else if (const auto input = script.inputs.find(node.input); input != script.inputs.end()) {
        const UnifiedChannel* const channel = unifiedChannelOfItem(input->second.channel);
        // A state, a time or the number behind a text isn't meant to have units.
        constexpr ChannelFlags others = ChannelFlag::WithoutUnits | ChannelFlag::Time | ChannelFlag::Alarm;
        const UnitID& kept = input->second.units;
        if (channel && !(channel->flags() & others))
            terms.inputs.push_back({channel, kept.isEmpty() ? channel->displayUnits() : kept});
    }
}

/// Whether a channel is computed from one of this quantity, and so may count like it without having units.
bool countsLike(const UnifiedChannel& channel, const quor::String& quantity) {
    std::unordered_set<const SetupItem*> known;
    std::vector<RCPtr<SetupItem>> waiting{channel.item()};
    while (!waiting.empty()) {
        const RCPtr<SetupItem> item = std::move(waiting.back());
        waiting.pop_back();
        if (!item || !known.insert(item.get()).second) continue;
        const UnifiedChannel* const family = unifiedChannelOfItem(item);
        if (family && family->displayUnits().quantity == quantity) return true;
        for (const uint16_t number : getReferenceNumbers(*item))
            if (isInputNumber(number)) waiting.push_back(item->getReference(number));
    }
    return false;
}

/// Whether the units of an input make a sum or a comparison with another one wrong. Notes when that rests on
/// the channels behind it.
bool isMixed(const Setup& setup, const Term& one, const Term& other, bool& restsOnSources) {
    if (one.units.isEmpty()) return false;
    const auto areSame = [&](const UnitID& from, const UnitID& to) {
        const auto scaling = findUnitsConversion(setup, from, to);
        return !scaling || scaling->isIdentity();
    };
    if (!other.units.isEmpty())
        return one.units.quantity == other.units.quantity && !areSame(one.units, other.units);
    // Where nothing is converted, the other one has most likely the same units.
    if (areSame(one.channel->sensorUnits(), one.units) || other.channel->item()->isPredefined()) return false;
    restsOnSources = true;
    return !countsLike(*other.channel, one.units.quantity);
}

/// The first two inputs that a formula mixes.
std::optional<std::pair<Term, Term>> findMixedTerms(const Setup& setup, const qtr::AstNode& node,
                                                    const MathScriptCheck& script, bool& restsOnSources) {
    Terms terms;
    if (isComparison(node))
        for (const qtr::AstNode& part : node.arguments) collectTerms(part, script, terms);
    else if (isSum(node.kind))
        collectTerms(node, script, terms);
    else
        for (const qtr::AstNode& part : node.arguments) terms.others.push_back(&part);
    for (const Term& one : terms.inputs)
        for (const Term& other : terms.inputs)
            if (isMixed(setup, one, other, restsOnSources)) return std::pair(one, other);
    for (const qtr::AstNode* const other : terms.others)
        if (auto found = findMixedTerms(setup, *other, script, restsOnSources)) return found;
    return std::nullopt;
}

/// How many more inputs a sum adds than it subtracts.
int countAdded(const qtr::AstNode& node) {
    int count = node.kind == qtr::MathOp::PushInputVariable || node.kind == qtr::MathOp::PushChannelName;
    if (!isSum(node.kind)) return count;
    for (const qtr::AstNode& part : node.arguments) {
        const bool isSubtracted = node.kind == qtr::MathOp::Negate ||
                                  (node.kind == qtr::MathOp::Subtract && &part != &node.arguments.front());
        count += isSubtracted ? -countAdded(part) : countAdded(part);
    }
    return count;
}

/// A sum has the units of its inputs, whatever its Output Units say.
void checkUnitsOfSum(SetupCheckModel& model, const UnifiedChannel& channel, const qtr::AstNode& formula,
                     const MathScriptCheck& script) {
    Terms terms;
    collectTerms(formula, script, terms);
    const UnitID output = channel.sensorUnits();
    // A number may be there to convert it.
    if (output.isEmpty() || terms.inputs.empty() || !terms.others.empty()) return;
    const UnitID taken = terms.inputs.front().units;
    if (taken.quantity != output.quantity ||
        !std::ranges::all_of(terms.inputs, [&](const Term& term) { return term.units == taken; }))
        return;
    const quor::units::UnitSystem& units = *model.getSetup().getUnitSystem();
    const auto scaling = findUnitsConversion(model.getSetup(), taken, output);
    if (scaling && !scaling->isIdentity()) {
        model.addWarning(
            translate("Channel \"%0\" takes its inputs in %1 and adds or subtracts them, so that "
                      "it comes in %1, too.  Its Output Units are %2.")
                .arg(channel.name())
                .arg(units.abbreviationOf(taken))
                .arg(units.abbreviationOf(output)),
            channel.item(), false);
        return;
    }
    const auto shown = findUnitsConversion(model.getSetup(), output, channel.displayUnits());
    if (!shown || shown->c == 0 || countAdded(formula) != 0) return;
    model.addWarning(translate("Channel \"%0\" is a difference, and its Display Units convert it like a "
                               "value.  Choose %1 there, too.")
                         .arg(channel.name())
                         .arg(units.abbreviationOf(output)),
                     channel.item(), false);
}

/// Whether the answer rests on the channels behind its inputs.
bool checkFormula(SetupCheckModel& model, const UnifiedChannel& channel) {
    const RCPtr<SetupItem> sensor = channel.sensorItem();
    if (!sensor || sensor->getTid() != TID_MATHS || channel.item()->isPredefined()) return false;
    const MathsChannel maths(*channel.item());
    const MathScriptCheck script = maths.check(maths.script());
    if (!script.isOk()) return false;
    bool restsOnSources = false;
    const qtr::SetupScript parsed = qtr::parseSetupScript(maths.script(), qtr::ChannelNames::Allowed);
    const quor::units::UnitSystem& units = *model.getSetup().getUnitSystem();
    for (const qtr::AstNode& expression : parsed.formula.expressions()) {
        const auto mixed = findMixedTerms(model.getSetup(), expression, script, restsOnSources);
        if (!mixed) {
            checkUnitsOfSum(model, channel, expression, script);
            continue;
        }
        const auto& [one, other] = *mixed;
        const auto isKept = [](const Term& term) { return term.units != term.channel->displayUnits(); };
        const char* const text =
            other.units.isEmpty()
                ? "Channel \"%0\" adds, subtracts or compares \"%1\" in %2 and \"%3\", which has no units.  "
                  "Give it units."
            : isKept(one) || isKept(other)
                ? "Channel \"%0\" adds, subtracts or compares \"%1\" in %2 and \"%3\" in %4.  Apply the "
                  "formula again to take both as they are shown."
                : "Channel \"%0\" adds, subtracts or compares \"%1\" in %2 and \"%3\" in %4.  Show both in "
                  "the same units.";
        model.addWarning(translate(text)
                             .arg(channel.name())
                             .arg(one.channel->name())
                             .arg(units.abbreviationOf(one.units))
                             .arg(other.channel->name())
                             .arg(units.abbreviationOf(other.units)),
                         channel.item(), false);
        break;
    }
    return restsOnSources;
}

/// Asked after every edit, so it makes no list.
UnifiedChannel* findListedChannel(const UnifiedChannelModel& channels, const char* name,
                                  ChannelFilterWord filter) {
    for (UnifiedChannel* const channel : channels.findAllByName(name))
        if (channel->firstMatching(filter)) return channel;
    return nullptr;
}

/// What a channel reads, if that is no speed.
Channel* sourceWithoutSpeed(const UnifiedChannel* channel) {
    SetupChannel* const member = channel ? channel->source() : nullptr;
    if (!member) return nullptr;
    Channel* const source =
        member->unifiedChannel() ? static_cast<Channel*>(member->unifiedChannel()) : member;
    return source->displayUnits().quantity == L"speed" ? nullptr : source;
}

/// The display compares positions with those of its tracks, which are in degrees.
void checkAnglesOfLapTiming(SetupCheckModel& model, const UnifiedChannel& laps) {
    using enum LapTimingSetup::Input;
    const UnitID degrees = UnitID::fromText("angle:deg");
    for (const LapTimingSetup::Input input : {Longitude, Latitude, Course}) {
        SetupChannel* const source = laps.source(uint16_t(input));
        const auto scaling =
            source ? findUnitsConversion(model.getSetup(), source->displayUnits(), degrees) : std::nullopt;
        if (!source || (scaling && scaling->isIdentity())) continue;
        const Channel* const family = source->unifiedChannel();
        model.addError(translate("Lap timing input '%0' has to be in degrees")
                           .arg((family ? *family : static_cast<const Channel&>(*source)).label()),
                       laps.item(), false);
    }
}

} // namespace

std::vector<UnifiedChannel*> SetupCheckUnits::dueChannels(const UnifiedChannelModel& all) {
    std::vector<UnifiedChannel*> channels;
    if (areAllDue()) {
        for (const std::unique_ptr<UnifiedChannel>& channel : all.rows()) channels.push_back(channel.get());
        return channels;
    }
    for (const quor::RCPtr<SetupGroup>& group : getChannelGroups(model.getSetup()))
        for (const Item& item : dueItems(group))
            if (SetupChannel* const channel = item->getChannel(); channel && channel->ownFamily())
                channels.push_back(channel->ownFamily());
    std::ranges::sort(channels, {}, ChannelOrder::rankOf);
    channels.erase(std::ranges::unique(channels).begin(), channels.end());
    return channels;
}

void SetupCheckUnits::run() {
    const auto& channels = model.getSetup().part<UnifiedChannelModel>();
    const UnifiedChannel* const odometer = findListedChannel(channels, "Odometer", ChannelFlag::Numeric);
    for (UnifiedChannel* const channel : dueChannels(channels))
        inspect(channel->item(), [&] {
            if (channel->flags() & ChannelFlag::WithoutUnits || !channel->setupChannel()) return;
            checkDisplayUnits(model, *channel);
            if (channel != odometer) checkInputUnits(model, *channel); // told below
            checkTime(model, *channel);
            checkCountedInput(model, *channel);
            if (checkFormula(model, *channel)) keepDue(channel->item());
        });

    const UnifiedChannel* const speed = findListedChannel(channels, "Speed Input", ChannelFlag::Numeric);
    if (const Channel* const source = sourceWithoutSpeed(speed))
        model.addError(translate("Speed Input source '%0' does not have units of speed").arg(source->label()),
                       speed->item(), false);

    if (const Channel* const source = sourceWithoutSpeed(odometer)) {
        if (source == speed && !speed->source())
            model.addWarning(translate("Odometer input '%0' does not have an input").arg(source->label()),
                             speed->item(), false);
        else
            model.addError(translate("Odometer input '%0' does not have units of speed").arg(source->label()),
                           odometer->item(), false);
    }

    // It is the program's own, and hidden.
    const UnifiedChannel* const laps =
        findListedChannel(channels, "_LTM_DATA_COLLATOR_", ChannelFlag::Predefined | FilterWord::WithHidden);
    // What the speed input lacks is told above.
    if (const Channel* const source = sourceWithoutSpeed(laps); source && source != speed)
        model.addError(translate("Lap timing input '%0' does not have units of speed").arg(source->label()),
                       laps->item(), false);
    if (laps) checkAnglesOfLapTiming(model, *laps);
}
