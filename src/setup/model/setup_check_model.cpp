/*
 * Keeps the list of messages about a setup and decides when a message leaves it. A scope opens a
 * run of a check: pending changes become due items, the check reports into the list, and at the
 * end the items collected for its next run become its due items. Reports with the same severity
 * and text share one row. When the outermost scope closes, messages that the latest run of their
 * check didn't report again are removed, except those about completed repairs.
 */
#include "setup/model/setup_check_model.h"

#include <algorithm>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/variant_graphics.h"

namespace {

/// A check that does nothing. Reports from outside of checks are assigned to it.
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
        // Doubling leaves room for the flag below the severity: an open error gives 2, a repaired
        // one 3 and an open warning 4.
        return quor::Variant(2 * int(item->severity) + item->fixed); // faults come before completed repairs
    };
    Column& message = columns.emplace_back();
    message.text = quor::translate("Message");
    message.textGetter = [](const auto& item) { return item->message; };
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
    // Repeated messages count too, because `inspect` compares this number before and after a look
    // to learn whether the item must stay due.
    ++reportCount;
    const SetupCheckItem reported{&check, check.runCount, severity, message, location, fixed};
    SetupCheckItem*& listed = itemsByText[{severity, message}];
    // Overwriting the listed item gives it the present run number, so it isn't removed as
    // outdated. The row keeps its place, and the last reported check and location win.
    if (listed) return *listed = reported;
    auto item = std::make_unique<SetupCheckItem>(reported);
    // The map keeps a plain pointer to the item, while the list owns it. `takeRows` drops the map
    // entry when the row leaves.
    SetupCheckItem& added = *(listed = item.get());
    append(std::move(item));
    return added;
}

void SetupCheckModel::addAdhocInfo(const quor::String& message, const SetupLocation& location) {
    // `report` needs an open scope. Within a running check, this scope becomes the innermost one,
    // so the message isn't assigned to that check.
    const SetupCheckUpdateScope scope(*this, algorithm<SetupCheckAlgorithmAdhoc>());
    addInfo(message, location);
}

void SetupCheckModel::addAdhocWarning(const quor::String& message, const SetupLocation& location) {
    const SetupCheckUpdateScope scope(*this, algorithm<SetupCheckAlgorithmAdhoc>());
    addWarning(message, location, true);
}

void SetupCheckModel::addAdhocError(const quor::String& message, const SetupLocation& location) {
    const SetupCheckUpdateScope scope(*this, algorithm<SetupCheckAlgorithmAdhoc>());
    addError(message, location, true);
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
    // Checks that aren't running get the items too, as each change is handed out only once. A
    // check created later misses nothing, because it starts with everything due.
    for (const auto& [type, check] : algorithms) check->due.add(more);
    // A running check may already have passed these items, so it looks at them again in its next run.
    for (SetupCheckAlgorithm* const check : openUpdates) check->nextDue.add(more);
}

// ---- Runs

bool SetupCheckModel::mayRepair() const {
    // During undo and redo, the other items are restored as well, so a repair would interfere with
    // that.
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
    // Must come before the check is added to `openUpdates`. Otherwise these items would also enter
    // its `nextDue` and be looked at again without need.
    followChanges();
    openUpdates.push_back(&check);
    ++check.runCount;
}

void SetupCheckModel::endUpdate(SetupCheckAlgorithm& check) {
    // Scopes must end in the reverse order of their start, since reports go to the last entry.
    if (openUpdates.empty() || openUpdates.back() != &check)
        throw quor::InternalException("SetupCheckModel::endUpdate: not matched with beginUpdate");
    openUpdates.pop_back();
    // A repair may start the same check again. The due items are replaced only after the outer run.
    if (std::ranges::find(openUpdates, &check) == openUpdates.end()) {
        SetupItemSet next = std::exchange(check.nextDue, {});
        // If repairs aren't allowed now, the items stay due for a later run.
        if (!mayRepair()) next.add(check.due);
        check.due = std::move(next);
    }
    // Outer checks have already raised their run numbers but may not have repeated their reports
    // yet. Cleaning up after an inner scope would remove messages that are still true.
    if (openUpdates.empty()) removeStaleItems();
}

void SetupCheckModel::removeStaleItems() {
    // Goes backwards, so that erasing a row doesn't shift the rows still to be visited.
    for (int row = rowCount(); row-- > 0;) {
        const SetupCheckItem& item = *rows()[row];
        // A message from run 4 goes once its check has finished run 5 without repeating it. A
        // check that wasn't run keeps its number, and so its messages.
        if (!item.fixed && item.runNumber != item.algorithm->runCount) eraseRow(row);
    }
}

void SetupCheckModel::takeRows(int first, int count) {
    // The keys are read from the items, so this must happen before the rows are taken. An entry
    // left behind would make the next equal report write to an item that is no longer listed.
    for (int row = first; row < first + count; ++row)
        itemsByText.erase({rows()[row]->severity, rows()[row]->message});
    RandomAccessModelBase::takeRows(first, count);
}

std::array<size_t, 5> SetupCheckModel::countBySeverity() const {
    std::array<size_t, 5> counts{};
    for (const auto& item : rows()) ++counts[static_cast<size_t>(item->severity)];
    return counts;
}
