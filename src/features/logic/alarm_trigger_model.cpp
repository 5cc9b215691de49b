/*
 * Keeps a predefined output channel whose references point to the trigger channels, a maths item
 * that adds them up, and an event that opens the alarm page. The list's check boxes are read from
 * these references, and `setTrigger` changes them in one undo step, creating the items for the
 * first trigger and deleting them with the last. After each update of the setup, `onEndUpdate`
 * repairs the items through `validate` and notifies the views if the triggers differ from those
 * last told. During undo and redo it repairs nothing.
 */
#include "features/logic/alarm_trigger_model.h"

#include <algorithm>

#include "features/events/keypad_events.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "maths/setup_script.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/sensors/maths_sensor.h"
#include "setup/sensors/sensor_types.h"

using quor::ModelIndex;
using quor::RCPtr;
using quor::translate;
using quor::ValueRole;

namespace {

constexpr const char* alarmOutputName = "Alarm Page Trigger";
constexpr const char* alarmMathsName = "Alarm Page Math";

bool hasAlarmPage(const Setup& setup) {
    return setup.getDisplayType().id == DISPLAY_KLX_JW7;
}

uint16_t alarmPageOf(const Setup& setup) {
    constexpr uint16_t noPage = 0xFFFF;
    return hasAlarmPage(setup) ? PAGE_ALARM_SCREEN : noPage;
}

/// True if this is the channel that opens the alarm page. On displays without that page, a user's channel may
/// have the same name.
bool isAlarmOutput(const SetupItem& channel) {
    // The name alone isn't enough: the channel must also be predefined, be on a display with the
    // alarm page, or be fed by the maths item of this model.
    if (channel.getUtf8String(VID_NAME) != alarmOutputName) return false;
    const RCPtr<SetupItem> sensor = channel.getReference(RID_SENSOR);
    return channel.isPredefined() || hasAlarmPage(channel.getSetup()) ||
           (sensor && sensor->getUtf8String(VID_NAME) == alarmMathsName);
}

RCPtr<SetupItem> findAlarmMaths(const Setup& setup) {
    return setup.getInfoItem()->findLocalUtf8(TID_MATHS, VID_NAME, alarmMathsName);
}

bool canTriggerAlarm(const RCPtr<SetupItem>& channel) {
    // A missing channel is no trigger, so callers may pass the result of a failed lookup.
    return channel && passesFilter(ChannelFlag::Alarm, computeChannelFlags(*channel));
}

/// Returns the number of an input's reference. Skips RID_SENSOR.
uint16_t alarmInputNumber(size_t place) {
    // If RID_SENSOR were RID_INPUT + 3, places 0 to 2 would get RID_INPUT + 0 to + 2, and place 3
    // would get RID_INPUT + 4.
    const auto number = static_cast<uint16_t>(RID_INPUT + place);
    return number < RID_SENSOR ? number : number + 1;
}

} // namespace

AlarmTriggerModel::AlarmTriggerModel(Setup& setup)
    : setup(setup),
      logicChannels(setup.part<UnifiedChannelModel>().getChannelFilterModel(ChannelFlag::Alarm)),
      outputs(setup.getInfoItem()->getGroup(TID_OUTPUT)) {
    setSourceModel(logicChannels.get());
    adopt(setup.getInfoItem()->findLocalUtf8(TID_OUTPUT, VID_NAME, alarmOutputName));
    // Repairs and fills `told` before it starts to listen, so its own first changes don't call it
    // back.
    if (validate()) setup.reportAutomaticFix();
    told = triggers();
    outputs->addListener(this);
    setup.addUpdateListener(this);
}

AlarmTriggerModel::~AlarmTriggerModel() {
    setup.removeUpdateListener(this);
    outputs->removeListener(this);
}

// ---- Following the setup

void AlarmTriggerModel::adopt(const Item& channel) {
    // Leaves `output` as it is if the channel doesn't qualify.
    if (channel && channel->isValid() && isAlarmOutput(*channel)) output = channel;
}

