/*
 * Compiles LED rules into flat, numbered records as part of saving a setup. `build` finds the
 * gauges that are switched on. For each one, a `Program` collects rule, condition and output
 * records in a store of its own, and changes the gauge only after all its rules are built. The
 * programs share the builder's format version and its pool of generated bitmask channels: a
 * channel that a program takes leaves the pool, and what is left after the last gauge is deleted.
 * The group masks of the pages are written last.
 */
#include "features/leds/led_program_builder.h"

#include <algorithm>
#include <array>
#include <unordered_map>

#include "features/leds/led_logic_terms.h"
#include "features/leds/led_range.h"
#include "features/leds/led_rule_items.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/new_channels.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"
#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"

using quor::RCPtr;

namespace {

// The name alone marks a channel as generated. Channels with this prefix are reused or deleted by
// later runs, so a new prefix would orphan those in existing setups.
constexpr std::wstring_view bitmaskChannelPrefix = L"__led_bitmask_";
constexpr uint8_t formatWithGroupedTerms = 1;
constexpr uint8_t formatWithOnScreenLeds = 2;
/// Gauges on screens use the numbers between RID_LAST_INPUT and this one for other references.
constexpr uint16_t firstFurtherChannelNumber = 1000;

bool isOnScreenLedGauge(const SetupItem& gauge) {
    return gauge.getValueOr<uint16_t>(VID_GAUGE, 0) == GAUGE_ONSCREEN_LED;
}

// An item without the value counts as switched on.
bool isSwitchedOn(const SetupItem& item) {
    return item.getBool(VID_ENABLED, true);
}

bool isBitmaskChannel(const SetupItem& channel) {
    return channel.getString(VID_NAME).view().starts_with(bitmaskChannelPrefix);
}

/// True if anything but monitor gauges reads the channel.
bool isStillRead(const SetupItem& channel) {
    return channel.hasReferrer([](SetupItem& reference) {
        return reference.getParent()->getValueOr<uint16_t>(VID_GAUGE, 0) != GAUGE_HIDDEN;
    });
}

/// Returns null if the display doesn't use rules.
RCPtr<SetupItem> enabledRuleGauge(const Setup& setup) {
    const std::optional<LedLayout>& leds = setup.getDisplayType().leds;
    const RCPtr<SetupItem> page = getPageItem(setup, PAGE_ALL_SCREENS);
    if (!leds || !leds->ruleGaugeType || !page) return nullptr;
    const RCPtr<SetupItem> gauge = page->findLocal<uint16_t>(TID_GAUGE, VID_GAUGE, leds->ruleGaugeType);
    return gauge && isSwitchedOn(*gauge) ? gauge : nullptr;
}

std::vector<RCPtr<SetupItem>> enabledOnScreenLedGauges(const Setup& setup) {
    std::vector<RCPtr<SetupItem>> gauges;
    for (const RCPtr<SetupItem>& page : setup.getInfoItem()->getGroup(TID_SCREEN_PAGES)->items())
        for (const RCPtr<SetupItem>& gauge : page->getGroup(TID_GAUGE)->items())
            if (isOnScreenLedGauge(*gauge) && isSwitchedOn(*gauge)) gauges.push_back(gauge);
    return gauges;
}

/// True if the condition can never light an LED, as one of its channels is missing.
bool neverLights(const RCPtr<SetupItem>& condition) {
    // `buildCondition` dereferences the result of `evaluatedTerms` without a check, so conditions
    // have to pass this test before they are built.
    return lostPatternChannel(*condition) || !evaluatedTerms(readLogicTerms(*condition));
}

/// Returns the rules that may light an LED, the highest priority first.
std::vector<RCPtr<SetupItem>> rulesToBuild(SetupItem& source) {
    // A rule without conditions is dropped too, since `all_of` is true for an empty list.
    std::vector<RCPtr<SetupItem>> rules = ledRulesOf(source);
    std::erase_if(rules, [](const auto& rule) {
        return !isSwitchedOn(*rule) ||
               std::ranges::all_of(rule->getGroup(TID_CONDITION)->items(), neverLights);
    });
    // The sort is stable, so rules of equal priority keep their order in the setup: priorities 1,
    // 5, 5 become 5, 5, 1 with the two fives in their old order. The rule indexes follow this
    // order.
    std::ranges::stable_sort(rules, std::greater(),
                             [](const auto& rule) { return rule->getInteger(VID_PRIORITY); });
    return rules;
}

/// Makes the gauge's items equal to the built records.
void takeOverItems(SetupItem& gauge, const std::vector<RCPtr<SetupItem>>& items,
                   const SetupItemAdaptor& built, uint16_t tid) {
    // Pairs old items and new records by position, and writes only where values differ, so an
    // unchanged program leaves its items untouched. With 5 items and 3 records, items 4 and 3 are
    // removed, from the end; with 2 items and 3 records, the third record is appended.
    size_t place = 0;
    for (const SetupItemAdaptor wanted : built.childRange(tid)) {
        if (place >= items.size()) {
            gauge.appendCopyOf(wanted);
        } else if (SetupItem& item = *items[place]; !item.areValuesEqual(wanted)) {
            item.deleteValuesExcept(wanted.getValueList());
            item.copyValuesFrom(wanted);
        }
        ++place;
    }
    for (size_t count = items.size(); count > place; --count) items[count - 1]->remove();
}

} // namespace

