#include "setup/model/setup_check_model.h"

#include <algorithm>
#include <iterator>
#include <ranges>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "setup/store/ids.h"
#include "setup/store/store_items.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/variant_graphics.h"

namespace {

constexpr int messageColumn = 1;

/// Gives reports from outside any check a scope.
class SetupCheckAlgorithmAdhoc final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;
    void run() override {}
};

} // namespace

quor::String setupCheckSeverityName(SetupCheckSeverity severity) {
    switch (severity) {
        case SetupCheckSeverity::Error:
            return quor::translate("Error");
        case SetupCheckSeverity::Warning:
            return quor::translate("Warning");
        case SetupCheckSeverity::Info:
            return quor::translate("Info");
        case SetupCheckSeverity::Debug:
            return quor::translate("Debug");
        case SetupCheckSeverity::None:
            break;
    }
    return {};
}

qwx::Icon setupCheckSeverityIcon(SetupCheckSeverity severity) {
    switch (severity) {
        case SetupCheckSeverity::None:
            return FindThemedPng("tick");
        case SetupCheckSeverity::Error:
            return FindThemedPng("error");
        case SetupCheckSeverity::Warning:
            return FindThemedPng("warning");
        case SetupCheckSeverity::Info:
            return FindThemedPng("info");
        case SetupCheckSeverity::Debug:
            return FindThemedPng("debug");
    }
    return {};
}

SetupCheckModelTraits::SetupCheckModelTraits() {
    Column& severity = columns.emplace_back();
    severity.text = quor::translate("Severity");
    severity.textGetter = [](const auto& item) { return setupCheckSeverityName(item->severity); };
    severity.showsIcon = true;
    severity.roleGetters[quor::ValueRole::Icon] = [](const auto& item) {
        return qwx::toVariant(setupCheckSeverityIcon(item->severity));
    };
    severity.roleGetters[quor::ValueRole::SortKey] = [](const auto& item) {
        return quor::Variant(2 * int(item->severity) + item->fixed); // what is still to do comes first
    };
    Column& message = columns.emplace_back();
    message.text = quor::translate("Message");
    message.textGetter = [](const auto& item) { return item->text(); };
}

quor::String SetupCheckItem::text() const {
    return count() == 1 ? message : quor::String(quor::String("%0 (%1)").arg(message).arg(count()));
}

const SetupLocation& SetupCheckItem::placeAfter(const SetupNode* shown) const {
    if (location.node.get() == shown && !furtherPlaces.empty()) return furtherPlaces.front();
    const auto found =
        std::ranges::find(furtherPlaces, shown, [](const auto& place) { return place.node.get(); });
    return found == furtherPlaces.end() || found + 1 == furtherPlaces.end() ? location : found[1];
}

// ---- Reports

SetupCheckItem& SetupCheckModel::addInfo(const quor::String& message, const SetupLocation& location) {
    return report(SetupCheckSeverity::Info, message, location, true);
}

SetupCheckItem& SetupCheckModel::addWarning(const quor::String& message, const SetupLocation& location,
                                            bool fixed) {
    return report(SetupCheckSeverity::Warning, message, location, fixed);
}

SetupCheckItem& SetupCheckModel::addError(const quor::String& message, const SetupLocation& location,
                                          bool fixed) {
    return report(SetupCheckSeverity::Error, message, location, fixed);
}

SetupCheckItem& SetupCheckModel::report(SetupCheckSeverity severity, const quor::String& message,
                                        const SetupLocation& location, bool fixed) {
    const SetupCheckAlgorithm& check = currentAlgorithm();
    ++reportCount;
    SetupCheckItem reported{&check, check.runCount,        severity, message, location,
                            fixed,  setup.getChangeCount()};
    if (fixed) rememberPlace(reported.location);
    SetupCheckItem*& listed = itemsByText[{severity, message}];
    if (listed) {
        if (!fixed && !listed->fixed && listed->algorithm == &check && listed->runNumber == check.runCount) {
            const SetupLocation& last =
                listed->furtherPlaces.empty() ? listed->location : listed->furtherPlaces.back();
            // All others have names of their own, and several of their parts may lack the same.
            const bool isGauge = location.node && location.node->getTid() == TID_GAUGE;
            if (isGauge && location.node != last.node) listed->furtherPlaces.push_back(location);
            return *listed;
        }
        reported.shownCount = listed->shownCount;
        if (listed->fixed) {
            reported.contents = listed->contents;
            if (listed->location.node && listed->location.node->isValid())
                reported.location = listed->location;
        }
        return *listed = reported;
    }
    auto item = std::make_unique<SetupCheckItem>(reported);
    SetupCheckItem& added = *(listed = item.get());
    append(std::move(item));
    return added;
}