/// Undo and imports may add the channel, so this model looks for it.
void AlarmTriggerModel::onNodeEvent(const SetupNodeEvent& event) {
    // The search ends as soon as a valid channel is known. A removed one fails `hasOutput`, so its
    // successor can be adopted.
    if (hasOutput() || event.getTid() != TID_OUTPUT) return;
    adopt(event.getItem());
    for (const Item& channel : event.getInsertedItems()) adopt(channel);
}

void AlarmTriggerModel::onEndUpdate(bool hadEvents) {
    // Changes made by `validate` may end an update themselves; the flag keeps them from starting
    // another repair.
    if (!hadEvents || isValidating) return;
    // A repair during undo or redo would add changes to the very history that is being replayed.
    if (!setup.isReplaying()) validate();
    std::vector<Item> now = triggers();
    if (now == told) return;
    told = std::move(now);
    notifyChanged();
}

// ---- Triggers

std::vector<RCPtr<SetupItem>> AlarmTriggerModel::inputReferences() const {
    if (!hasOutput()) return {};
    std::vector<Item> references = output->getGroup(TID_REFERENCE)->items();
    // The reference to the maths item is in the same group, but it isn't a trigger.
    std::erase_if(references, [](const Item& reference) {
        return reference->getValueTP<uint16_t>(VID_RID) == RID_SENSOR;
    });
    return references;
}

// Looks the target up by number. If two references had the same number, both could lead to one
// channel, which is why `renumberInputs` runs before targets are compared.
RCPtr<SetupItem> AlarmTriggerModel::targetOf(const SetupItem& reference) const {
    const std::optional<uint16_t> number = reference.getValueTP<uint16_t>(VID_RID);
    return number ? output->getReference(*number) : nullptr;
}

std::vector<RCPtr<SetupItem>> AlarmTriggerModel::triggers() const {
    std::vector<Item> channels;
    // Leaves out references whose target is missing or unsuitable, so there may be fewer triggers
    // than input references.
    for (const Item& reference : inputReferences())
        if (Item channel = targetOf(*reference); canTriggerAlarm(channel))
            channels.push_back(std::move(channel));
    return channels;
}

bool AlarmTriggerModel::isTrigger(Channel* channel) const {
    const SetupChannel* const primary = channel && hasOutput() ? channel->setupChannel() : nullptr;
    return primary && primary->item()->isValid() &&
           primary->item()->hasReferrer(
               [this](SetupItem& reference) { return reference.getParent() == output; });
}

bool AlarmTriggerModel::setTrigger(Channel& channel, bool isOn) {
    if (isTrigger(&channel) == isOn) return true;
    const size_t count = inputReferences().size();
    // Counts references, including those that `triggers` would skip.
    if (isOn && count >= mostTriggers) return false;

    const Item item = channel.setupChannel()->item();
    runAsStep(setup, translate("Set Alarm Trigger"), [&] {
        ensureItems();
        renumberInputs();
        if (isOn) {
            // After renumbering, the inputs fill places 0 to `count` - 1, so place `count` is
            // free. With two inputs, the new one gets place 2.
            setSourceItem(output, alarmInputNumber(count), item);
        } else {
            for (const Item& reference : inputReferences())
                if (targetOf(*reference) == item) reference->remove();
            // The items exist only for their triggers. Returning here also avoids rebuilding a
            // formula that has just been deleted.
            if (inputReferences().empty()) return deleteItems();
            // Closes the gap that the removed reference has left.
            renumberInputs();
        }
        rebuildMaths(true);
    });
    return true;
}

void AlarmTriggerModel::setAll(bool isOn) {
    runAsStep(setup,
              isOn ? translate("Alarm Triggers: Select All") : translate("Alarm Triggers: Select None"), [&] {
                  // Rows that already have the wanted state succeed without a change. The first
                  // refusal means that the limit is reached, so the loop stops.
                  for (int row = 0; row < logicChannels->rowCount(); ++row)
                      if (!setTrigger(*logicChannels->getChannel(row), isOn)) break;
              });
}

// ---- The channel that adds up the triggers

