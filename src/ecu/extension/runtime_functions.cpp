/*
 * Decides which functions of an extension are enabled, and switches the objects of the definition
 * to match. The constructor builds one runtime function per id and then links them into a graph by
 * the names of their nested functions. An `update` that finds the dirty mark walks this graph from
 * the roots, marks the functions, and then switches the objects that they control. The raw
 * pointers in the graph point to functions that `functionsById` owns, and that map stays as it is
 * after construction.
 */
#include "ecu/extension/runtime_functions.h"

#include <algorithm>
#include <unordered_set>

#include "ecu/extension/ecu_def_extension.h"
#include "ecu/model/i_calibration.h"
#include "ecu/model/qin.h"
#include "framework/base/translate.h"

namespace quorcom {

namespace {

constexpr size_t mostFormulaBytes = 1 << 21;

/// Returns the given functions and all that inherit from them, but stops before a function that fails the
/// test.
template <class Test>
std::unordered_set<RuntimeFunction*> heirsOf(std::vector<RuntimeFunction*> waiting, Test passes) {
    std::unordered_set<RuntimeFunction*> reached;
    while (!waiting.empty()) {
        RuntimeFunction* const next = waiting.back();
        waiting.pop_back();
        // The test comes first, so a failing function also blocks the way to its heirs, unless
        // another parent leads to them. The insertion fails for a function that was already
        // reached, which ends the walk in cycles.
        if (passes(*next) && reached.insert(next).second)
            waiting.insert(waiting.end(), next->inheritingChildren.begin(), next->inheritingChildren.end());
    }
    return reached;
}

} // namespace

RuntimeFunctions::RuntimeFunctions(ICalibration* calibration, const EcuDefExtension& extension,
                                   quor::parsers::Reporter& reporter)
    : calibration(calibration), definition(calibration ? calibration->definition() : nullptr) {
    // A later function with the same id replaces the earlier one. Links must therefore wait until
    // the map is complete, or they could point to a destroyed function.
    for (const auto& function : extension.allFunctions)
        functionsById[function->id] =
            std::make_unique<RuntimeFunction>(*this, function, calibration, reporter);
    if (hasRefusedFormula)
        reporter.report(
            {quor::parsers::Code::Internal, {}, quor::translate("EDX conditions are too large").toUtf8()});
    linkFunctions();
}

RuntimeFunctions::~RuntimeFunctions() {
    // Another calibration governs the objects by now, so their state is left alone.
    if (isDisplaced()) return;
    for (const auto& object : disabledObjects)
        if (object) object->setActive(true);
}

bool RuntimeFunctions::admitFormula(size_t bytes) {
    formulaBytes += bytes;
    // The sum never shrinks, so after one refusal later formulas are refused too, however small
    // they are.
    hasRefusedFormula = formulaBytes > mostFormulaBytes;
    return !hasRefusedFormula;
}

bool RuntimeFunctions::isDisplaced() const {
    return definition && definition->calibration() && calibration != definition->calibration();
}

void RuntimeFunctions::linkFunctions() {
    std::unordered_set<const RuntimeFunction*> nested;
    for (const auto& [id, function] : functionsById) {
        const edx::Names& names = function->definition->enableIf.exclude.functions;
        const std::unordered_set<std::string_view> excluded(names.begin(), names.end());
        for (const std::string& name : function->definition->functions) {
            const auto child = functionsById.find(name);
            if (child == functionsById.end()) continue;
            function->children.push_back(child->second.get());
            if (!excluded.contains(name)) function->inheritingChildren.push_back(child->second.get());
            // Excluded children count as nested too, so they don't become roots.
            nested.insert(child->second.get());
        }
    }
    for (const auto& [id, function] : functionsById)
        if (!nested.contains(function.get())) rootFunctions.push_back(function.get());
}

const RuntimeFunction* RuntimeFunctions::find(const std::string& id) const {
    const auto found = functionsById.find(id);
    return found == functionsById.end() ? nullptr : found->second.get();
}

void RuntimeFunctions::recomputeEnables() {
    const auto any = [](const RuntimeFunction&) { return true; };
    const auto reached = heirsOf(rootFunctions, any);
    const auto enabled =
        heirsOf(rootFunctions, [](const RuntimeFunction& each) { return each.conditionResult(); });
    std::vector<RuntimeFunction*> withCondition;
    std::ranges::copy_if(reached, std::back_inserter(withCondition), &RuntimeFunction::hasCondition);
    // Control passes on whether the conditions are true or false, so it depends only on the links.
    const auto controlled = heirsOf(withCondition, any);
    for (const auto& [id, function] : functionsById) {
        // Functions that no root reaches, such as two that contain only each other, count as
        // enabled.
        function->enabled = enabled.contains(function.get()) || !reached.contains(function.get());
        function->controlled = controlled.contains(function.get());
    }
}

bool RuntimeFunctions::update(std::vector<DataRef>* changes) {
    // The order matters: while displaced, the dirty mark stays set, so the change is still pending
    // if this calibration becomes current again.
    if (isDisplaced() || !std::exchange(isDirty, false)) return false;
    recomputeEnables();
    std::unordered_map<EcuObject*, bool> isWanted;
    std::vector<EcuObject*> concerned;
    const auto want = [&](const quor::GuardedPtr<EcuObject>& object, bool isOn) {
        if (!object) return;
        const auto [entry, isNew] = isWanted.try_emplace(object.get(), isOn);
        // One enabled function is enough to keep an object on, whatever the others say.
        entry->second |= isOn;
        if (isNew) concerned.push_back(object.get());
    };
    for (const auto& [id, function] : functionsById)
        if (function->controlled)
            for (const auto& object : function->controlledObjects) want(object, function->enabled);
    disabledObjects.clear();
    bool isAnySwitched = false;
    for (EcuObject* const object : concerned) {
        // The list was cleared, so it must also take objects that an earlier update switched off.
        // The destructor would otherwise leave them off.
        if (!isWanted[object]) disabledObjects.push_back(object);
        if (object->isActive() == isWanted[object]) continue;
        object->setActive(isWanted[object]);
        isAnySwitched = true;
        const DataRef place = object->dataReference(defaultPosition, calibration.get());
        if (changes && !place.isEmpty()) changes->push_back(place);
    }
    return isAnySwitched;
}

} // namespace quorcom