void SetupCheckModel::addChange(
    const std::function<quor::String(const quor::String&, const quor::String&)>& tell,
    const quor::String& from, const quor::String& to, const SetupLocation& location) {
    SetupCheckChange change{tell({}, {}), from, to};
    const auto former = changesBySubject.find(change.subject);
    if (former != changesBySubject.end() && former->second->change.to == from) {
        SetupCheckItem& item = *former->second;
        change.from = item.change.from;
        item.outdated = setup.getChangeCount();
        hiddenItems.push_back(item);
        eraseRow(
            int(std::ranges::find(rows(), &item, &std::unique_ptr<SetupCheckItem>::get) - rows().begin()));
    }
    if (change.from == to) return;
    SetupCheckItem& told = addWarning(tell(change.from, to), location, true);
    changesBySubject[change.subject] = &told;
    told.change = std::move(change);
}

void SetupCheckModel::addAdhocInfo(const quor::String& message, const SetupLocation& location) {
    const SetupCheckUpdateScope scope(*this, algorithm<SetupCheckAlgorithmAdhoc>());
    addInfo(message, location);
}

void SetupCheckModel::addAdhocError(const quor::String& message, const SetupLocation& location) {
    const SetupCheckUpdateScope scope(*this, algorithm<SetupCheckAlgorithmAdhoc>());
    addError(message, location, true);
}

void SetupCheckModel::addAdhocChange(
    const std::function<quor::String(const quor::String&, const quor::String&)>& tell,
    const quor::String& from, const quor::String& to, const SetupLocation& location) {
    const SetupCheckUpdateScope scope(*this, algorithm<SetupCheckAlgorithmAdhoc>());
    addChange(tell, from, to, location);
}

void SetupCheckModel::addAdhocState(const std::function<quor::String(const quor::String&)>& tell,
                                    const quor::String& state, const SetupLocation& location) {
    const SetupCheckUpdateScope scope(*this, algorithm<SetupCheckAlgorithmAdhoc>());
    const auto former = changesBySubject.find(tell({}));
    const quor::String last = former == changesBySubject.end() ? quor::String() : former->second->change.to;
    addChange([&](const quor::String&, const quor::String& to) { return tell(to); }, last, state, location);
}

// ---- What is due

void SetupCheckModel::setLive(bool enabled) {
    live = enabled;
    concerned.forgetLinks();
}

void SetupCheckModel::noteChange(const SetupNodeEvent& event) {
    if (live)
        concerned.noteChange(event);
    else
        makeAllDue();
}

void SetupCheckModel::followChanges() {
    const SetupItemSet more = concerned.take();
    for (const auto& [type, check] : algorithms) check->due.add(more);
    // Those that are running may have passed these items already.
    for (SetupCheckAlgorithm* const check : openUpdates) check->nextDue.add(more);
}

// ---- Runs

bool SetupCheckModel::mayRepair() const {
    return !setup.isReplaying() && setup.getSetupKind() == Setup::Kind::Display;
}

void SetupCheckModel::run(SetupCheckAlgorithm& check) {
    const SetupCheckUpdateScope scope(*this, check);
    check.run();
}

const SetupCheckAlgorithm& SetupCheckModel::currentAlgorithm() const {
    if (openUpdates.empty())
        throw quor::InternalException("SetupCheckModel::currentAlgorithm(): Scope not active");
    return *openUpdates.back();
}

void SetupCheckModel::beginUpdate(SetupCheckAlgorithm& check) {
    followChanges();
    openUpdates.push_back(&check);
    ++check.runCount;
}

void SetupCheckModel::endUpdate(SetupCheckAlgorithm& check) {
    if (openUpdates.empty() || openUpdates.back() != &check)
        throw quor::InternalException("SetupCheckModel::endUpdate: not matched with beginUpdate");
    openUpdates.pop_back();
    // What a check mends may have it run once more meanwhile: both look at all that is due.
    if (std::ranges::find(openUpdates, &check) == openUpdates.end()) {
        SetupItemSet next = std::exchange(check.nextDue, {});
        // What couldn't be mended now may be mended after the next edit.
        if (!mayRepair()) next.add(check.due);
        check.due = std::move(next);
    }
    if (openUpdates.empty()) removeStaleItems();
}

