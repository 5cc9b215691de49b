/*
 * Loads, checks and edits the script of a channel whose sensor is a TID_MATHS one. The constructor
 * takes a snapshot: it parses the stored script and matches the channel's numbered references to
 * the script's inputs. Checks combine a parsed script with the chosen channels and change nothing
 * in the setup. `apply` and `setInput` go through `store`, which writes the texts and choices even
 * if there are errors, but the sensor's program and the references only without errors. The
 * snapshot isn't read again after an edit.
 */
#include "setup/channels/maths_channel.h"

#include <algorithm>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "framework/units/unit_system.h"
#include "maths/math_errors.h"
#include "maths/setup_script.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/logic_terms.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/item_references.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/sensors/maths_sensor.h"

using quor::RCPtr;
using quor::String;
using quor::translate;

namespace {

constexpr unsigned mostReads = qtr::MathAst::mostInputs;
// One past the last input that `setInput` accepts, so it can't collide with a real one. It also
// sorts last in `firstInput`.
constexpr unsigned unknownInput = mostReads;

/// The VID for the place where the display's program reads an input.
constexpr uint16_t programPlace = VID_RID;

RCPtr<SetupItem> mathsSensorOf(const SetupItem& channel) {
    RCPtr<SetupItem> sensor = channel.isValid() ? channel.getReference(RID_SENSOR) : nullptr;
    return sensor && sensor->getTid() == TID_MATHS ? sensor : nullptr;
}

// Lists an input once for each use, because each use takes a reference of its own. Reads of {0, 1,
// 0} mean that references 1 and 3 belong to input 0, and reference 2 to input 1.
std::vector<unsigned> readsOf(const qtr::MathOperatorList& program) {
    std::vector<unsigned> reads;
    for (const qtr::MathOperatorEntry& entry : program.entries)
        if (entry.isInput()) reads.push_back(entry.inputIndex());
    return reads;
}

String circleMessage() {
    return translate("Can't set a source channel that would cause a circular reference");
}

RCPtr<SetupItem> findScriptChannel(Setup& setup, const String& name) {
    UnifiedChannel* const channel = setup.part<UnifiedChannelModel>().findByName(name);
    SetupChannel* member =
        channel ? channel->firstMatching(ChannelFlag::Numeric | FilterWord::WithHidden) : nullptr;
    // Only a channel without a numeric member gets to this second, wider search.
    if (channel && !member) member = channel->firstMatching(FilterWord::Inputs | FilterWord::WithHidden);
    return member ? member->item() : nullptr;
}

RCPtr<SetupItem> findChosen(const std::map<unsigned, RCPtr<SetupItem>>& sources, unsigned input) {
    const auto found = sources.find(input);
    return found == sources.end() ? nullptr : found->second;
}

/// Returns a text to compare formulas, whatever inputs they read.
String formulaText(qtr::MathOperatorList program) {
    // Numbers the inputs by position, so programs that read {0, 1, 0} and {3, 3, 5} both become
    // {0, 1, 2}. Only the operations are compared; `isComputed` compares the channels separately.
    unsigned place = 0;
    for (qtr::MathOperatorEntry& entry : program.entries)
        if (entry.isInput()) entry = qtr::MathOperatorEntry::input(place++);
    program.channelNames.clear();
    try {
        return program.scriptTextFromTree();
    } catch (const qtr::MathVMException&) {
        return {}; // the program isn't a valid formula
    }
}

void parseInto(MathScriptCheck& check, qtr::MathOperatorList& program, const String& text) {
    const qtr::SetupScript parsed = qtr::parseSetupScript(text, qtr::ChannelNames::Allowed);
    check.names = parsed.names;
    if (!parsed.result.ok) check.errors.push_back(parsed.result.message);
    // The same message is listed only once, even if several places in the formula cause it.
    for (const qtr::MathParseResult& error : parsed.formula.errors())
        if (std::ranges::find(check.errors, error.message) == check.errors.end())
            check.errors.push_back(error.message);

    program = parsed.formula.toOperatorList();
    check.reads = readsOf(program);
    if (check.isOk()) {
        check.interpretation = parsed.formula.toScript(program.channelNames);
        // Creates an entry for each input read. `isComputed` and `storeReferences` rely on this
        // when they call `inputs.at`.
        for (const unsigned input : check.reads) check.inputs[input];
    } else {
        // Keeps the rows of inputs while the user is still writing the script.
        for (const qtr::MathTokenRecord& name : parsed.names)
            if (name.kind == qtr::MathOp::PushInputVariable && name.input < mostReads)
                check.inputs[unsigned(name.input)];
    }
    // In a correct script, a name is kept only if the program reads its input. With errors, each
    // named input gets a row.
    for (const auto& [name, input] : parsed.formula.inputOfChannel())
        if (!check.isOk() || check.inputs.contains(input)) check.inputs[input].name = name;
    // Reference numbers end at `mostReads`. This error keeps `store` from creating references
    // beyond that.
    if (check.reads.size() > mostReads)
        check.errors.push_back(
            translate("The script reads its inputs %0 times, but a display takes no more than %1")
                .arg(check.reads.size())
                .arg(mostReads));
}

String shortened(const String& message) {
    constexpr size_t mostCharacters = 80;
    return message.length() > mostCharacters ? String(message.substr(0, mostCharacters)) + "..." : message;
}

} // namespace

