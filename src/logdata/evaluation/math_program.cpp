/*
 * Turns the parser's calls into a list of instructions, and serves the finished program while it
 * runs. Names, unit texts and error messages are kept in lists, and an instruction holds only a
 * place in them, so these lists may grow but must not be reordered. An unknown name doesn't stop
 * parsing: it becomes an Error instruction, at which `prepare` later throws.
 */
#include "logdata/evaluation/math_program.h"

#include <algorithm>

#include "maths/math_errors.h"

namespace qtr {

namespace {

/// Returns the place of a name in the list. Adds a name that is new.
uint64_t placeOfName(std::vector<quor::String>& names, const quor::String& name) {
    // A search without a match gives the end, whose distance from the beginning is the size of the
    // list. That is also the place that the added name gets, so the result holds in both cases.
    const auto place = uint64_t(std::ranges::find(names, name) - names.begin());
    if (place == names.size()) names.push_back(name);
    return place;
}

quor::String messageOfFailedSearch(const quor::String& name, const MathFunctionSearch& search) {
    // The limits on the number of arguments are used only once the name is known to exist.
    if (!search.isNameKnown) return quor::translate("Undefined function: '%0'.").arg(name);
    if (search.fewestArguments == search.mostArguments)
        return quor::translate("Invalid number of arguments for function: '%0'. %1 expected.")
            .arg(name)
            .arg(search.mostArguments);
    return quor::translate(
               "Invalid number of arguments for function: '%0'. Between %1 and %2 arguments expected.")
        .arg(name)
        .arg(search.fewestArguments)
        .arg(search.mostArguments);
}

} // namespace

void throwRecursiveReference(const quor::String& channelName) {
    throw MathVMException(quor::translate("Recursive channel reference [%0]").arg(channelName));
}

void MathProgram::emitOperator(MathOp op) {
    isMultiLayer |= op == MathOp::EnterLayer;
    instructions.push_back({op});
}

// `bindChannels` calls this too, so the list of channel names can still grow after parsing.
MathValue MathProgram::nameChannel(const quor::String& name) {
    return {MathValueKind::ChannelName, placeOfName(channelNames, name)};
}

void MathProgram::emitChannel(const quor::String& name, ScriptRange) {
    instructions.push_back(MathInstruction::push(nameChannel(name)));
}

const quor::units::Unit* MathProgram::findUnit(const quor::String& text) const {
    return info && info->units ? info->units->effective().lookupUnit(quor::units::UnitID::fromText(text))
                               : nullptr;
}

void MathProgram::emitUnits(const quor::String& units, ScriptRange place) {
    // The error comes before the conversion, so that `prepare` throws the error's message.
    if (info && !findUnit(units)) emitError(quor::translate("Undefined units: '%0'.").arg(units), place);
    // The size of the list is the place that the text is about to get, so the instruction must be
    // added before the text.
    instructions.push_back({MathOp::ConvertUnitsUnresolved, unitTexts.size()});
    unitTexts.push_back(units);
}

void MathProgram::emitVariable(const quor::String& name, ScriptRange) {
    instructions.push_back(
        MathInstruction::push({MathValueKind::Variable, placeOfName(variableNames, name)}));
}

void MathProgram::emitInputVariable(uint64_t index, ScriptRange place) {
    // The place counts bytes of UTF-8, so the script is converted before it is cut. If an input
    // occurs repeatedly, its last spelling is kept.
    inputTexts[index] = script.toUtf8().substr(size_t(place.offset), size_t(place.length));
    instructions.push_back(MathInstruction::push({MathValueKind::InputVariable, index}));
}

void MathProgram::emitCall(const quor::String& name, int argumentCount, ScriptRange place) {
    // Recorded before the search, so `callsFunction` is also true for a function that is unknown
    // or has the wrong number of arguments.
    calledFunctions.insert(name);
    const MathFunctionSearch search =
        info && info->functions ? findFunction(*info->functions, name, argumentCount) : MathFunctionSearch();
    // The Error takes the place of the call and leaves the arguments unused. This doesn't upset
    // the tracking of units, since `resolveUnits` throws at the Error before it follows later
    // code.
    if (!search.function) return emitError(messageOfFailedSearch(name, search), place);
    needs |= search.function->needs;
    instructions.push_back(
        {.op = MathOp::Call, .function = search.function, .argumentCount = size_t(argumentCount)});
}

void MathProgram::emitConstant(const quor::String& name, ScriptRange place) {
    // Constants of the info come first, so they hide built-in ones of the same name.
    const MathConstant* constant = info ? findConstant(info->constants, name) : nullptr;
    if (!constant) constant = findConstant(builtInConstants(), name);
    if (!constant) return emitError(quor::translate("Undefined constant: '%0'.").arg(name), place);
    std::visit([this](auto value) { instructions.push_back(MathInstruction::push(value)); }, constant->value);
}

void MathProgram::emitError(const quor::String& message, ScriptRange place) {
    instructions.push_back({MathOp::Error, nameErrors.size()});
    nameErrors.push_back({false, place, message});
}

LogTime MathProgram::timebaseTimeOf(uint64_t index) {
    MathChannelReader* const reader = timebase();
    if (!reader) return 0;
    if (reader->fixedPeriod() == 0) reader->seek(index); // this also reads the times of the next samples
    return reader->timeOfIndex(index);
}

void MathProgram::resetRunState() {
    runState.calls.clear();
    runState.ownValues = {};
    for (MathChannelReader& reader : readers) reader.releaseWindows();
}

MathLayerState& MathProgram::layer(int64_t index) {
    if (index >= 0 && index < std::ssize(layerStates)) return layerStates[size_t(index)];
    // Users count layers from 1, so index 3 is reported as layer 4, and index -1 as layer 0. The
    // addition is unsigned because the largest index would overflow a signed one; it wraps to a
    // negative number instead.
    const auto number = int64_t(uint64_t(index) + 1);
    throw MathVMException(
        quor::translate(number <= 0 ? "Invalid layer '%0'." : "Invalid layer: '%0'").arg(number));
}

quor::String MathProgram::variableName(MathValue reference) const {
    if (reference.kind == MathValueKind::Variable) return variableNames[reference.payload];
    const auto text = inputTexts.find(reference.payload);
    return text == inputTexts.end() ? quor::String() : text->second;
}

} // namespace qtr
