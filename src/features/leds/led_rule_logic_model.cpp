/*
 * Presents the logic terms of a condition as table rows, edits them and moves them to and from an
 * archive. Nothing is cached: each query reads the terms from the condition again, so the rows
 * follow undo and edits made elsewhere. The setters go through editTerm, which changes a copy of
 * one term and writes the whole list back in an undo step. Cell editors and the archive both use
 * the properties from createTermProperty, so loading takes the same path as typing. The summary
 * model wraps a table model and shows one line for each row.
 */
#include "features/leds/led_rule_logic_model.h"

#include <cmath>

#include "features/leds/led_channel_policy.h"
#include "framework/base/shortest_text.h"
#include "framework/base/translate.h"
#include "framework/serial/archive/archive.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/setup_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/pickers/channel_cell_editor.h"
#include "widgets/properties/property_model.h"
#include "widgets/properties/real_property_policy.h"

using quor::ModelIndex;
using quor::String;
using quor::translate;
using quor::ValueRole;

namespace {

// The entries are indexed by LEDRuleLogicModel::Column, so their order must match that enum. The
// names go into the properties that serializeTerm hands to the archive.
constexpr struct {
    const char* name;
    const char* title;
    const char* help;
} termColumns[] = {
    {"channel", "Channel", "The channel to monitor for this condition."},
    {"comparator", "Comparator", "The comparison operator to use."},
    {"limit", "Limit", "The limit value to compare against."},
    {"tolerance", "Tolerance",
     "The tolerance value. Leave blank for no tolerance.  If used, this feature limits backwards "
     "compatibility of the setup to minimum version 2.3.14."},
    {"logic", "Logic", "The logical operator to combine with the next condition."},
};

bool isTermColumn(int column) {
    return column >= 0 && column < int(std::size(termColumns));
}

String termChannelText(const LogicTerm& term) {
    return channelCellText(term.channel, term.lostChannel);
}

String textOrBlank(std::optional<double> number, const quor::units::NumberKind& kind) {
    return number ? textWithUnit(*number, kind) : String();
}

// A number property holds a plain double, so a blank cell travels as NaN. This turns it back into
// "no value"; the getters do the reverse with value_or(NAN).
std::optional<double> unlessBlank(double number) {
    return std::isnan(number) ? std::nullopt : std::optional(number);
}

} // namespace

// Each choice carries the operator's number, which the property's setter casts back to
// LogicOperator.
quor::ChoicePolicy<uint8_t> ledLogicChoices() {
    using enum LogicOperator;
    quor::ChoiceList<uint8_t> choices;
    for (const LogicOperator logic : {None, And, Or, Nor, Xor})
        choices.emplace_back(logicOperatorName(logic), uint8_t(logic));
    return quor::ChoicePolicy<uint8_t>(std::move(choices));
}

quor::ChoicePolicy<uint8_t> ledComparatorChoices(std::initializer_list<uint8_t> codes) {
    quor::ChoiceList<uint8_t> choices;
    for (const uint8_t code : codes) choices.emplace_back(comparisonOperatorSymbol(Comparator(code)), code);
    return quor::ChoicePolicy<uint8_t>(std::move(choices));
}

// ---- Reading

LogicTerm LEDRuleLogicModel::term(int row) const {
    if (row < 0 || !condition()->isValid()) return {};
    const LogicTerms terms = readLogicTerms(*condition());
    // A row past the end gives an empty term, which lets the extra row after the last term be
    // shown and edited like the others.
    return row < int(terms.size()) ? terms[row] : LogicTerm();
}

bool LEDRuleLogicModel::isAlwaysActive() const {
    if (!condition()->isValid()) return false;
    const std::optional<LogicTerms> evaluated = evaluatedTerms(readLogicTerms(*condition()));
    // No result at all is not the same as an empty list: only the latter means that the condition
    // is always active.
    return evaluated && evaluated->empty();
}

quor::units::NumberKind LEDRuleLogicModel::kindOfLimit(int row) const {
    // The unit belongs to the channel that the term refers to. Without such a reference the limit
    // has the default kind.
    const Item reference = condition()->isValid() ? termReference(*condition(), uint32_t(row)) : nullptr;
    if (!reference) return {};
    return limitKindGetter(reference->getParent(), reference->getValueOr<uint16_t>(VID_RID, 0))();
}