RCPtr<SetupItem> AlarmTriggerModel::ensureItems() {
    const Item& info = setup.getInfoItem();
    if (!hasOutput()) {
        const Item named = info->findLocalUtf8(TID_OUTPUT, VID_NAME, alarmOutputName);
        adopt(named);
        // A user's channel that has the name but isn't the alarm output must not be taken over.
        if (named && !hasOutput())
            throw quor::Exception(translate("A channel already exists called \"%0\"").arg(alarmOutputName));
    }
    Item maths = findAlarmMaths(setup);
    if (!maths) {
        maths = info->appendItem(TID_MATHS);
        maths->setUtf8(VID_NAME, alarmMathsName);
    }
    if (!hasOutput()) {
        output = info->appendItem(TID_OUTPUT);
        output->setUtf8(VID_NAME, alarmOutputName);
        output->insertValueT<SensorOutputType>(VID_OUTPUT_TYPE, SensorOutputType::Numeric);
        output->insertValueT<uint8_t>(VID_PREDEFINED, 1);
    }
    // Set for existing channels too, so a lost link to the maths item or a lost event is restored.
    output->setReference(RID_SENSOR, maths);
    bindEvent();
    return output;
}

// Numbers the inputs by their order in the group, without gaps.
void AlarmTriggerModel::renumberInputs() const {
    size_t place = 0;
    for (const Item& reference : inputReferences())
        reference->changeValueT<uint16_t>(VID_RID, alarmInputNumber(place++));
}

// Expects that the output refers to its maths item, so `ensureItems` comes first. `hasOtherInputs`
// tells that the inputs have changed, which the formula alone may not show: swapping one trigger
// for another keeps its length.
void AlarmTriggerModel::rebuildMaths(bool hasOtherInputs) const {
    constexpr int16_t operand = 0;
    constexpr int16_t plus = 1;
    const Item maths = output->getReference(RID_SENSOR);
    const std::vector<Item> channels = triggers();
    const RCPtr<SetupGroup> formula = maths->getGroup(TID_GROUP);
    // Operands and plus signs alternate: three triggers need five entries, with operands at 0, 2
    // and 4 and plus signs at 1 and 3.
    bool isChanged = formula->resize(channels.empty() ? 0 : uint32_t(2 * channels.size() - 1));
    for (uint32_t place = 0; place < formula->count(); ++place)
        isChanged |= formula->itemAt(place)->changeValueT<int16_t>(VID_OPERATOR, place % 2 ? plus : operand);
    const bool hasTexts = maths->hasValue(VID_MATH_FUNCTION_SRC) && maths->hasValue(VID_LONG_VARSTR);
    // Writing the texts only when needed keeps an intact setup unchanged, so `validate` can report
    // that nothing was wrong.
    if (hasTexts && !isChanged && !hasOtherInputs) return;

    const quor::String script = loadMathFormula(maths.get()).scriptTextFromTree();
    // The second text is the same script with the channels' names for its inputs, in the order of
    // the triggers.
    quor::StringList names;
    for (const Item& channel : channels) names.push_back(channel->getString(VID_NAME));
    maths->changeString(VID_MATH_FUNCTION_SRC, script);
    maths->changeString(VID_LONG_VARSTR, qtr::nameScriptInputs(script, names));
}

/// True if another channel uses the alarm page's event key. Only displays with that page reserve the key.
bool AlarmTriggerModel::isKeyOfAnother() const {
    const Item page = getPageItem(setup, PAGE_ALL_SCREENS);
    if (hasAlarmPage(setup) || !page) return false;
    const Item gauge = KeypadEvents::findChildByKey(*page, TID_GAUGE, EventKey::AlarmPage);
    return gauge && gauge->getReference(RID_INPUT) != output;
}

void AlarmTriggerModel::bindEvent() const {
    // Leaves the user's own event alone; the triggers are then stored without an event of their
    // own.
    if (isKeyOfAnother()) return;
    KeypadEvents events(setup);
    events.createOutputEvent(output, PAGE_ALL_SCREENS, EventEffectCode::OpenScreen, EventKey::AlarmPage, 0,
                             alarmPageOf(setup));
    events.removeUserEvent(alarmPageOf(setup), EventKey::AlarmPage);
}