// ---- The program of one gauge

/// Builds the records of one gauge in a separate store.
class LEDProgramBuilder::Program {
  public:
    Program(LEDProgramBuilder& builder, SetupItem& gauge)
        : builder(builder), gauge(gauge), layout(ledLayoutFor(gauge)) {}

    void buildRule(SetupItem& rule);
    void storeInGauge();

  private:
    /// What one or more LEDs show.
    struct Output {
        // `channel` is a number from `channelNumber`, with 0 for none. LEDs whose outputs are
        // equal in all four values share one record.
        uint16_t channel, colour, flashColour, flashRate;
        bool operator==(const Output&) const = default;
    };

    SetupItemAdaptor appendRecord(uint16_t indexVid, uint16_t& counter);
    uint16_t channelNumber(const Item& channel);
    void buildCondition(SetupItem& condition);
    void buildTerms(const LogicTerms& terms);
    void buildInterpolation(SetupItem& condition, const LogicTerms& logic, const Item& channel);
    void buildBitPattern(SetupItem& condition, const LogicTerms& logic, const Item& channel);
    void buildStates(SetupItem& condition, uint64_t leds);
    void buildOutput(const Output& output, uint64_t leds);
    bool isProgramReference(const SetupItem& reference) const;

    LEDProgramBuilder& builder;
    SetupItem& gauge;
    const LedLayout layout;
    // Has to be declared before `target`, whose initialiser uses the root of this session.
    const Velmora5::Session session;
    SetupItemAdaptor target = SetupItemAdaptor(session.root()).appendItem(TID_GAUGE);
    uint16_t ruleCount = 0, conditionCount = 0, outputCount = 0;
    // The keys are raw pointers; `channels` holds the references that keep these items alive.
    std::unordered_map<const SetupItem*, uint16_t> numbers;
    std::vector<Item> channels; // the channels in the order of their numbers
    uint16_t nextNumber = 1;
};

// Rules, conditions and outputs are all items of the same type in one sequence, told apart by the
// index value they carry. A condition follows its rule and outputs follow their condition, so the
// order of the calls matters. The counters run on through the whole gauge and don't restart for
// each rule. A failure here comes before `storeInGauge`, so the gauge keeps its earlier records.
SetupItemAdaptor LEDProgramBuilder::Program::appendRecord(uint16_t indexVid, uint16_t& counter) {
    SetupItemAdaptor record = target.appendItem(TID_GROUP);
    if (!record) throw quor::Exception(quor::translate("The LED rules are more than a display can hold."));
    record.insertValueT<uint16_t>(indexVid, counter++);
    return record;
}