int LEDRuleLogicModel::rowCount(const ModelIndex& parent) const {
    if (!parent.isNull() || !condition()->isValid()) return 0;
    const LogicTerms terms = readLogicTerms(*condition());
    // The extra row depends on the last operator alone. Two terms of which the second has no
    // operator give 2 rows; setting its operator to And gives 3, and the third is empty. Calling
    // back() requires that the list has at least one term.
    return int(terms.size()) + (terms.back().logic != LogicOperator::None ? 1 : 0);
}

int LEDRuleLogicModel::columnCount(const ModelIndex&) const {
    return int(std::size(termColumns));
}

String LEDRuleLogicModel::termSummary(int row) const {
    if (row < 0 || row >= rowCount()) return {};
    const LogicTerm shown = term(row);
    // A term without a channel has nothing to compare. Only the first row then says why, and only
    // if the condition as a whole is always active.
    if (!shown.channel && !shown.lostChannel)
        return row == 0 && isAlwaysActive() ? translate("Always Active") : String();
    // The unit is a part of the channel's text.
    String text = termChannelText(shown) + " " + comparisonOperatorSymbol(shown.comparator) + " " +
                  quor::typedNumberText(shown.limit.value_or(0));
    // A term keeps its tolerance when its comparator changes to one that takes none, so the
    // comparator has to be checked as well.
    if (shown.tolerance && takesTolerance(shown.comparator))
        text += L" \u00B1" + quor::typedNumberText(*shown.tolerance);
    if (shown.logic != LogicOperator::None) text += " " + logicOperatorName(shown.logic);
    return text;
}

String LEDRuleLogicModel::summaryText() const {
    String text = termSummary(0);
    for (int row = 1; row < rowCount(); ++row) text += " " + termSummary(row);
    return text;
}

String LEDRuleLogicModel::getText(const ModelIndex& index, ValueRole role) const {
    if (index.row() < 0 || index.row() >= rowCount() || !isTermColumn(index.column())) return {};
    if (role == ValueRole::SecondText) return translate(termColumns[index.column()].help);
    if (role != ValueRole::Text) return {};
    const LogicTerm shown = term(index.row());
    switch (index.column()) {
        case ChannelColumn:
            return termChannelText(shown);
        case ComparatorColumn:
            return comparisonOperatorSymbol(shown.comparator);
        case LimitColumn:
            // A missing limit stays blank here, whereas termSummary shows it as 0.
            return textOrBlank(shown.limit, kindOfLimit(index.row()));
        case ToleranceColumn:
            return takesTolerance(shown.comparator) ? textOrBlank(shown.tolerance, kindOfLimit(index.row()))
                                                    : String();
        default:
            return logicOperatorName(shown.logic);
    }
}

quor::Variant LEDRuleLogicModel::getValue(const ModelIndex& index, ValueRole role) const {
    if (!isTermColumn(index.column())) return Model::getValue(index, role);
    if (role == ValueRole::ColumnId) return index.column();
    if (role == ValueRole::SecondText) return translate(termColumns[index.column()].help);
    return Model::getValue(index, role);
}

quor::Variant LEDRuleLogicModel::getHeaderValue(const ModelIndex& index, ValueRole role) const {
    // The header takes its column identifier from getValue, so that headers and cells agree on it.
    return role == ValueRole::ColumnId ? getValue(index, role) : Model::getHeaderValue(index, role);
}

String LEDRuleLogicModel::getHeaderText(int column, const ModelIndex&) const {
    return isTermColumn(column) ? translate(termColumns[column].title) : String();
}

int LEDRuleLogicModel::getFlags(const ModelIndex& index) const {
    // The tolerance cell becomes read-only as soon as the row's comparator takes no tolerance.
    // This matches createProperty, which gives no property for such a cell.
    const bool isUnused = index.column() == ToleranceColumn && !takesTolerance(term(index.row()).comparator);
    return isUnused ? quor::ModelFlag::ReadOnlyCell : quor::ModelFlag::OrdinaryCell;
}

// ---- Edits