void SetupCheckModel::endChecks() {
    concerned.learnLinks();
    restoreHiddenItems();
    for (int row = rowCount(); row-- > 0;) {
        SetupCheckItem& item = *rows()[row];
        if (!item.fixed) continue;
        // Another edit came in the place of the one that would have outdated it.
        if (!setup.isReplaying() && item.outdated <= setup.getChangeCount())
            item.outdated = hasGone(item.location) ? setup.getChangeCount() : 0;
        if (isHidden(item)) {
            hiddenItems.push_back(item);
            eraseRow(row);
        } else {
            rememberPlace(item.location);
        }
    }
}

/// Contents that come later have higher numbers, and those that undo and redo bring back have their old ones.
bool SetupCheckModel::isHidden(const SetupCheckItem& item) const {
    const uint64_t present = setup.getChangeCount();
    return item.contents > present || (item.outdated != 0 && item.outdated <= present);
}

void SetupCheckModel::rememberPlace(SetupLocation& location) const {
    const auto* const item = dynamic_cast<const SetupItem*>(location.node.get());
    if (!item || !item->isValid() || setup.isReplaying()) return;
    location.name = item->getString(VID_NAME);
    ItemPath path(item->storeItem());
    if (location.paths.empty() || location.paths.rbegin()->second != path)
        location.paths.insert_or_assign(setup.getChangeCount(), std::move(path));
}

/// Whether the item was there when the message was told. One that has taken its place and name, as those of
/// an import do, stands for it.
bool SetupCheckModel::hasGone(SetupLocation& location) const {
    if (location.isOneOfSeveral || location.paths.empty() || location.node->isValid()) return false;
    const ItemPath::Steps& steps = location.paths.rbegin()->second.steps();
    if (steps.empty()) return true;
    Velmora5::ItemHandle parent = setup.getRoot()->storeItem();
    for (size_t depth = 0; depth + 1 < steps.size(); ++depth)
        parent = Velmora5::getItemAt(parent, steps[depth].tid, steps[depth].index);
    const quor::RCPtr<SetupItem> owner = setup.getItemOfHandle(parent);
    const quor::RCPtr<SetupItem> namesake =
        owner && !location.name.empty()
            ? owner->findLocalUtf8(steps.back().tid, VID_NAME, location.name.toUtf8())
            : nullptr;
    if (namesake) location.node = namesake;
    return !namesake;
}

void SetupCheckModel::restoreHiddenItems() {
    const auto shown = std::ranges::stable_partition(
        hiddenItems, [this](const SetupCheckItem& item) { return isHidden(item); });
    // After a new edit instead, there is nothing to redo.
    if (setup.isReplaying())
        for (SetupCheckItem& item : shown | std::views::reverse) {
            SetupCheckItem*& listed = itemsByText[{item.severity, item.message}];
            if (listed) continue;
            SetupLocation& location = item.location;
            if (const auto next = location.paths.upper_bound(setup.getChangeCount());
                next != location.paths.begin())
                location.node =
                    setup.getItemOfHandle(std::prev(next)->second.find(setup.getRoot()->storeItem()));
            auto restored = std::make_unique<SetupCheckItem>(std::move(item));
            listed = restored.get();
            if (!listed->change.subject.empty()) changesBySubject[listed->change.subject] = listed;
            append(std::move(restored));
        }
    hiddenItems.erase(shown.begin(), shown.end());
}

void SetupCheckModel::removeStaleItems() {
    for (int row = rowCount(); row-- > 0;) {
        SetupCheckItem& item = *rows()[row];
        if (!item.fixed && item.runNumber != item.algorithm->runCount)
            eraseRow(row);
        else if (std::exchange(item.shownCount, item.count()) != item.count())
            notifyIndexChanged(quor::ModelIndex(row, messageColumn));
    }
}

void SetupCheckModel::takeRows(int first, int count) {
    for (int row = first; row < first + count; ++row) {
        const SetupCheckItem& item = *rows()[row];
        itemsByText.erase({item.severity, item.message});
        const auto change = changesBySubject.find(item.change.subject);
        if (change != changesBySubject.end() && change->second == &item) changesBySubject.erase(change);
    }
    RandomAccessModelBase::takeRows(first, count);
}

std::array<size_t, 5> SetupCheckModel::countBySeverity() const {
    std::array<size_t, 5> counts{};
    for (const auto& item : rows()) counts[static_cast<size_t>(item->severity)] += item->count();
    return counts;
}
