/*
 * Keeps a maths sensor in two forms: the script as text, and its formula as one TID_GROUP item per
 * operator, constant or input. `setMathScript` parses a script and writes both forms,
 * `loadMathFormula` rebuilds the formula from the items, and `getMathScript` prints that formula
 * if no text is stored. The items don't tell which input they use, so loading numbers the inputs
 * in order of use. `getMathScriptWithInputNames` bridges these two ways of counting to find the
 * right channel names.
 */
#include "setup/sensors/maths_sensor.h"

#include <algorithm>

#include "maths/math_errors.h"
#include "maths/setup_script.h"
#include "setup/store/ids.h"

using qtr::DisplayOperator;

namespace {

// Deletes the value of the other kind because `setMathScript` may reuse an item. `loadMathFormula`
// looks at VID_OPERATOR first, so a leftover operator would hide a new constant. Every input is
// stored as operator 0, which drops its number.
void saveEntry(SetupItemAdaptor item, const qtr::MathOperatorEntry& entry) {
    if (entry.code == DisplayOperator::Number) {
        item.changeValueT<double>(VID_DOUBLE, entry.constant);
        item.deleteValue(VID_OPERATOR);
    } else {
        item.changeValueT<int16_t>(VID_OPERATOR, entry.isInput() ? int16_t(0) : int16_t(entry.code));
        item.deleteValue(VID_DOUBLE);
    }
}

quor::String printedFormula(const SetupItemAdaptor& sensor) {
    try {
        return loadMathFormula(sensor).scriptTextFromTree();
    } catch (const qtr::MathVMException&) {
        return {}; // the error has already been logged
    }
}

void loadRange(const SetupItemAdaptor& sensor, qtr::MathOperatorList& formula) {
    // The fixed limits count as a pair and switch the automatic range off, whatever VID_AUTO says.
    // Without the pair, VID_LOW takes precedence over a lone VID_MIN, and the high end comes from
    // VID_HIGH. Values that are missing leave the defaults of the list.
    const bool hasLimits = sensor.hasValue(VID_MIN) && sensor.hasValue(VID_MAX);
    formula.autoRange = !hasLimits && sensor.getBool(VID_AUTO, true);
    formula.low = sensor.getValueOr<double>(VID_MIN, formula.low);
    if (!hasLimits) formula.low = sensor.getValueOr<double>(VID_LOW, formula.low);
    formula.high = sensor.getValueOr<double>(hasLimits ? VID_MAX : VID_HIGH, formula.high);
}

/// Returns the names of the channel's references 1, 2, 3 ... Missing references have empty names.
quor::StringList namesOfReferences(const SetupItemAdaptor& channel) {
    quor::StringList names;
    for (const SetupItemAdaptor reference : channel.childRange(TID_REFERENCE)) {
        const size_t number = reference.getValueOr<uint16_t>(VID_RID, 0);
        // Number 0 also covers references without VID_RID. The upper bound limits how far a stored
        // number can grow the list. A single reference 3 gives two empty names and then its own.
        if (number == 0 || number > qtr::MathAst::mostInputs) continue;
        if (number > names.size()) names.resize(number);
        names[number - 1] = reference.getString(VID_NAME);
    }
    return names;
}

/// Returns the inputs in the order in which the formula uses them, with repetitions.
std::vector<unsigned> inputsTakenBy(const qtr::MathOperatorList& formula) {
    std::vector<unsigned> inputs;
    for (const qtr::MathOperatorEntry& entry : formula.entries)
        if (entry.isInput()) inputs.push_back(entry.inputIndex());
    return inputs;
}

} // namespace

qtr::MathOperatorList loadMathFormula(const SetupItemAdaptor& sensor) {
    qtr::MathOperatorList formula;
    loadRange(sensor, formula);
    unsigned inputs = 0;
    for (const SetupItemAdaptor item : sensor.childRange(TID_GROUP)) {
        // A code of 0 or less is an input and takes the next free number. A formula that
        // multiplies an input by itself therefore loads with inputs 0 and 1, and the channel needs
        // a reference for each. Items with neither value are skipped.
        if (const auto code = item.getValueTP<int16_t>(VID_OPERATOR)) {
            formula.entries.push_back(*code <= 0 ? qtr::MathOperatorEntry::input(inputs++)
                                                 : qtr::MathOperatorEntry{DisplayOperator(*code)});
        } else if (const auto constant = item.getValueTP<double>(VID_DOUBLE)) {
            formula.entries.push_back({DisplayOperator::Number, *constant});
        }
    }
    return formula;
}

qtr::MathOperatorList loadMathChannel(const SetupItemAdaptor& channel) {
    qtr::MathOperatorList formula = loadMathFormula(channel.getReference(RID_SENSOR));
    formula.name = channel.getString(VID_NAME);
    formula.channelNames = namesOfReferences(channel);
    return formula;
}

quor::String getMathScript(const SetupItemAdaptor& sensor) {
    // An empty text counts as missing, so the search goes on to the next place.
    for (const uint16_t vid : {VID_MATH_FUNCTION_SRC, VID_LONG_VARSTR}) {
        const quor::String script = sensor.getString(vid);
        if (!script.empty()) return script;
    }
    return printedFormula(sensor);
}

quor::String getMathScriptWithInputNames(const SetupItemAdaptor& sensor, const SetupItemAdaptor& channel) {
    const quor::String script = getMathScript(sensor);
    const quor::StringList references = namesOfReferences(channel);
    const std::vector<unsigned> inputs =
        inputsTakenBy(qtr::parseSetupScript(script, qtr::ChannelNames::Allowed).formula.toOperatorList());
    // Only a script that was converted from the formula can differ. Its "$2" is the second reference.
    if (inputs.size() != inputsTakenBy(loadMathFormula(sensor)).size())
        return qtr::nameScriptInputs(script, references);
    quor::StringList names(qtr::MathAst::mostInputs);
    // `inputs` holds the script's input at each use, `references` the name for each use. With
    // inputs {1, 0, 1} and references {A, B, C}, input 1 gets A and input 0 gets B; the third use
    // finds input 1 already named and ignores C.
    for (size_t place = 0; place < std::min(inputs.size(), references.size()); ++place)
        if (names[inputs[place]].empty()) names[inputs[place]] = references[place];
    return qtr::nameScriptInputs(script, names);
}

bool setMathScript(SetupItemAdaptor sensor, const quor::String& script) {
    const qtr::SetupScript parsed = qtr::parseSetupScript(script, qtr::ChannelNames::Allowed);
    // Parsing comes before the first change, so a rejected script leaves the sensor as it was.
    if (!parsed.result.ok) return false;
    const auto entries = parsed.formula.toOperatorList().entries;
    sensor.changeString(VID_MATH_FUNCTION_SRC, script);
    sensor.setItemCount(TID_GROUP, entries.size());
    for (uint32_t index = 0; index < entries.size(); ++index)
        saveEntry(sensor.getItem(TID_GROUP, index), entries[index]);
    return true;
}

// Changes just the texts, since the items of a formula hold no channel names. A sensor without a
// text doesn't get one.
void renameChannelInScripts(const SetupItemAdaptor& infoItem, const quor::String& oldName,
                            const quor::String& newName) {
    for (SetupItemAdaptor sensor : infoItem.childRange(TID_MATHS))
        for (const uint16_t vid : {VID_MATH_FUNCTION_SRC, VID_LONG_VARSTR})
            if (const auto script = sensor.findString(vid))
                sensor.changeString(vid, qtr::renameScriptChannel(*script, oldName, newName));
}