void LEDRuleLogicModel::editTerm(int row, const char* stepName, const std::function<void(LogicTerm&)>& edit) {
    if (row < 0 || !condition()->isValid()) return;
    LogicTerms terms = readLogicTerms(*condition());
    // A row equal to the number of terms is allowed and makes a new term. With 2 terms, row 2
    // appends a third, while row 3 would leave a gap and is ignored.
    if (size_t(row) > terms.size()) return;

    const LogicTerm before = size_t(row) < terms.size() ? terms[row] : LogicTerm();
    LogicTerm after = before;
    edit(after);
    // Leaves before the undo scope opens, so that setting the same value again adds no step.
    if (after == before) return;
    // The labels were made for the old channel and must not stay with a new one.
    if (after.channel != before.channel || after.lostChannel != before.lostChannel)
        after.labels.forgetChannel();
    // Grows the list by one for a new term and never shortens it: with 2 terms, row 0 gives max(2,
    // 1) = 2 and row 2 gives max(2, 3) = 3.
    terms.resize(std::max(terms.size(), size_t(row) + 1));
    terms[row] = after;

    const SetupUndoScope scope(*condition(), translate(stepName));
    writeLogicTerms(*condition(), terms);
}

void LEDRuleLogicModel::setTermChannel(int row, const Item& channel) {
    editTerm(row, "Set LED Rule Logic Channel", [&](LogicTerm& term) {
        term.channel = channel;
        // A term has either a channel of the setup or the name of a lost one, so setting one
        // clears the other.
        term.lostChannel.reset();
        // A new term has no comparator yet. It gets one along with its channel, while one that was
        // already chosen is kept.
        if (term.comparator == Comparator{}) term.comparator = Comparator::NotEqual;
    });
}

/// Sets a channel that the setup lacks, by its name.
void LEDRuleLogicModel::setLostChannel(int row, const String& name) {
    editTerm(row, "Set LED Rule Logic Channel", [&](LogicTerm& term) {
        term.channel = nullptr;
        term.lostChannel = LostChannel{TID_OUTPUT, name};
    });
}

void LEDRuleLogicModel::setTermComparator(int row, Comparator comparator) {
    editTerm(row, "Set LED Rule Logic Comparator", [&](LogicTerm& term) { term.comparator = comparator; });
}

void LEDRuleLogicModel::setTermLimit(int row, std::optional<double> limit) {
    if (term(row).limit == limit) return;
    const SetupUndoScope scope(*condition(), translate("Set LED Rule Logic Limit Value"));
    editTerm(row, "Set LED Rule Logic Limit Value", [&](LogicTerm& term) { term.limit = limit; });
}

void LEDRuleLogicModel::setTermTolerance(int row, std::optional<double> tolerance) {
    editTerm(row, "Set LED Rule Logic Tolerance Value", [&](LogicTerm& term) { term.tolerance = tolerance; });
}

void LEDRuleLogicModel::setTermLogic(int row, LogicOperator logic) {
    // Giving the last term an operator makes rowCount add the empty row for the next term; setting
    // it to None takes that row away again.
    editTerm(row, "Set LED Rule Logic Operator", [&](LogicTerm& term) { term.logic = logic; });
}

bool LEDRuleLogicModel::eraseSelection(const quor::ModelSelection& selection) {
    if (selection.isEmpty() || !condition()->isValid()) return false;
    LogicTerms terms = readLogicTerms(*condition());
    const std::vector<int> rows = selection.rows();
    // The row numbers are expected in ascending order. The empty row after the last term counts as
    // the last one too: with 2 terms and row 2 selected, 2 + 1 >= 2 holds, so no term is erased,
    // but the second loses its operator and the empty row disappears.
    const bool isLastErased = !rows.empty() && rows.back() + 1 >= int(terms.size());
    // Erases from the back, so that the row numbers still to come stay right. For rows 0 and 2,
    // erasing 0 first would move the third term to row 1.
    for (auto row = rows.rbegin(); row != rows.rend(); ++row)
        if (*row >= 0 && *row < int(terms.size())) terms.erase(terms.begin() + *row);
    if (isLastErased && !terms.empty()) terms.back().logic = LogicOperator::None; // the next term was removed

    const SetupUndoScope scope(*condition(), translate("Delete LED Rule Condition Logic"));
    writeLogicTerms(*condition(), terms);
    return true;
}

// ---- Properties

quor::RCPtr<quor::Property> LEDRuleLogicModel::createProperty(int row, int column) {
    const bool isUnused = column == ToleranceColumn && !takesTolerance(term(row).comparator);
    return isTermColumn(column) && !isUnused ? createTermProperty(row, column) : nullptr;
}

