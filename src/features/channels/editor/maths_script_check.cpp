/*
 * Checks the script of a maths channel, tells the user the result, and stores the script with its
 * inputs. checkWith parses the script, finds a channel for each input by its name or among the
 * picked ones, and gathers errors as texts; both display and storing rest on its result.
 * storeScript writes the child inputs and the texts in any case, but the program and the
 * references only for a script without errors. After a faulty script the references therefore
 * still belong to an earlier program, which isAheadOfProgram finds out before pickedInputs relies
 * on them.
 */
#include "features/channels/editor/maths_script_check.h"

#include <algorithm>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "maths/math_errors.h"
#include "maths/setup_script.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/input_modifier_chain.h"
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

using PickedInputs = std::map<unsigned, RCPtr<SetupItem>>;

// Limits the places at which a program may read, as each needs a reference of its own, and also
// the index of an input that can be set.
constexpr unsigned mostReads = qtr::MathAst::mostInputs;

// Null stands for an invalid channel, one without a sensor and one with a sensor of another kind.
// storeScript doesn't test for it, so its callers do.
RCPtr<SetupItem> mathsSensorOf(const SetupItem& channel) {
    RCPtr<SetupItem> sensor = channel.isValid() ? channel.getReference(RID_SENSOR) : nullptr;
    return sensor && sensor->getTid() == TID_MATHS ? sensor : nullptr;
}

bool hasScriptText(const SetupItem& sensor) {
    return !sensor.getString(VID_MATH_FUNCTION_SRC).empty() || !sensor.getString(VID_LONG_VARSTR).empty();
}

// Lists an input once for each time it is read: a program that takes input 0, then 1, then 0 again
// gives {0, 1, 0}.
std::vector<unsigned> readsOf(const qtr::MathOperatorList& program) {
    std::vector<unsigned> reads;
    for (const qtr::MathOperatorEntry& entry : program.entries)
        if (entry.isInput()) reads.push_back(entry.inputIndex());
    return reads;
}

String circleMessage() {
    return translate("Can't set a source channel that would cause a circular reference");
}

/// What the references tell of the inputs, in channels whose children don't.
PickedInputs referencedInputs(const SetupItem& channel, SetupItem& sensor) {
    std::vector<unsigned> reads;
    if (hasScriptText(sensor)) {
        const String script = getMathScript(&sensor);
        reads = readsOf(qtr::parseSetupScript(script, qtr::ChannelNames::Allowed).formula.toOperatorList());
    } else {
        // A printed program has an input for each place. Without one, "$1" is the primary input.
        reads = readsOf(loadMathFormula(&sensor));
        if (sensor.itemCount(TID_GROUP) == 0) reads = {0};
    }
    PickedInputs inputs;
    // References count from 1, places from 0. For reads {0, 1, 0}, references 1 and 3 both serve
    // input 0; emplace keeps the first that has a source.
    for (size_t place = 0; place < std::min<size_t>(reads.size(), mostReads); ++place)
        if (auto source = InputModifierChain::skipModifiers(channel.getReference(uint16_t(place + 1))))
            inputs.emplace(reads[place], std::move(source));
    return inputs;
}

// Looks for a numeric member of the channel first, then for one that can be an input, hidden ones
// included. Null means that the name is unknown or that no member fits.
RCPtr<SetupItem> findScriptChannel(Setup& setup, const String& name) {
    UnifiedChannel* const channel = setup.part<UnifiedChannelModel>().findByName(name);
    SetupChannel* member =
        channel ? channel->firstMatching(ChannelFlag::Numeric | FilterWord::WithHidden) : nullptr;
    if (channel && !member) member = channel->firstMatching(FilterWord::Inputs | FilterWord::WithHidden);
    return member ? member->item() : nullptr;
}

