/*
 * Reads and edits the stages, such as filters and conversions, between a reader's reference and
 * the source of its values. The chain is stored as links: the owner's reference leads to the last
 * stage, and each stage's RID_INPUT to the one before it, until an item isn't a modifier. Apart
 * from clear(), the edits call unshare(), so that other readers of the same stages keep theirs. As
 * this may put copies in place of stages, the list is read again before it is changed and linked.
 * Stages that have dropped out go to removeUnused().
 */
#include "setup/channels/input_modifier_chain.h"

#include <algorithm>
#include <array>
#include <unordered_set>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "framework/units/unit_system.h"
#include "setup/channels/channel_flags.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/signal_numbers.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"
#include "setup/model/unique_name.h"
#include "setup/sensors/colour_gradient.h"
#include "setup/store/reference_labels.h"
#include "setup/store/setup_item_adaptor.h"

using quor::RCPtr;
using quor::String;
using Stage = InputModifierChain::Stage;

namespace {

struct Way {
    std::vector<Stage> stages; // in reverse order
    RCPtr<SetupItem> source;
};

/// Follows the inputs to the first item that isn't a stage. Finds no source if the stages form a loop.
Way findWay(RCPtr<SetupItem> item) {
    // A null item gives an empty way. In a loop, the stages found so far are kept, but the source
    // stays null.
    Way way;
    std::unordered_set<RCPtr<SetupItem>> known;
    while (item && InputModifierChain::isModifier(*item)) {
        if (!known.insert(item).second) return way;
        way.stages.push_back(item);
        item = item->getReference(RID_INPUT);
    }
    way.source = std::move(item);
    return way;
}

bool isOnPageOfAllScreens(const SetupItem& gauge) {
    constexpr uint16_t noPage = 0xFFFF;
    const RCPtr<SetupItem> page = gauge.getParent();
    return page && page->getTid() == TID_SCREEN_PAGES &&
           page->getValueOr<uint16_t>(VID_IDNUM, noPage) == PAGE_ALL_SCREENS;
}

bool isShared(const SetupItem& stage) {
    // Counts references, so a reader that uses the stage twice makes it shared. Parents of type
    // TID_XREF and gauges on the page of all screens don't count, or unshare() would copy a stage
    // because of them.
    return std::ranges::count_if(stage.getReferrers(), [](const RCPtr<SetupItem>& reference) {
               const RCPtr<SetupItem> user = reference->getParent();
               return user->getTid() != TID_XREF &&
                      !(user->getTid() == TID_GAUGE && isOnPageOfAllScreens(*user));
           }) > 1;
}

// Sorts the numbers of the values, so their order in the items doesn't matter. Sensors and other
// inputs are left to filterAlike.
bool differOnlyInNames(const SetupItem& left, const SetupItem& right) {
    const auto comparedValues = [](const SetupItem& item) {
        std::vector<uint16_t> vids = item.getValueList();
        std::erase_if(vids, [](uint16_t vid) { return vid == VID_NAME || vid == VID_UUID_STR; });
        std::ranges::sort(vids);
        return vids;
    };
    const std::vector<uint16_t> vids = comparedValues(left);
    return left.getTid() == right.getTid() && vids == comparedValues(right) &&
           std::ranges::all_of(vids, [&](uint16_t vid) { return left.isValueEqual(vid, right); });
}

/// Compares the other inputs of two filters: those that reset them or report errors.
bool haveSameOtherInputs(const Stage& left, const Stage& right) {
    return std::ranges::all_of(
        std::array<uint16_t, 2>{RID_RESET_SOURCE, RID_INPUT + 1}, [&](uint16_t number) {
            return InputModifierChain(left, number).source() == InputModifierChain(right, number).source();
        });
}

// Leaves out RID_INPUT, so filters of different sources can be alike. Sensors match if they are
// the same item or have equal values.
bool filterAlike(const Stage& left, const Stage& right) {
    const RCPtr<SetupItem> leftSensor = left->getReference(RID_SENSOR);
    const RCPtr<SetupItem> rightSensor = right->getReference(RID_SENSOR);
    if (!differOnlyInNames(*left, *right) || !haveSameOtherInputs(left, right)) return false;
    return leftSensor == rightSensor ||
           (leftSensor && rightSensor && differOnlyInNames(*leftSensor, *rightSensor));
}

// Finds the place behind the last stage whose kind isn't higher, which keeps a sorted list sorted.
// Among the kinds 1, 2, 2 and 4, another 2 goes before the 4. If all kinds are higher, the reverse
// search ends at rend(), whose base() is the beginning.
std::vector<Stage>::iterator placeOf(InputModifierChain::Kind kind, std::vector<Stage>& stages) {
    return std::find_if(stages.rbegin(), stages.rend(),
                        [&](const Stage& stage) { return InputModifierChain::kindOf(*stage) <= kind; })
        .base();
}

/// Copies a stage with its sensor.
Stage copyOfStage(SetupItem& stage, const String& name) {
    Stage copy = stage.duplicate(name);
    unshareSensor(*copy);
    return copy;
}

/// Returns the gauge that exists only to make the display compute the stage.
RCPtr<SetupItem> monitorOf(const SetupItem& stage) {
    RCPtr<SetupItem> gauge = findMonitorGauge(stage);
    // removeUnused deletes this gauge, so one that has another type or reads another item must not
    // be returned.
    const bool isOwn = gauge && gauge->getValueOr<uint16_t>(VID_GAUGE, 0) == GAUGE_HIDDEN &&
                       gauge->getReference(RID_CHANNEL) == &stage;
    return isOwn ? gauge : nullptr;
}

void removeUnused(const std::vector<Stage>& stages) {
    // Starts with the last stage, as it uses the others.
    for (auto stage = stages.rbegin(); stage != stages.rend(); ++stage) {
        const RCPtr<SetupItem> monitor = monitorOf(**stage);
        // The monitor gauge alone doesn't keep a stage alive. A stage that stays in use also keeps
        // the one that it reads, as its own reference is a use of it.
        const auto isUse = [&](const SetupItem& reference) { return reference.getParent() != monitor; };
        if ((*stage)->hasReferrer(isUse)) continue;
        removeOwnSensor(**stage);
        (*stage)->remove();
        if (monitor) monitor->remove();
    }
}

} // namespace