quor::RCPtr<quor::Property> LEDRuleLogicModel::createTermProperty(int row, int column) {
    const auto& texts = termColumns[column];
    const auto info = std::make_shared<PropInfo>(
        quor::PropertyDescription(texts.name, translate(texts.title), translate(texts.help)), PropCategory());
    using Channel = LEDChannelPolicy::Value;
    quor::RealPropertyPolicy numberOrBlank;
    numberOrBlank.allowsEmpty = true;
    // The kind is a function and not a fixed value, so that the unit follows a later change of the
    // row's channel.
    numberOrBlank.kind = [this, row] { return kindOfLimit(row); };
    // The functions below keep the model's address and the row number. A property must therefore
    // not outlive the model, and after rows are erased it may refer to another term.
    switch (column) {
        case ChannelColumn:
            return makeProperty(
                info,
                [this, row] {
                    const LogicTerm shown = term(row);
                    return Channel(channelOfItem(shown.channel), shown.lostChannel);
                },
                [this, row](const Channel& chosen) {
                    setTermChannel(row, chosen ? chosen->item() : nullptr);
                },
                LEDChannelPolicy(condition()->getSetup(),
                                 {[this, row] { return term(row).lostChannel.value_or(LostChannel()).name; },
                                  [this, row](const String& name) { setLostChannel(row, name); }}));
        case ComparatorColumn:
            return makeProperty(
                info, [this, row] { return uint8_t(term(row).comparator); },
                [this, row](uint8_t code) { setTermComparator(row, Comparator(code)); },
                ledComparatorChoices({4, 3, 1, 5, 2, 6}));
        case LimitColumn:
            return makeProperty(
                info, [this, row] { return term(row).limit.value_or(NAN); },
                [this, row](double limit) { setTermLimit(row, unlessBlank(limit)); }, numberOrBlank);
        case ToleranceColumn:
            return makeProperty(
                info, [this, row] { return term(row).tolerance.value_or(NAN); },
                [this, row](double tolerance) { setTermTolerance(row, unlessBlank(tolerance)); },
                numberOrBlank);
        default:
            return makeProperty(
                info, [this, row] { return uint8_t(term(row).logic); },
                [this, row](uint8_t code) { setTermLogic(row, LogicOperator(code)); }, ledLogicChoices());
    }
}

void LEDRuleLogicModel::serializeTerms(quor::Archive& archive) {
    // A condition that still has legacy terms writes no "terms" element. Loading is not held back
    // by them.
    if (!archive.isLoading() && hasLegacyTerms(*condition())) return;
    const quor::ArchiveScope terms("terms", archive);
    if (!terms) return;
    quor::ArchiveSection element("term", archive);
    // Loading goes on until the archive has no further term, since the number of rows is not known
    // beforehand. Saving tests the row first, so that no element is begun after the last row.
    for (int row = 0; (archive.isLoading() || row < rowCount()) && element.next(); ++row)
        serializeTerm(row, archive);
}

void LEDRuleLogicModel::serializeTerm(int row, quor::Archive& archive) {
    // The channel must come before the comparator: on loading, setTermChannel may put in NotEqual,
    // which the stored comparator then replaces.
    for (int column = 0; column < columnCount(); ++column) {
        // The tolerance is tested by its value, because getText hides it when the comparator takes
        // none and it would be lost on saving. The channel and the comparator are written even if
        // they are empty. On loading nothing is skipped, as a blank cell may be about to get its
        // value.
        const bool isBlank = column == ToleranceColumn
                                 ? !term(row).tolerance
                                 : column > ComparatorColumn && getText({row, column}).empty();
        if (!archive.isLoading() && isBlank) continue;
        quor::PropertyModel property;
        property.addProperty(createTermProperty(row, column));
        property.serializeFlat(archive);
    }
}

// ---- The summaries

LEDRuleLogicSummaryModel::LEDRuleLogicSummaryModel(quor::RCPtr<SetupItem> condition)
    : terms(std::move(condition)) {
    // Passes on the changes of the wrapped model, since a view of the summary is connected to this
    // model only.
    terms.changed.connect(this, [this] { notifyChanged(); });
}

String LEDRuleLogicSummaryModel::getText(const ModelIndex& index, ValueRole role) const {
    return role == ValueRole::Text || role == ValueRole::SecondText ? terms.termSummary(index.row())
                                                                    : String();
}