void parseInto(MathScriptCheck& check, const String& script) {
    const qtr::SetupScript parsed = qtr::parseSetupScript(script, qtr::ChannelNames::Allowed);
    check.names = parsed.names;
    if (!parsed.result.ok) check.errors.push_back(parsed.result.message);
    // The same message can come from several places in the script, and is listed once.
    for (const qtr::MathParseResult& error : parsed.formula.errors())
        if (std::ranges::find(check.errors, error.message) == check.errors.end())
            check.errors.push_back(error.message);

    const qtr::MathOperatorList program = parsed.formula.toOperatorList();
    check.reads = readsOf(program);
    // So far the errors are those of parsing alone. They decide whether the inputs come from the
    // program or from the names in the text.
    if (check.isOk()) {
        check.interpretation = parsed.formula.toScript(program.channelNames);
        for (const unsigned input : check.reads) check.inputs[input];
    } else {
        // The rows of a script that is being written stay.
        for (const qtr::MathTokenRecord& name : parsed.names)
            if (name.kind == qtr::MathOp::PushInputVariable && name.input < mostReads)
                check.inputs[unsigned(name.input)];
    }
    // A script without errors gets names only for inputs that its program reads. With errors no
    // program can be relied on, so all names are kept.
    for (const auto& [name, input] : parsed.formula.inputOfChannel())
        if (!check.isOk() || check.inputs.contains(input)) check.inputs[input].name = name;
    // This is tested last, so a script that merely reads too often still has its interpretation
    // and its inputs.
    if (check.reads.size() > mostReads)
        check.errors.push_back(
            translate("The script reads its inputs %0 times, but a display takes no more than %1")
                .arg(check.reads.size())
                .arg(mostReads));
}

MathScriptCheck checkWith(const SetupItem& channel, const String& script, const PickedInputs& picked) {
    MathScriptCheck check;
    try {
        parseInto(check, script);
    } catch (const quor::Exception& error) {
        // The message replaces those gathered before the exception. The loop below still handles
        // the inputs found until then.
        check.errors = {error.message()};
    }
    for (auto& [index, input] : check.inputs) {
        const bool isNamed = !input.name.empty();
        // A name goes before a pick: a named input whose channel is missing is an error, even if a
        // channel was picked for it.
        if (isNamed) input.channel = findScriptChannel(channel.getSetup(), input.name);
        if (!isNamed && picked.contains(index)) input.channel = picked.at(index);
        if (isNamed && !input.channel)
            check.errors.push_back(translate("Missing channel '%0'").arg(input.name));
        // A source that is itself computed from this channel would close a circle.
        if (input.channel && isReachable(*input.channel, channel)) check.errors.push_back(circleMessage());
    }
    return check;
}

/// Whether the program, as the display numbers its inputs, takes a channel where the script reads the input.
bool isTakenAt(const SetupItem& channel, size_t place, const RCPtr<SetupItem>& source) {
    return InputModifierChain::skipModifiers(channel.getReference(uint16_t(place + 1))) == source;
}

/// A script that was stored with errors says nothing of the references: those serve the last program. They
/// still do when the errors have gone by themselves, as when the missing channel was created.
bool isAheadOfProgram(const SetupItem& channel, SetupItem& sensor) {
    if (channel.itemCount(TID_CHANNEL) == 0 || !hasScriptText(sensor)) return false;
    // No picks are handed over, so only named inputs have a channel that can be compared with the
    // references.
    const MathScriptCheck check = checkWith(channel, getMathScript(&sensor), {});
    if (!check.isOk()) return true;
    for (size_t place = 0; place < check.reads.size(); ++place) {
        const MathScriptCheck::Input& input = check.inputs.at(check.reads[place]);
        // If the script names "A" at the first place but reference 1 leads to "B", the references
        // serve another program.
        if (!input.name.empty() && !isTakenAt(channel, place, input.channel)) return true;
    }
    return false;
}

/// Tells programs apart that don't compute the same. Their inputs count by their places.
String formulaText(qtr::MathOperatorList program) {
    unsigned place = 0;
    // Each read gets its place as its number, so reads {0, 1, 0} and {4, 2, 7} both become 0, 1,
    // 2. Whether the channels agree is for isComputed to compare.
    for (qtr::MathOperatorEntry& entry : program.entries)
        if (entry.isInput()) entry = qtr::MathOperatorEntry::input(place++);
    program.channelNames.clear();
    try {
        return program.scriptTextFromTree();
    } catch (const qtr::MathVMException&) {
        return {}; // it is no formula
    }
}