// Equal means the same reference, or filters that are alike in the same order. Sources,
// conversions and gradients may differ, so copyFiltersFrom can tell from this whether it has
// anything to do.
bool InputModifierChain::operator==(const InputModifierChain& other) const {
    return (owner == other.owner && number == other.number) ||
           std::ranges::equal(filters(), other.filters(), filterAlike);
}

Setup& InputModifierChain::getSetup() const {
    if (!owner) throw quor::InternalException("InputModifierChain::setup(): Invalid item");
    return owner->getSetup();
}

String InputModifierChain::displayName() const {
    if (!owner) return {};
    if (const RCPtr<SetupItem> gauge = owner->findAncestorOfTid(TID_GAUGE)) return gauge->getString(VID_NAME);
    // A channel inside another item is called after that item, and a reader without a name after
    // its source.
    const bool isOfScript = owner->getTid() == TID_CHANNEL && owner->getParent();
    const String name = (isOfScript ? *owner->getParent() : *owner).getString(VID_NAME);
    if (!name.empty()) return name;
    const RCPtr<SetupItem> item = source();
    return item ? item->getString(VID_NAME) : String();
}

String InputModifierChain::newStageName() const {
    return makeUniqueName(getSetup(), TID_OUTPUT, {.prefix = displayName() + quor::translate(":Modifier.")});
}

// ---- Reading

RCPtr<SetupItem> InputModifierChain::head() const {
    return owner ? owner->getReference(number) : nullptr;
}

