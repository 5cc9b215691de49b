/*
 * Lists the cases of a channel as rows with a condition and an output value, and edits them. The
 * output value is stored in the entry itself, but the condition is an input of the channel, found
 * by a number that follows from the entry's position. Adding, erasing and moving therefore have to
 * keep positions and input numbers in step. Setting, adding and moving go through runAsStep, with
 * the channel's name in the name of the step.
 */
#include "features/channels/editor/case_channel_model.h"

#include "framework/base/translate.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/run_as_step.h"
#include "setup/panels/cell_property.h"
#include "setup/pickers/channel_cell_editor.h"
#include "setup/pickers/kept_units_label.h"
#include "widgets/properties/real_property_policy.h"

using quor::translate;

namespace {

// Inputs count from 1 and entries from 0, so the third entry, at index 2, uses input 3. The number
// changes as soon as the entry moves.
uint16_t inputNumberOfCase(const SetupItem& entry) {
    return uint16_t(entry.indexInGroup() + 1);
}

quor::String caseStepName(const char* text, const quor::RCPtr<SetupItem>& channel) {
    const UnifiedChannel* const named = unifiedChannelOfItem(channel);
    return translate(text).arg(named ? named->displayName() : quor::String());
}

} // namespace

CaseChannelModel::CaseChannelModel() {
    const auto lostInput = [](const Row& entry) {
        return findLostChannel(*entry->getParent(), inputNumberOfCase(*entry));
    };
    Column& condition = addColumn(translate("Condition"), [lostInput](const Row& entry) {
        const UnifiedChannel* const channel = unifiedChannelOfItem(input(*entry));
        // Without a source, the cell names the channel that the input has lost, as found by
        // lostInput.
        if (!channel) return lostChannelText(lostInput(entry));
        const quor::String units =
            keptUnitsText(entry->getSetup(), keptInputUnits(entry->getParent(), inputNumberOfCase(*entry)));
        return units.empty() ? channel->name() : channel->name() + " " + units;
    });
    // The setter holds its own reference to the entry, which therefore outlives a change of rows
    // while the editor is open. The case's own channel is excluded from the choice because a
    // condition must not depend on it.
    condition.editorFactory = [lostInput](const Row& entry, const auto& cell) {
        const auto set = [entry](const Row& chosen) { setInput(*entry, chosen); };
        return createChannelEdit(cell, entry->getSetup(), input(*entry), set,
                                 {.excluded = entry->getParent(), .lost = lostInput(entry)});
    };

    Column& output =
        addColumn(translate("Output Value"), [](const Row& entry) { return quor::toString(value(*entry)); });
    // The kind is passed as a function, so it is looked up from the entry's channel when it is
    // needed and not fixed when the column is made.
    editProperty(output, [this](const Row& entry) {
        quor::RealPropertyPolicy number;
        number.kind = [entry] { return outputKind(entry->getParent()); };
        return makeCellProperty(
            *this, entry, [entry] { return value(*entry); },
            [entry](double typed) { setOutput(*entry, typed); }, number);
    });
}

void CaseChannelModel::setChannel(const quor::RCPtr<SetupItem>& item) {
    // The names are made here because they contain the channel's name, while erasing and moving
    // work on selections of rows.
    eraseOneName = eraseSeveralName = caseStepName("Remove input(s) from %0", item);
    moveName = caseStepName("Move input(s) on %0", item);
    setGroup(item ? item->getGroup(TID_GROUP) : nullptr);
    notifyChanged(); // the conditions are stored outside the group
}

CaseChannelModel::Row CaseChannelModel::input(const SetupItem& entry) {
    const uint16_t number = inputNumberOfCase(entry);
    // An entry whose number is out of range for inputs counts as having no condition.
    return isInputNumber(number) ? InputModifierChain(entry.getParent(), number).source() : nullptr;
}

double CaseChannelModel::value(const SetupItem& entry) {
    return entry.getValueOr<double>(VID_DOUBLE, 0);
}

void CaseChannelModel::setInput(const SetupItem& entry, const Row& condition) {
    if (!isInputNumber(inputNumberOfCase(entry))) return;
    runAsStep(entry.getSetup(), caseStepName("Set case input on %0", entry.getParent()),
              [&] { chooseSourceItem(entry.getParent(), inputNumberOfCase(entry), condition); });
}

void CaseChannelModel::setOutput(SetupItem& entry, double value) {
    // A cell's setter can still hold an entry that has been removed from the setup.
    if (!entry.isValid()) return;
    runAsStep(entry.getSetup(), caseStepName("Set case value on %0", entry.getParent()),
              [&] { entry.changeValueT<double>(VID_DOUBLE, value); });
}

SetupItems CaseChannelModel::addInputs(const SetupItems& conditions) {
    if (!isEditable()) return {};
    const quor::RCPtr<SetupGroup> cases = getGroup();
    return runAsStep(cases->getSetup(), caseStepName("Add input(s) to %0", cases->getParent()), [&] {
        SetupItems added;
        for (const Row& condition : conditions) {
            // Conditions beyond the limit are dropped, so the result can be shorter than
            // `conditions`.
            if (cases->count() >= mostListedInputs) break;
            const Row entry = added.emplace_back(cases->append());
            // The entry has to be in the group first, as its index gives both the starting output
            // value and the input number. The third case starts with the value 2 and uses input 3.
            entry->insertValueT<double>(VID_DOUBLE, entry->indexInGroup());
            setInput(*entry, condition);
        }
        return added;
    });
}

void CaseChannelModel::eraseItem(SetupItem& entry) {
    // The input has to go first: its number comes from the entry's place in the group, which the
    // entry loses when it is removed.
    if (isInputNumber(inputNumberOfCase(entry))) removeInput(*entry.getParent(), inputNumberOfCase(entry));
    entry.remove();
}

bool CaseChannelModel::moveSelection(const quor::ModelSelection& selection, int direction) {
    if (!isEditable()) return false;
    const Row channel = getGroup()->getParent();
    std::vector<std::pair<Row, Row>> references;
    // Pairs the entries with their references while the numbers still match the positions. After
    // the move, a search by number would find the reference of another case.
    for (const Row& entry : getGroup()->items())
        if (isInputNumber(inputNumberOfCase(*entry)))
            references.emplace_back(entry, channel->findReferenceItem(inputNumberOfCase(*entry)));
    // Example: A has input 1 and B has input 2. Moving B up puts it at index 0, so B's reference
    // is renumbered to 1 and A's to 2, and both cases keep their conditions. If the base class
    // moves nothing, the numbers stay untouched.
    return runAsStep(channel->getSetup(), moveName, [&] {
        if (!ItemListModel::moveSelection(selection, direction)) return false;
        for (const auto& [entry, reference] : references)
            if (reference) reference->changeValueT<uint16_t>(VID_RID, inputNumberOfCase(*entry));
        return true;
    });
}