/// Returns the number by which records refer to a channel; 0 for no channel.
uint16_t LEDProgramBuilder::Program::channelNumber(const Item& channel) {
    // Numbers are given at the first use, from 1 up, and each new number adds one reference
    // record. Later uses return the known number.
    if (!channel) return 0;
    if (const auto known = numbers.find(channel.get()); known != numbers.end()) return known->second;
    // Skips the numbers that on-screen gauges use for other references. `isProgramReference` has
    // to exclude the same range.
    if (nextNumber == RID_LAST_INPUT + 1 && isOnScreenLedGauge(gauge)) nextNumber = firstFurtherChannelNumber;
    channels.push_back(channel);
    numbers[channel.get()] = nextNumber;

    SetupItemAdaptor reference = target.appendItem(TID_REFERENCE);
    reference.insertValueT<uint16_t>(VID_RID, nextNumber);
    reference.insertValueT<uint16_t>(VID_REF, channel->getTid());
    const Velmora5::StoredBytes name = channel->getBytes(VID_NAME);
    reference.setBytes(VID_NAME, {name.data(), name.size()});
    return nextNumber++;
}

void LEDProgramBuilder::Program::buildRule(SetupItem& rule) {
    SetupItemAdaptor record = appendRecord(VID_RULE_INDEX, ruleCount);
    record.setString(VID_NAME, rule.getString(VID_NAME));
    record.insertValueT<uint8_t>(VID_LED_GROUP, uint8_t(rule.getParent()->indexInGroup()));
    record.insertValueT<uint16_t>(VID_PRIORITY, rule.getValueOr<uint16_t>(VID_PRIORITY, 0));
    record.insertValueT<uint64_t>(VID_BITMASK_64, rule.getValueOr<uint64_t>(VID_BITMASK_64, 0));
    // At least one condition is left here, since `rulesToBuild` drops rules whose conditions all
    // never light.
    for (const Item& condition : rule.getGroup(TID_CONDITION)->items())
        if (!neverLights(condition)) buildCondition(*condition);
}

void LEDProgramBuilder::Program::buildCondition(SetupItem& condition) {
    if (!hasLegacyTerms(condition)) builder.version = std::max(builder.version, formatWithGroupedTerms);
    LogicTerms logic = *evaluatedTerms(readLogicTerms(condition));
    const Item pattern = condition.getReference(ledPatternReference);
    const LEDPatternMode mode = pattern ? patternModeOf(condition) : LEDPatternMode::None;
    if (mode == LEDPatternMode::Interpolate || mode == LEDPatternMode::BitPattern) {
        // The pattern's own terms are appended behind these, so the last one needs an operator
        // that joins it to them. And makes the pattern show only while the logic holds.
        if (!logic.empty()) logic.back().logic = LogicOperator::And;
        mode == LEDPatternMode::Interpolate ? buildInterpolation(condition, logic, pattern)
                                            : buildBitPattern(condition, logic, pattern);
        return;
    }
    // The outputs need a condition record before them even if there is nothing to compare. This
    // one has only its index.
    if (logic.empty()) appendRecord(VID_CONDITION_INDEX, conditionCount); // always active
    buildTerms(logic);
    // All bits are set, so no state is left out because of its LED.
    buildStates(condition, ~uint64_t{0});
}

// Each term becomes a record of its own, and its operator joins it to the next one. The terms must
// have a limit, as it is read unchecked.
void LEDProgramBuilder::Program::buildTerms(const LogicTerms& terms) {
    for (const LogicTerm& term : terms) {
        SetupItemAdaptor record = appendRecord(VID_CONDITION_INDEX, conditionCount);
        record.insertValueT<uint16_t>(VID_REF_INDEX, channelNumber(term.channel));
        record.insertValueT<Comparator>(VID_COMPARATOR, term.comparator);
        record.insertValueT<double>(VID_DOUBLE, *term.limit);
        if (term.tolerance) record.insertValueT<double>(VID_TOLERANCE, *term.tolerance);
        if (term.logic != LogicOperator::None) record.insertValueT<LogicOperator>(VID_LOGIC, term.logic);
    }
}