/// Whether the display computes a script that has no errors, from the same channels.
bool isComputed(const SetupItem& channel, SetupItem& sensor, const String& script,
                const MathScriptCheck& check) {
    // The channels are compared place by place first, because formulaText drops the numbers and
    // names of the inputs.
    for (size_t place = 0; place < check.reads.size(); ++place)
        if (!isTakenAt(channel, place, check.inputs.at(check.reads[place]).channel)) return false;
    const qtr::SetupScript parsed = qtr::parseSetupScript(script, qtr::ChannelNames::Allowed);
    return formulaText(loadMathFormula(&sensor)) == formulaText(parsed.formula.toOperatorList());
}

PickedInputs pickedInputs(const SetupItem& channel) {
    const RCPtr<SetupItem> sensor = mathsSensorOf(channel);
    PickedInputs inputs =
        sensor && !isAheadOfProgram(channel, *sensor) ? referencedInputs(channel, *sensor) : PickedInputs();
    // The children come second and overwrite what the references gave for the same input. A child
    // without a source leaves that in place.
    for (uint32_t index = 0; index < channel.itemCount(TID_CHANNEL); ++index)
        if (auto source = channel.itemAt(TID_CHANNEL, index)->getReference(RID_INPUT))
            inputs[index] = std::move(source);
    return inputs;
}

void storeInputs(SetupItem& channel, const PickedInputs& inputs) {
    // Missing children are appended up to the index: with one child, input 3 makes it four, and
    // those between stay empty. Inputs that aren't in the map keep their children.
    for (const auto& [index, source] : inputs) {
        while (channel.itemCount(TID_CHANNEL) <= index) channel.appendItem(TID_CHANNEL);
        channel.itemAt(TID_CHANNEL, index)->setReference(RID_INPUT, source);
    }
}

// Needs a check without errors: only then does each read have an entry in `inputs`, and do the
// reads fit the references.
void storeReferences(SetupItem& channel, const MathScriptCheck& check) {
    for (uint16_t number = 1; number <= mostReads; ++number) {
        if (number <= check.reads.size()) {
            const RCPtr<SetupItem>& source = check.inputs.at(check.reads[number - 1]).channel;
            setSourceItem(&channel, number, source);
            if (!source && isReferenceBroken(channel, number)) channel.removeReference(number);
        } else if (channel.hasReference(number)) {
            // Numbers past the last read are freed with their stages: when a formula goes from
            // three reads to one, references 2 and 3 are removed.
            removeStages(channel, number);
            channel.removeReference(number);
        }
    }
}

// Stores the script as it was written, and a second text in which the inputs are named after their
// channels. An input without a known channel has an empty name there.
void storeTexts(SetupItem& sensor, const String& script, const PickedInputs& inputs) {
    quor::StringList names(mostReads);
    for (const auto& [index, source] : inputs)
        if (const UnifiedChannel* const named = unifiedChannelOfItem(source); named && index < mostReads)
            names[index] = named->name();
    sensor.changeString(VID_LONG_VARSTR, qtr::nameScriptInputs(script, names));
    sensor.changeString(VID_MATH_FUNCTION_SRC, script);
}

void storeScript(SetupItem& channel, const String& script, PickedInputs inputs) {
    const MathScriptCheck check = checkWith(channel, script, inputs);
    // Channels that were found by name go to the children as well. With errors, the picks are
    // stored as they came.
    if (check.isOk())
        for (const auto& [index, input] : check.inputs) inputs[index] = input.channel;
    storeInputs(channel, inputs);
    // The program looks for the sensor of a predefined channel when it opens the setup.
    const RCPtr<SetupItem> sensor = channel.isPredefined() ? mathsSensorOf(channel) : unshareSensor(channel);
    storeTexts(*sensor, script, inputs);
    // Program and references have to match each other, so a script with errors leaves both alone.
    if (!check.isOk()) return;
    setMathScript(sensor.get(), script);
    storeReferences(channel, check);
}