// ---- What a script means

String MathScriptCheck::statusText() const {
    // Has to come first: `waitsForApply` is set only for scripts without errors, so `isOk` would
    // hide it.
    if (waitsForApply) return translate("No Errors, but not applied yet");
    if (isOk()) return translate("No Errors");
    return errors.size() == 1 ? translate("Error: %0").arg(shortened(errors.front())).text()
                              : translate("Errors in Maths");
}

String MathScriptCheck::details() const {
    if (waitsForApply)
        return translate("The display still computes the former script. Apply this one to use it.");
    if (isOk()) return translate("Maths Interpretation:\n%0").arg(interpretation);
    return quor::join(errors, "\n");
}

MathsChannel::Script MathsChannel::read(const String& text) {
    Script script{.text = text, .check = {}, .program = {}};
    try {
        parseInto(script.check, script.program, text);
    } catch (const quor::Exception& error) {
        // Replaces errors found before the exception. The text itself is kept, so a script that
        // can't be parsed can still be stored.
        script.check.errors = {error.message()};
    }
    return script;
}

// Searches by channel, not by input, in the references found by the constructor. The first one
// that reads this channel decides; a channel that isn't read yet gives the default value.
quor::units::UnitID MathsChannel::keptUnits(const RCPtr<SetupItem>& source) const {
    for (const Read& read : reads)
        if (source && read.source == source) return keptInputUnits(&channel, read.number);
    return {};
}

// Works on a copy of the parsing result, so the same script can be checked with different choices.
MathScriptCheck MathsChannel::checkWith(const Script& script, const Sources& chosen) const {
    MathScriptCheck check = script.check;
    for (auto& [index, input] : check.inputs) {
        if (input.name.empty()) {
            // An entry in `chosen` counts even if it is null, which is how a cleared input stays
            // empty. Without an entry, an input that was a name in the stored script keeps that
            // channel when it becomes a number.
            input.channel = chosen.contains(index) ? chosen.at(index) : findChosen(named, index);
        } else {
            input.channel = findScriptChannel(channel.getSetup(), input.name);
            // Only a name that isn't found is an error. A numbered input may be without a channel.
            if (!input.channel) check.errors.push_back(translate("Missing channel '%0'").arg(input.name));
        }
        input.units = keptUnits(input.channel);
        if (input.channel && isReachable(*input.channel, channel)) check.errors.push_back(circleMessage());
    }
    return check;
}

MathScriptCheck MathsChannel::check(const String& text) const {
    const bool isStored = text == stored.text;
    const Script script = isStored ? stored : read(text);
    MathScriptCheck check = checkWith(script, picked);
    // Only the unchanged stored text can wait. The last condition runs only if the script is
    // correct, as `isComputed` needs an entry for each read.
    check.waitsForApply =
        check.isOk() && sensor && !channel.isPredefined() && isStored && !isComputed(script, check);
    return check;
}

bool MathsChannel::isComputed(const Script& script, const MathScriptCheck& check) const {
    // Place 0 belongs to reference 1. With reads of {1, 0}, reference 1 must have the channel of
    // input 1, and reference 2 that of input 0.
    for (size_t place = 0; place < check.reads.size(); ++place)
        if (InputModifierChain(&channel, uint16_t(place + 1)).source() !=
            check.inputs.at(check.reads[place]).channel)
            return false;
    return formulaText(loadMathFormula(sensor.get())) == formulaText(script.program);
}