/// Adds a condition for each LED, which lights this LED and all LEDs before it.
void LEDProgramBuilder::Program::buildInterpolation(SetupItem& condition, const LogicTerms& logic,
                                                    const Item& channel) {
    // Numbers the pattern's channel ahead of channels that first occur in the logic terms.
    channelNumber(channel);
    const LEDRange range = LEDRange::of(condition);
    builder.version = std::max(builder.version, range.formatVersion());
    const std::vector<uint16_t> leds = patternLeds(condition, layout.items.size());
    const std::vector<LEDRange::Threshold> limits = range.thresholds(leds.size());
    uint64_t lit = 0;
    // Each condition covers the span from its own limit to the next one. With three LEDs, the
    // first condition holds from limit 0 until limit 1 is reached and lights one LED, the second
    // holds from limit 1 until limit 2 and lights two, and the last has no upper end and lights
    // all three. `lit` grows in the order of the pattern's LEDs.
    for (size_t place = 0; place < leds.size(); ++place) {
        LogicTerms terms = logic;
        terms.push_back({channel, limits[place].reached, limits[place].value, {}});
        if (place + 1 < leds.size()) {
            terms.back().logic = LogicOperator::And;
            terms.push_back({channel, limits[place + 1].notReached, limits[place + 1].value, {}});
        }
        buildTerms(terms);
        lit |= ledBit(leds[place]);
        buildStates(condition, lit);
    }
}

void LEDProgramBuilder::Program::buildBitPattern(SetupItem& condition, const LogicTerms& logic,
                                                 const Item& channel) {
    const std::vector<uint16_t> leds = patternLeds(condition, layout.items.size());
    // Terms compare whole values, so each bit gets a generated channel that is tested against 0.
    // The bit is the LED's place in the pattern, not the LED's own number. Unlike in
    // `buildInterpolation`, each condition lights just one LED.
    for (size_t place = 0; place < leds.size(); ++place) {
        const Item bit = builder.nextBitmaskChannel(channel, place);
        channelNumber(bit);
        LogicTerms terms = logic;
        terms.push_back({bit, Comparator::NotEqual, 0, {}});
        buildTerms(terms);
        buildStates(condition, ledBit(leds[place]));
    }
}

// Merges the states of the chosen LEDs: two LEDs with the same colour, flash colour and rate give
// one output with both bits set. Outputs keep the order in which they were first found.
void LEDProgramBuilder::Program::buildStates(SetupItem& condition, uint64_t leds) {
    std::vector<std::pair<Output, uint64_t>> outputs;
    for (const Item& state : condition.getGroup(TID_STATE)->items()) {
        const auto valueOf = [&](uint16_t vid) { return state->getValueOr<uint16_t>(vid, 0); };
        const uint64_t bit = ledBit(valueOf(VID_IDNUM));
        const uint16_t rate = valueOf(VID_MILLISECS);
        // Without a rate there is no flashing, so a leftover flash colour is cleared. Otherwise it
        // would keep equal looking LEDs from sharing an output.
        Output output{0, valueOf(VID_FILL_COLOUR), rate ? valueOf(VID_FLASH_COLOUR) : uint16_t(0), rate};
        if (!(leds & bit) || (!output.colour && !output.flashColour)) continue;
        const bool hasChannelColour =
            isChannelColour(layout, output.colour) || isChannelColour(layout, output.flashColour);
        if (hasChannelColour && findLostChannel(*state, RID_INPUT)) continue;
        // The channel gets its number and reference even if the colours are fixed, but the output
        // names it only if a colour comes from it. LEDs with the same fixed colours are therefore
        // merged even if their channels differ.
        const uint16_t channel = channelNumber(state->getReference(RID_INPUT));
        if (hasChannelColour) output.channel = channel;

        const auto same = std::ranges::find(outputs, output, &std::pair<Output, uint64_t>::first);
        (same == outputs.end() ? outputs.emplace_back(output, 0) : *same).second |= bit;
    }
    for (const auto& [output, mask] : outputs) buildOutput(output, mask);
}

