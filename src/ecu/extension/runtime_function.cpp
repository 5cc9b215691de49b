/*
 * Connects a declared function to a calibration: it sets up the formula that enables the function
 * and resolves the declared names to objects. The formula delivers its result through a callback,
 * and the owner is marked dirty only when the condition changes. The owner also decides whether a
 * formula is admitted, and is told the size of its constants. Without a definition the condition
 * is still set up, but no objects are bound.
 */
#include "ecu/extension/runtime_function.h"

#include <unordered_set>

#include "ecu/extension/runtime_functions.h"
#include "ecu/model/i_calibration.h"
#include "ecu/model/qin.h"

namespace quorcom {

namespace {

using BoundObjects = RuntimeFunction::Objects;

// A name is tried with each kind, so it can add several objects. Names that aren't found are
// skipped, and repeated names are added again.
void bindNames(BoundObjects& objects, Qin& qin, const edx::Names& names,
               std::initializer_list<ItemKind> kinds) {
    for (const std::string& name : names)
        for (const ItemKind kind : kinds)
            if (QinItem* const item = qin.findObject(kind, name)) objects.push_back(item->as<EcuObject>());
}

void bindNames(BoundObjects& objects, Qin& qin, const edx::NamedObjects& names) {
    using enum ItemKind;
    bindNames(objects, qin, names.channels, {Parameter});
    bindNames(objects, qin, names.options, {Option});
    bindNames(objects, qin, names.maps, {Map});
    bindNames(objects, qin, names.tables, {Table});
    bindNames(objects, qin, names.objects, {Parameter, Option, Map, Table});
}

// Quotes and backslashes are escaped so that they can't end the string early: the name a'b gives
// option('a\'b').
std::string formulaOfOption(const std::string& name) {
    std::string formula = "option('";
    for (const char character : name) {
        if (character == '\'' || character == '\\') formula += '\\';
        formula += character;
    }
    return formula + "')";
}

quor::parsers::Location placeInFile(const quor::parsers::Location& inFormula, quor::parsers::Location place) {
    place.column = inFormula.column + (inFormula.line <= 1 ? place.column : 0);
    place.line += std::max(inFormula.line - 1, 0);
    place.offset += inFormula.offset;
    return place;
}

} // namespace

RuntimeFunction::RuntimeFunction(RuntimeFunctions& owner, std::shared_ptr<const edx::Function> definition,
                                 ICalibration* calibration, quor::parsers::Reporter& reporter)
    : definition(std::move(definition)), owner(owner) {
    setUpCondition(calibration, reporter);
    if (calibration && calibration->definition()) bindObjects(*calibration->definition());
}

void RuntimeFunction::setUpCondition(ICalibration* calibration, quor::parsers::Reporter& reporter) {
    const edx::Expression &expression = definition->enableIf.expr, &option = definition->enableIf.option;
    const bool isWrittenOut = !expression.text.empty();
    if (!isWrittenOut && option.text.empty()) return;
    formula = std::make_unique<EnablerFormula>();
    formula->setCalibration(calibration);
    // The callback holds `this`, so the object must stay at its address while the formula can call
    // it.
    formula->setResultCallback([this](bool result) { setConditionResult(result); });
    std::string text = isWrittenOut ? expression.text : formulaOfOption(option.text);
    if (!owner.admitFormula(text.size())) return;
    formula->setFormula(std::move(text));
    owner.countConstants(formula->bytesOfConstants());
    // Positions in a generated formula mean nothing in the file, so the option's own place is
    // reported instead.
    for (const quor::parsers::Message& message : formula->messages())
        reporter.report({message.code,
                         isWrittenOut ? placeInFile(message.location, expression.location) : option.location,
                         message.text});
}

void RuntimeFunction::setConditionResult(bool result) {
    if (std::exchange(isConditionMet, result) != result) owner.markDirty();
}

void RuntimeFunction::bindObjects(Qin& qin) {
    bindNames(outputs, qin, definition->outputs, {ItemKind::Parameter});
    bindNames(inputs, qin, definition->inputs, {ItemKind::Parameter});
    bindNames(locals, qin, definition->locals, {ItemKind::Parameter});
    referencedObjects = locals;
    bindNames(referencedObjects, qin, *definition);
    BoundObjects named;
    bindNames(named, qin, definition->enableIf.exclude);
    std::unordered_set<const EcuObject*> excluded;
    for (const auto& object : named) excluded.insert(object.get());
    // Excluded parameters still count as channels; they are only left out of the controlled
    // objects.
    for (const auto& object : referencedObjects) {
        if (object->kind() == ItemKind::Parameter) channels.push_back(object);
        if (!excluded.contains(object.get())) controlledObjects.push_back(object);
    }
}

} // namespace quorcom