String shortened(const String& message) {
    // The dots are added to the 80 characters: a message of 81 becomes one of 83.
    constexpr size_t mostCharacters = 80;
    return message.length() > mostCharacters ? String(message.substr(0, mostCharacters)) + "..." : message;
}

} // namespace

MathScriptCheck::MathScriptCheck(const SetupItem& channel, const String& script)
    : MathScriptCheck(checkWith(channel, script, pickedInputs(channel))) {
    const RCPtr<SetupItem> sensor = mathsSensorOf(channel);
    // Only the stored script can wait, not one that is being typed. isOk has to come first, since
    // isComputed looks up an entry for each read.
    waitsForApply = isOk() && sensor && !channel.isPredefined() && script == getMathScript(sensor.get()) &&
                    !isComputed(channel, *sensor, script, *this);
}

String MathScriptCheck::statusText() const {
    // A waiting script has no errors either, so this is asked before isOk.
    if (waitsForApply) return translate("No Errors, but not applied yet");
    if (isOk()) return translate("No Errors");
    return errors.size() == 1 ? translate("Error: %0").arg(shortened(errors.front())).text()
                              : translate("Errors in Maths");
}

String MathScriptCheck::details() const {
    if (waitsForApply)
        return translate("The display still computes the script before this one. Apply this one to use it.");
    if (isOk()) return translate("Maths Interpretation:\n%0").arg(interpretation);
    return quor::join(errors, "\n");
}

void applyMathScript(SetupItem& channel, const String& script) {
    if (!mathsSensorOf(channel)) return;
    runAsStep(channel.getSetup(), translate("Changed Maths Script"),
              [&] { storeScript(channel, script, pickedInputs(channel)); });
}

void setMathInput(SetupItem& channel, const String& script, unsigned input, const RCPtr<SetupItem>& source) {
    if (!mathsSensorOf(channel) || input >= mostReads) return;
    // Thrown before the step begins, so the setup is unchanged.
    if (source && isReachable(*source, channel)) throw quor::Exception(circleMessage());
    PickedInputs inputs = pickedInputs(channel);
    // A null source is kept as an entry and empties the child. If the script names this input and
    // has no errors, storeScript puts the named channel in place of the pick.
    inputs[input] = source;
    runAsStep(channel.getSetup(), translate("Changed Maths Channel Input"),
              [&] { storeScript(channel, script, inputs); });
}

void connectMathInputs(SetupItem& channel) {
    const RCPtr<SetupItem> sensor = mathsSensorOf(channel);
    if (!sensor || !hasScriptText(*sensor)) return;
    const MathScriptCheck check(channel, getMathScript(sensor.get()));
    // The sensor already has its program, so only the references are written.
    if (check.isOk())
        runAsStep(channel.getSetup(), translate("Changed Maths Channel Input"),
                  [&] { storeReferences(channel, check); });
}

void upgradeMathScript(SetupItem& channel) {
    const RCPtr<SetupItem> sensor = mathsSensorOf(channel);
    // An empty source text marks a script that hasn't been upgraded. storeTexts fills it, so the
    // next call ends here.
    if (!sensor || channel.isPredefined() || !sensor->getString(VID_MATH_FUNCTION_SRC).empty()) return;
    Setup& setup = channel.getSetup();
    const String script = getMathScript(sensor.get());
    if (script.empty() || setup.isReplaying() || setup.isUndoExecuting() ||
        setup.getSetupKind() == Setup::Kind::Locked)
        return;

    const String stored = loadMathFormula(sensor.get()).scriptText();
    // The user is told only if there was no script text at all and the program reads differently
    // as a script.
    if (!hasScriptText(*sensor) && stored != script)
        setup.getSetupCheck().addAdhocInfo(
            translate("Interpreted legacy Maths script \"%0\" as \"%1\"").arg(stored).arg(script),
            RCPtr<SetupItem>(&channel));
    runAsStep(setup, translate("Updated Maths Script"), [&] {
        // The inputs are read before anything is stored, as the children and texts written below
        // affect what pickedInputs returns. Program and references stay untouched.
        const PickedInputs inputs = pickedInputs(channel);
        storeInputs(channel, inputs);
        storeTexts(*sensor, script, inputs);
    });
}