void LEDProgramBuilder::Program::buildOutput(const Output& output, uint64_t leds) {
    SetupItemAdaptor record = appendRecord(VID_STATE_INDEX, outputCount);
    record.insertValueT<uint64_t>(VID_BITMASK_64, leds);
    record.insertValueT<uint16_t>(VID_FILL_COLOUR, output.colour);
    if (output.flashRate) {
        record.insertValueT<uint16_t>(VID_FLASH_COLOUR, output.flashColour);
        record.insertValueT<uint16_t>(VID_MILLISECS, output.flashRate);
    }
    if (output.channel) record.insertValueT<uint16_t>(VID_REF_INDEX, output.channel);
}

// References in the gap between the two number ranges belong to other parts of an on-screen gauge,
// and must survive the update. In other gauges, all references are the program's.
bool LEDProgramBuilder::Program::isProgramReference(const SetupItem& reference) const {
    const auto number = reference.getValueOr<uint16_t>(VID_RID, 0);
    return !isOnScreenLedGauge(gauge) || number <= RID_LAST_INPUT || number >= firstFurtherChannelNumber;
}

void LEDProgramBuilder::Program::storeInGauge() {
    takeOverItems(gauge, gauge.getGroup(TID_GROUP)->items(), target, TID_GROUP);
    std::vector<Item> references = gauge.getGroup(TID_REFERENCE)->items();
    std::erase_if(references, [this](const Item& reference) { return !isProgramReference(*reference); });
    takeOverItems(gauge, references, target, TID_REFERENCE);
    gauge.changeValueT<uint16_t>(VID_RULE_COUNT, ruleCount);
    gauge.changeValueT<uint16_t>(VID_CONDITION_COUNT, conditionCount);
    gauge.changeValueT<uint16_t>(VID_STATE_COUNT, outputCount);

    for (const Item& channel : channels) {
        if (isBitmaskChannel(*channel))
            monitorNewChannel(channel); // faster for thousands of channels
        else
            addMonitorChannel(channel);
    }
    // The records needn't use this channel, so it may be absent from `channels`.
    if (const Item visibility = gauge.getReference(RID_VISIBILITY_INPUT)) addMonitorChannel(visibility);
}

// ---- All gauges

uint8_t LEDProgramBuilder::build() {
    const Item displayGauge = enabledRuleGauge(setup);
    const std::vector<Item> onScreenGauges = enabledOnScreenLedGauges(setup);
    // Has to run before any program is built, so that the programs can take earlier channels out
    // of the pool.
    findBitmaskChannels();
    if (!displayGauge && onScreenGauges.empty()) {
        // Removes channels that a removed gauge has left.
        std::erase_if(unusedBitmaskChannels, [](const auto& named) { return isStillRead(*named.second); });
        removeUnusedBitmaskChannels();
        return 0;
    }

    // The display's gauge runs the rules of the setup's own item, while each on-screen gauge runs
    // its own rules.
    if (displayGauge) buildInto(*displayGauge, *setup.getInfoItem());
    for (const Item& gauge : onScreenGauges) {
        version = std::max(version, formatWithOnScreenLeds);
        buildInto(*gauge, *gauge);
    }
    removeUnusedBitmaskChannels();
    writePageGroupMasks();
    return version;
}

void LEDProgramBuilder::buildInto(SetupItem& gauge, SetupItem& source) {
    Program program(*this, gauge);
    for (const Item& rule : rulesToBuild(source)) program.buildRule(*rule);
    program.storeInGauge();
}