// ---- What is stored

MathsChannel::MathsChannel(SetupItem& channel) : channel(channel), sensor(mathsSensorOf(channel)) {
    if (!sensor) return;
    // Must come before `readProgram`, which takes the order of the reads from `stored`.
    stored = read(getMathScript(sensor.get()));
    readProgram();
}

bool MathsChannel::hasText() const {
    // Needs a sensor; the callers check this first.
    return !sensor->getString(VID_MATH_FUNCTION_SRC).empty() || !sensor->getString(VID_LONG_VARSTR).empty();
}

void MathsChannel::readProgram() {
    std::map<uint16_t, unsigned> inputsOfEarlierScript;
    for (uint32_t index = 0; index < channel.itemCount(TID_CHANNEL); ++index) {
        const RCPtr<SetupItem> input = channel.itemAt(TID_CHANNEL, index);
        // The position of a child is the number of its input: child 0 holds the choice for input
        // 0.
        if (RCPtr<SetupItem> source = input->getReference(RID_INPUT)) picked[index] = std::move(source);
        // `storePicked` writes these numbers only for a script with errors. They tell which
        // reference of the previous program belongs to which input.
        if (const auto number = input->getValueTP<uint16_t>(programPlace))
            inputsOfEarlierScript.emplace(*number, index);
    }

    std::vector<unsigned> order = stored.check.reads;
    if (!hasText()) {
        // Without a stored text, the script comes from the program, and has the program's inputs.
        order = readsOf(loadMathFormula(sensor.get()));
        // A sensor without a TID_GROUP is treated as reading input 0 once, through reference 1.
        if (sensor->itemCount(TID_GROUP) == 0) order = {0};
    }
    for (uint16_t number = 1; number <= mostReads; ++number) {
        if (!channel.hasReference(number)) continue;
        Read& read =
            reads.emplace_back(number, unknownInput, false, InputModifierChain(&channel, number).source());
        // The stored script has errors here, so its reads don't describe the references. Those
        // that no child mentions stay at `unknownInput`.
        if (!inputsOfEarlierScript.empty()) {
            const auto found = inputsOfEarlierScript.find(number);
            read.isPicked = found != inputsOfEarlierScript.end();
            if (read.isPicked) read.input = found->second;
        } else if (number <= order.size()) {
            // With an order of {2, 0}, reference 1 belongs to input 2, and reference 2 to input 0.
            read.input = order[number - 1];
            const auto input = stored.check.inputs.find(read.input);
            read.isPicked = input == stored.check.inputs.end() || input->second.name.empty();
            // `emplace` doesn't replace, so a choice stored in a child wins over the reference.
            // Where no child has one, the reference supplies it.
            if (read.source) (read.isPicked ? picked : named).emplace(read.input, read.source);
        }
    }
}

InputModifierChain MathsChannel::firstInput() const {
    // Takes the lowest input, not the lowest reference: with reads of {1, 0}, this is reference 2.
    const auto first = std::ranges::min_element(reads, {}, &Read::input);
    return {&channel, first == reads.end() ? RID_INPUT : first->number};
}

void MathsChannel::spreadFilters() {
    std::map<unsigned, const Read*> firstReads;
    for (const Read& read : reads) {
        if (read.input == unknownInput) continue;
        // `emplace` returns the existing entry if there is one, so this is the input's first read.
        // With reads of {0, 1, 0}, reference 3 gets the filters of reference 1.
        const Read& first = *firstReads.emplace(read.input, &read).first->second;
        // While the script has errors, the display's program may read another channel here.
        if (&first != &read && first.source == read.source)
            InputModifierChain(&channel, read.number)
                .copyFiltersFrom(InputModifierChain(&channel, first.number));
    }
}

// ---- Edits

void MathsChannel::apply(const String& text) {
    if (!sensor) return;
    runAsStep(channel.getSetup(), translate("Changed Maths Script"), [&] { store(text, picked); });
}