void AlarmTriggerModel::deleteItems() {
    // Has to be checked while the output is still there, since the event's owner is found by
    // comparing with it.
    if (!isKeyOfAnother()) KeypadEvents(setup).removeUserEvent(PAGE_ALL_SCREENS, EventKey::AlarmPage);
    output->remove();
    if (const Item maths = findAlarmMaths(setup)) {
        maths->removeReferrers();
        maths->remove();
    }
}

// ---- Repairs

bool AlarmTriggerModel::validate() {
    // Does nothing while the setup check isn't live, or when there is no output channel to repair.
    if (isValidating || !hasOutput() || !setup.getSetupCheck().isLive()) return false;
    const quor::ValueScope validating(isValidating, true);
    const uint64_t before = setup.getChangeCount();
    // Amends the last undo step, so that undoing the user's change also undoes the repair.
    const SetupUndoScope scope(setup, SetupUndoScope::Mode::Amend);
    renumberInputs(); // targets are found by these numbers
    removeInvalidInputs();
    if (inputReferences().empty()) {
        warn(translate("Removed empty Alarm Page Trigger"));
        deleteItems();
    } else {
        // Removing inputs may have left gaps. With places 0, 1 and 2, losing 1 moves the last
        // input to place 1.
        renumberInputs();
        // Taken before `ensureItems`, whose own changes don't concern the inputs.
        const bool hasOtherInputs = setup.getChangeCount() != before;
        ensureItems();
        rebuildMaths(hasOtherInputs);
    }
    // Compares the change count, so a repair counts wherever it was made.
    return setup.getChangeCount() != before;
}

void AlarmTriggerModel::removeInvalidInputs() const {
    // `inputReferences` returns a list of its own, so references can be removed during the loop.
    for (const Item& reference : inputReferences()) {
        if (canTriggerAlarm(targetOf(*reference))) continue;
        warn(translate("Removed invalid reference \"%0\" from Alarm Page Trigger")
                 .arg(reference->getString(VID_NAME)));
        reference->remove();
    }
}

void AlarmTriggerModel::warn(const quor::String& message) const {
    SetupCheckModel& findings = setup.getSetupCheck();
    // Files the warning under SetupCheckAlarmTriggerModel, whose `run` adds nothing itself.
    const SetupCheckUpdateScope scope(findings, findings.algorithm<SetupCheckAlarmTriggerModel>());
    findings.addWarning(message, getPageItem(setup, alarmPageOf(setup)), true);
}

// ---- The list

bool AlarmTriggerModel::isEditable() const {
    return setup.getSetupKind() != Setup::Kind::Locked;
}

quor::Variant AlarmTriggerModel::getValue(const ModelIndex& index, ValueRole role) const {
    UnifiedChannel* const channel = logicChannels->getChannel(index.row());
    // Only the check mark is answered here; other roles go to the list of channels.
    if (role == ValueRole::CheckState && channel) return isTrigger(channel);
    return ModelProxyGet::getValue(index, role);
}

bool AlarmTriggerModel::setValue(const ModelIndex& index, ValueRole role, const quor::Variant& value) {
    if (role != ValueRole::CheckState) return ModelProxyGet::setValue(index, role, value);
    UnifiedChannel* const channel = logicChannels->getChannel(index.row());
    // Returns false for a locked setup or when `mostTriggers` is reached, so the box stays
    // unchecked.
    return channel && isEditable() && setTrigger(*channel, value.toBool());
}

int AlarmTriggerModel::getFlags(const ModelIndex&) const {
    using namespace quor::ModelFlag;
    // In a locked setup the check marks stay visible but can't be changed.
    return isEditable() ? OrdinaryCell | CheckBox : ReadOnlyCell | CheckBox | FixedCheck;
}

void plugInAlarmTriggers() {
    // The setup shares ownership of the model, which refers back to it by plain reference.
    addSetupStep(SetupStage::AlarmTriggers,
                 [](Setup& setup) { setup.attach(std::make_shared<AlarmTriggerModel>(setup)); });
}