void LEDProgramBuilder::writePageGroupMasks() {
    // The four words hold one bit per group: group 70 is bit 6 of word 1, since 70 / 64 = 1 and 70
    // % 64 = 6.
    constexpr uint16_t maskVids[] = {VID_LED_GROUP_MASK_0, VID_LED_GROUP_MASK_1, VID_LED_GROUP_MASK_2,
                                     VID_LED_GROUP_MASK_3};
    std::vector<ScreenIds> screensOfGroups;
    for (const Item& group : setup.getInfoItem()->getGroup(TID_LED_GROUP)->items())
        screensOfGroups.push_back(screensOfGroup(*group));

    for (const Item& page : setup.getInfoItem()->getGroup(TID_SCREEN_PAGES)->items()) {
        const auto id = page->getValueOr<uint16_t>(VID_IDNUM, PAGE_ALL_SCREENS);
        if (id == PAGE_ALL_SCREENS || id == PAGE_FONTS) continue;
        std::array<uint64_t, std::size(maskVids)> words{};
        for (size_t group = 0; group < screensOfGroups.size(); ++group) {
            // The display itself applies the first group on all screens.
            const ScreenIds& screens = screensOfGroups[group];
            if (screens.contains(id) || (group > 0 && screens.contains(PAGE_ALL_SCREENS)))
                words[group / 64 % words.size()] |= uint64_t{1} << (group % 64);
        }
        // Empty words are deleted instead of stored as 0, which also clears masks of earlier runs.
        for (size_t word = 0; word < words.size(); ++word)
            if (words[word])
                page->changeValueT<uint64_t>(maskVids[word], words[word]);
            else
                page->deleteValue(maskVids[word]);
    }
}

// ---- The channels for the bits of patterns

void LEDProgramBuilder::findBitmaskChannels() {
    for (const Item& channel : setup.getInfoItem()->getGroup(TID_OUTPUT)->items())
        if (isBitmaskChannel(*channel)) unusedBitmaskChannels.emplace(channel->getString(VID_NAME), channel);
}

LEDProgramBuilder::Item LEDProgramBuilder::nextBitmaskChannel(const Item& pattern, size_t bit) {
    // The count runs across all gauges of a run and starts at 0 for a new builder, so names repeat
    // from save to save and find their earlier channels. If 5 channels exist and a run needs 3, it
    // reuses 0 to 2, and 3 and 4 stay in the pool to be removed.
    const quor::String name = quor::String(bitmaskChannelPrefix) + quor::toString(bitmaskCount++);
    const auto earlier = unusedBitmaskChannels.extract(name);
    const Item channel = earlier ? earlier.mapped() : addChannel(setup, ChannelKind::Numeric, name);
    channel->changeValueT<bool>(VID_AUTO, true);
    channel->changeValueT<bool>(VID_HIDDEN, true);

    Item sensor = channel->getReference(RID_SENSOR);
    if (!sensor || sensor->getTid() != TID_BITMASK) {
        sensor = setup.getInfoItem()->appendItem(TID_BITMASK);
        sensor->setString(VID_NAME, name);
        channel->setReference(RID_SENSOR, sensor);
    }
    // Set on each run, because a reused channel may have served another pattern or bit before.
    channel->setReference(RID_INPUT, pattern);
    sensor->changeValueT<uint32_t>(VID_LONG_BITMASK, uint32_t(ledBit(unsigned(bit))));
    sensor->deleteValue(VID_BITMASK);
    return channel;
}

void LEDProgramBuilder::removeUnusedBitmaskChannels() {
    for (const auto& [name, channel] : std::exchange(unusedBitmaskChannels, {})) {
        if (const Item monitor = findMonitorGauge(*channel)) monitor->remove();
        channel->removeReferrers(); // referrers in the program of a disabled gauge
        // Read before the channel is removed, as the channel leads to the sensor. The sensor goes
        // last, since the channel's own reference would still count as a use.
        const Item sensor = channel->getReference(RID_SENSOR);
        channel->remove();
        if (sensor) sensor->removeIfUnreferenced();
    }
}

std::vector<RCPtr<SetupItem>> ledRulesInUse(SetupItem& owner) {
    const bool isInUse = owner.getTid() == TID_GAUGE ? isOnScreenLedGauge(owner) && isSwitchedOn(owner)
                                                     : bool(enabledRuleGauge(owner.getSetup()));
    if (!isInUse) return {};
    // Keeps the order of the setup, and also keeps rules that can never light an LED, which
    // `rulesToBuild` drops.
    std::vector<RCPtr<SetupItem>> rules = ledRulesOf(owner);
    std::erase_if(rules, [](const RCPtr<SetupItem>& rule) { return !isSwitchedOn(*rule); });
    return rules;
}

void plugInLedProgram() {
    setSavePreparation([](Setup& setup) { return LEDProgramBuilder(setup).build(); });
}