SetupChannel* InputModifierChain::sourceChannel() const {
    const RCPtr<SetupItem> item = source();
    return item ? item->getChannel() : nullptr;
}

std::vector<Stage> InputModifierChain::stages() const {
    std::vector<Stage> found = findWay(head()).stages;
    // findWay runs from the reader to the source, but callers get the stages in the order in which
    // values pass them.
    std::ranges::reverse(found);
    return found;
}

std::vector<Stage> InputModifierChain::filters() const {
    std::vector<Stage> found = stages();
    std::erase_if(found, [](const Stage& stage) { return kindOf(*stage) != Kind::Filter; });
    return found;
}

Stage InputModifierChain::conversionStage() const {
    for (const Stage& stage : stages())
        if (kindOf(*stage) == Kind::Conversion) return stage;
    return nullptr;
}

Stage InputModifierChain::gradientStage() const {
    for (const Stage& stage : stages()) {
        const RCPtr<SetupItem> sensor = stage->getReference(RID_SENSOR);
        if (sensor && sensor->getTid() == TID_COLOUR_GRADIENT) return stage;
    }
    return nullptr;
}

bool InputModifierChain::isModifier(const SetupItem& item) {
    const Kind kind = kindOf(item);
    // Apart from gradients, a channel of a modifier kind is a stage if VID_AUTO is set, as
    // insertChannel does. Without it, the channel ends the way as the source.
    return kind == Kind::Gradient || (kind != Kind::None && item.getBool(VID_AUTO, false));
}

RCPtr<SetupItem> InputModifierChain::skipModifiers(RCPtr<SetupItem> item) {
    return findWay(std::move(item)).source;
}

// ---- Editing

void InputModifierChain::link(const std::vector<Stage>& stages, const RCPtr<SetupItem>& source) {
    // Each stage reads the one before it, and the owner reads the last. Without stages, the owner
    // reads the source directly.
    RCPtr<SetupItem> input = source;
    for (const Stage& stage : stages) {
        stage->setReference(RID_INPUT, input);
        input = stage;
    }
    if (owner && owner->isValid()) owner->setReference(number, input);
}

// The reference that reads the source belongs to the first stage or, without stages, to the owner.
// If the source is missing, that reference still holds the name it waits for, and the new list may
// give this role to another item. So the name, type and lost signal are read before link() and
// handed to the new reader. The other labels stay with the owner's reference.
void InputModifierChain::relink(const std::vector<Stage>& newStages) {
    const auto readerOf = [this](const std::vector<Stage>& stages) {
        return stages.empty() ? std::pair(owner, number) : std::pair(stages.front(), uint16_t{RID_INPUT});
    };
    const RCPtr<SetupItem> input = source();
    ReferenceLabels labels = ReferenceLabels::of(owner ? owner->findReferenceItem(number).get() : nullptr);
    labels.inputUnits.clear(); // a conversion may have come or gone
    labels.lostSignal.clear();
    const auto [former, formerNumber] = readerOf(stages());
    const RCPtr<SetupItem> reference = former ? former->findReferenceItem(formerNumber) : nullptr;
    const String awaited = reference && !input ? reference->getString(VID_NAME) : String();
    const auto tid = reference ? reference->getValueOr<uint16_t>(VID_REF, 0) : uint16_t{0};
    const String lostSignal = ReferenceLabels::of(reference.get()).lostSignal;
    link(newStages, input);
    const auto [reader, readerNumber] = readerOf(newStages);
    if (!awaited.empty() && reader->isValid()) setReferenceByName(*reader, readerNumber, tid, awaited);
    if (const RCPtr<SetupItem> own = owner ? owner->findReferenceItem(number) : nullptr)
        labels.writeTo(own.get());
    // Comes last: without stages the reader is the owner, whose labels were just written with an
    // empty lost signal.
    if (!awaited.empty() && !lostSignal.empty() && reader->isValid())
        reader->findReferenceItem(readerNumber)->changeString(VID_IDENTIFIER, lostSignal);
}