void MathsChannel::setInput(const String& text, unsigned input, const RCPtr<SetupItem>& source) {
    if (!sensor || input >= mostReads) return;
    // Checked before the step starts, so a circle leaves the setup untouched.
    if (source && isReachable(*source, channel)) throw quor::Exception(circleMessage());
    Sources chosen = picked;
    chosen[input] = source;
    runAsStep(channel.getSetup(), translate("Changed Maths Channel Input"), [&] {
        for (const Read& read : reads) {
            // The loop acts only when the user clears an input, and only on that input's
            // references.
            if (source || !read.isPicked || read.input != input) continue;
            if (findLostChannel(channel, read.number))
                chooseSourceItem(&channel, read.number, nullptr); // removes the reference too
        }
        store(text, chosen, input);
    });
}

void MathsChannel::connectInputs() {
    if (!sensor || !hasText()) return;
    const MathScriptCheck check = checkWith(stored, picked);
    if (check.isOk())
        runAsStep(channel.getSetup(), translate("Changed Maths Channel Input"),
                  [&] { storeReferences(check); });
}

void MathsChannel::upgrade() {
    // `storeTexts` fills this string, so a script is converted only once.
    if (!sensor || channel.isPredefined() || !sensor->getString(VID_MATH_FUNCTION_SRC).empty()) return;
    Setup& setup = channel.getSetup();
    if (stored.text.empty() || setup.isReplaying() || !setup.allowsSteps() ||
        setup.getSetupKind() == Setup::Kind::Locked)
        return;

    const String program = loadMathFormula(sensor.get()).scriptText();
    // Determined before `storeTexts` runs, because `hasText` is true afterwards. The program and
    // the references stay as they are.
    const bool isInterpreted = !hasText() && program != stored.text;
    runAsStep(setup, translate("Updated Maths Script"), [&] {
        storePicked(picked, false);
        storeTexts(stored.text, picked);
        if (isInterpreted)
            setup.getSetupCheck().addAdhocInfo(
                translate("Interpreted legacy Maths script \"%0\" as \"%1\"").arg(program).arg(stored.text),
                RCPtr<SetupItem>(&channel));
    });
}

// ---- Storing

void MathsChannel::store(const String& text, Sources chosen, std::optional<unsigned> newInput) {
    if (String::fromTrimmed(text).empty()) return;
    // If only an input is new, the other inputs keep their conversions. With reads of {0, 1, 0}
    // and new input 1, only reference 2 is taken as shown.
    const bool isApplied = !newInput || text != stored.text;
    const Script script = text == stored.text ? stored : read(text);
    const MathScriptCheck check = checkWith(script, chosen);
    if (check.isOk())
        for (const auto& [index, input] : check.inputs)
            if (input.name.empty() && input.channel) chosen[index] = input.channel;
    // A predefined channel keeps its sensor, as opening the setup searches for this sensor.
    if (!channel.isPredefined()) sensor = unshareSensor(channel);
    storeTexts(text, chosen);
    if (check.isOk()) setMathScript(sensor.get(), text);
    if (check.isOk()) {
        storeReferences(check);
        for (size_t place = 0; place < check.reads.size(); ++place)
            if (isApplied || check.reads[place] == newInput) takeAsShown(uint16_t(place + 1));
    }
    // With errors, the references still belong to the previous program, so their numbers are noted
    // for `readProgram`.
    storePicked(chosen, !check.isOk());
}

void MathsChannel::storePicked(const Sources& chosen, bool keepsProgram) {
    for (const auto& [index, source] : chosen) itemOfInput(index)->setReference(RID_INPUT, source);
    std::map<unsigned, uint16_t> places;
    // The first reference of an input wins: if references 1 and 3 both read input 0, child 0 gets
    // 1.
    for (const Read& read : reads)
        if (keepsProgram && read.isPicked) places.emplace(read.input, read.number);
    for (const auto& [index, number] : places)
        itemOfInput(index)->changeValueT<uint16_t>(programPlace, number);
    // Old numbers have to go, since `readProgram` takes a single one as a sign that the script has
    // errors.
    for (uint32_t index = 0; index < channel.itemCount(TID_CHANNEL); ++index)
        if (!places.contains(index)) channel.itemAt(TID_CHANNEL, index)->deleteValue(programPlace);
}

void MathsChannel::storeTexts(const String& script, const Sources& chosen) {
    quor::StringList names(mostReads);
    for (const auto& [index, source] : chosen)
        if (const UnifiedChannel* const channelOfInput = unifiedChannelOfItem(source);
            channelOfInput && index < mostReads)
            names[index] = channelOfInput->name();
    // One string gets the script with the names of the chosen channels, the other the exact text.
    sensor->changeString(VID_LONG_VARSTR, qtr::nameScriptInputs(script, names));
    sensor->changeString(VID_MATH_FUNCTION_SRC, script);
}