void InputModifierChain::setSource(const RCPtr<SetupItem>& item) {
    // Copies shared stages first, so that their other readers go on with the former source.
    unshare();
    const bool isOther = item != source();
    // The old conversion was made for the units of the former source.
    if (const Stage conversion = isOther ? conversionStage() : nullptr) remove(conversion);
    // Must come before link(), as remove() links the remaining stages to the present source again.
    if (item && isOther) fitFiltersTo(*item);
    link(stages(), item);
    const RCPtr<SetupItem> own = isOther && owner ? owner->findReferenceItem(number) : nullptr;
    if (!own) return;
    ReferenceLabels labels = item ? ReferenceLabels::of(own.get()) : ReferenceLabels();
    labels.forgetChannel();
    labels.writeTo(own.get());
}

/// Removes filters with limits that can't be converted to the source's units: 4.8 V would become 4.8 kPa. A
/// check converts the other limits.
void InputModifierChain::fitFiltersTo(SetupItem& source) {
    const quor::units::UnitID units = unitsOfValues(&source);
    const bool isPrimary = owner && number == RID_INPUT && !isInputSourceTid(source.getTid());
    const std::optional<SignalScaling> received = isPrimary ? signalScaling(*owner) : std::nullopt;
    // The loop runs over its own list, so remove() may relink the chain meanwhile. setSource has
    // already unshared the stages, so they are still the same items.
    for (const Stage& filter : filters()) {
        if (received) {
            // The filters of a signal have raw numbers. Now they get values of the channel.
            convertNumbers(filter, *received, {{}, received->units});
            filter->findReferenceItem(RID_INPUT)->changeString(VID_UNITS, received->units.toText());
        }
        quor::units::UnitID former;
        forEachChannelLimits(filter.get(), [&](const ChannelLimits& limits) {
            if (!limits.numbers.empty()) former = limits.ownUnits();
        });
        // The same quantity is enough: limits in bar are kept for a source in kPa, those in V
        // aren't. A filter without numbers or with unknown units stays as well.
        if (former.isEmpty() || units.isEmpty() || former.quantity == units.quantity) continue;
        const quor::units::UnitSystem& known = *getSetup().getUnitSystem();
        getSetup().getSetupCheck().addAdhocWarning(
            quor::translate("Removed a filter of '%0': its limits were in \"%1\", and '%2' is in \"%3\".")
                .arg(displayName())
                .arg(known.abbreviationOf(former))
                .arg(source.getString(VID_NAME))
                .arg(known.abbreviationOf(units)),
            owner);
        remove(filter);
    }
}

Stage InputModifierChain::addStage(ChannelKind channelKind, Kind kind) {
    if (!owner || !owner->isValid())
        throw quor::InternalException("InputModifierChain::addNewChannel: invalid item");
    const Stage stage = addAutoChannel(getSetup(), channelKind, newStageName());
    stage->insertValueT<Kind>(VID_NJ_MOD_TYPE, kind);
    insertChannel(stage);
    return stage;
}

void InputModifierChain::insertChannel(const Stage& channel) {
    unshare();
    // Without VID_AUTO, findWay would take the channel for the source, unless it is a gradient.
    channel->changeValueT<uint8_t>(VID_AUTO, 1);
    channel->changeValueT<uint8_t>(VID_HIDDEN, 1);
    // Read after unshare(), which may have put copies in place of stages.
    std::vector<Stage> all = stages();
    all.insert(placeOf(kindOf(*channel), all), channel);
    relink(all);
}

Stage InputModifierChain::findOrAddConversionStage() {
    // The caller may change the returned stage, so it must not serve other readers.
    unshare();
    const Stage stage = conversionStage();
    return stage ? stage : addStage(ChannelKind::UnitsConversion, Kind::Conversion);
}