// Fills gaps, as positions are input numbers: input 2 of a channel without children creates
// children 0, 1 and 2.
RCPtr<SetupItem> MathsChannel::itemOfInput(unsigned input) {
    while (channel.itemCount(TID_CHANNEL) <= input) channel.appendItem(TID_CHANNEL);
    return channel.itemAt(TID_CHANNEL, input);
}

/// Creates the references for the inputs. Each input keeps the filters that it had in the previous script.
void MathsChannel::storeReferences(const MathScriptCheck& check) {
    // `reads` stays empty afterwards. `storePicked` doesn't need it then, as it keeps numbers only
    // for scripts with errors.
    const std::vector<Read> former = std::exchange(reads, {});
    std::map<const Read*, uint16_t> places; // the new places of the former references
    std::vector<const Read*> donors;
    for (size_t place = 0; place < check.reads.size(); ++place) {
        const MathScriptCheck::Input& input = check.inputs.at(check.reads[place]);
        const auto rank = [&](const Read& read) {
            const bool isSameInput = read.isPicked && input.name.empty() && read.input == check.reads[place];
            // The same input ranks 4 and the same channel 2, plus 1 for an unchanged number. So an
            // input keeps its filters even if it gets another channel.
            const int alike = isSameInput ? 4 : input.channel && read.source == input.channel ? 2 : 0;
            return alike + (alike && read.number == place + 1);
        };
        const auto best = std::ranges::max_element(former, {}, rank);
        donors.push_back(best != former.end() && rank(*best) > 0 ? &*best : nullptr);
        // A reference wanted by several places moves to the first of them; the later places copy
        // its filters below.
        if (donors.back()) places.emplace(donors.back(), uint16_t(place + 1));
    }
    std::vector<std::pair<RCPtr<SetupItem>, uint16_t>> moved;
    for (const Read& read : former)
        if (const auto place = places.find(&read); place == places.end()) {
            removeStages(channel, read.number);
            channel.removeReference(read.number);
        } else if (place->second != read.number) {
            // Fetched before any number changes, because the search goes by number.
            moved.emplace_back(channel.findReferenceItem(read.number), place->second);
        }
    // Temporary numbers prevent two references from having the same number.
    for (const auto& [reference, number] : moved) reference->insertValueT<uint16_t>(VID_RID, 0x4000 + number);
    // To swap references 1 and 2, they first become 0x4002 and 0x4001, and then 2 and 1.
    for (const auto& [reference, number] : moved) reference->insertValueT<uint16_t>(VID_RID, number);
    for (size_t place = 0; place < check.reads.size(); ++place) {
        const auto number = uint16_t(place + 1);
        setSourceItem(&channel, number, check.inputs.at(check.reads[place]).channel);
        // The donor's place is lower than this one, so its source is already set.
        if (donors[place] && places.at(donors[place]) != number)
            InputModifierChain(&channel, number)
                .copyFiltersFrom(InputModifierChain(&channel, places.at(donors[place])));
    }
}

/// Removes the conversion of an input, so that the script reads the shown value.
void MathsChannel::takeAsShown(uint16_t number) {
    if (const RCPtr<SetupItem> reference = channel.findReferenceItem(number))
        setInputLabel(reference.get(), std::nullopt);
    InputModifierChain chain(&channel, number);
    const RCPtr<SetupItem> stage = chain.conversionStage();
    if (!stage) return;
    const quor::units::UnitSystem& units = *channel.getSetup().getUnitSystem();
    // Both units are read before the stage is removed, as the former one may depend on it.
    const String former = units.abbreviationOf(keptInputUnits(&channel, number)),
                 shown = units.abbreviationOf(sourceUnits(chain));
    chain.remove(stage);
    // Warns only if the unit that the script reads has really changed.
    if (former == shown) return;
    channel.getSetup().getSetupCheck().addAdhocWarning(
        translate("'%0' takes '%1' %2 now, and no longer in \"%3\".")
            .arg(channelDisplayName(channel))
            .arg(chain.source()->getString(VID_NAME))
            .arg(shown.empty() ? translate("without units") : "in \"" + shown + "\"")
            .arg(former),
        RCPtr<SetupItem>(&channel));
}