void InputModifierChain::setGradient(const ColourGradient& gradient) {
    unshare();
    Stage stage = gradientStage();
    if (!stage) stage = addStage(ChannelKind::ColourGradient, Kind::Gradient);
    gradient.writeToItem(stage.get());
}

bool InputModifierChain::remove(const Stage& stage) {
    const std::vector<Stage> before = stages();
    const auto place = std::ranges::find(before, stage);
    if (place == before.end()) return false;
    unshare();
    std::vector<Stage> rest = stages();
    // unshare() may have replaced the stage by a copy, so it is found by its place: what was third
    // before is third now. The original then stays for its other readers, and the copy goes.
    const auto own = rest.begin() + (place - before.begin());
    const std::vector<Stage> removed{*own};
    rest.erase(own);
    relink(rest);
    removeUnused(removed);
    return true;
}

void InputModifierChain::swapStages(size_t first, size_t second) {
    const size_t count = stages().size();
    if (first >= count || second >= count)
        throw quor::InternalException("InputModifierChain::swapItems invalid indices");
    // Accepts neighbours in either order, such as 1 and 2 or 2 and 1. Equal places are refused.
    if (first + 1 != second && second + 1 != first)
        throw quor::InternalException("InputModifierChain::swapItems unhandled case");
    unshare();
    std::vector<Stage> all = stages();
    std::swap(all[first], all[second]);
    relink(all);
}

// Needs no unshare(), because just the owner's reference changes. removeUnused leaves the stages
// that others still read.
void InputModifierChain::clear() {
    const std::vector<Stage> removed = stages();
    if (removed.empty()) return;
    relink({});
    removeUnused(removed);
}

void InputModifierChain::copyFiltersFrom(const InputModifierChain& other) {
    if (*this == other) return;
    unshare();
    // Taken after unshare(), so these are this chain's own filters, which can go once the copies
    // are linked.
    const std::vector<Stage> replaced = filters();
    std::vector<Stage> all = stages();
    std::erase_if(all, [](const Stage& stage) { return kindOf(*stage) == Kind::Filter; });

    std::vector<Stage> copies;
    for (const Stage& filter : other.filters()) copies.push_back(copyOfStage(*filter, newStageName()));
    all.insert(placeOf(Kind::Filter, all), copies.begin(), copies.end());
    relink(all);
    removeUnused(replaced);
}

// Walks from the reader to the source, with "user" as the reference that leads to the present
// stage. Say two readers use the last of two stages: it is copied for this one, then the first
// stage is read by the original and the copy, and is copied too. The other reader keeps both
// originals. True if a stage was copied.
bool InputModifierChain::unshare() {
    bool isAnyShared = false;
    InputModifierChain user = *this;
    // If a stage is copied, the copy also reads the previous stage. So the previous stage is shared as well.
    for (const Stage& stage : findWay(head()).stages) {
        Stage own = stage;
        if (isShared(*stage)) {
            own = copyOfStage(*stage, newStageName());
            user.owner->setReference(user.number, own);
            isAnyShared = true;
        }
        user = {own, RID_INPUT};
    }
    return isAnyShared;
}

// Covers the item's own references and, by recursion, those of the entries in its group.
bool InputModifierChain::unshareAll(const RCPtr<SetupItem>& item) {
    bool isAnyShared = false;
    if (const RCPtr<SetupGroup> references = item->findGroup(TID_REFERENCE)) {
        for (const RCPtr<SetupItem>& reference : references->items()) {
            if (reference->getValueOr<uint16_t>(VID_REF, 0) != TID_OUTPUT) continue;
            const auto number = reference->getValueOr<uint16_t>(VID_RID, 0);
            if (InputModifierChain(item, number).unshare()) isAnyShared = true;
        }
    }
    if (const RCPtr<SetupGroup> entries = item->findGroup(TID_GROUP))
        for (const RCPtr<SetupItem>& entry : entries->items())
            if (unshareAll(entry)) isAnyShared = true;
    return isAnyShared;
}
