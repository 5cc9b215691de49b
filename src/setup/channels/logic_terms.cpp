/*
 * Reads the conditions of logic channels and rewrites them for a display that evaluates strictly
 * from first to last. A reference whose channel is gone becomes a LostChannel, which
 * evaluatedTerms then folds away as a false operand. The remaining terms are completed with
 * defaults, so that isMet and the display work with the same comparator, limit and tolerance.
 */
#include "setup/channels/logic_terms.h"

#include <cmath>

#include "framework/base/translate.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/setup_group.h"
#include "setup/store/ids.h"

namespace {

Comparator opposite(Comparator comparator) {
    switch (comparator) {
        case Comparator::Less:
            return Comparator::GreaterEqual;
        case Comparator::Greater:
            return Comparator::LessEqual;
        case Comparator::Equal:
            return Comparator::NotEqual;
        case Comparator::LessEqual:
            return Comparator::Greater;
        case Comparator::GreaterEqual:
            return Comparator::Less;
        // This is the case for NotEqual. Terms have been completed before they get here, so the
        // comparator is set.
        default:
            return Comparator::Equal;
    }
}

// Fills in what the user left open. A term without a comparator becomes "not equal to 0", whatever
// its limit was.
LogicTerm completed(LogicTerm term) {
    if (term.comparator == Comparator{}) {
        term.comparator = Comparator::NotEqual;
        term.limit = 0;
    }
    term.limit = term.limit.value_or(0);
    // Written as a negated test so that zero, negative and NaN tolerances are all dropped.
    if (!takesTolerance(term.comparator) || !(term.tolerance.value_or(0) > 0)) term.tolerance.reset();
    return term;
}

/// Negates the result: appends a comparison and its opposite with Xor, as exactly one of them is true.
void negate(LogicTerms& terms) {
    if (terms.empty()) return;
    // Evaluated from first to last, x Xor A Xor not A gives the opposite of x: if x and A are
    // true, true Xor true is false, and false Xor false stays false. The first term serves as A
    // only because it is at hand; its own result doesn't matter.
    terms.back().logic = LogicOperator::Xor;
    LogicTerm term = terms.front();
    term.logic = LogicOperator::Xor;
    term.tolerance.reset(); // with a tolerance, both would be true at its ends
    terms.push_back(term);
    term.comparator = opposite(term.comparator);
    terms.push_back(std::move(term));
}

} // namespace

bool takesTolerance(Comparator comparator) {
    return comparator == Comparator{} || comparator == Comparator::Equal ||
           comparator == Comparator::NotEqual;
}

bool LogicTerm::isMet(double value) const {
    const LogicTerm full = completed(*this);
    if (!full.tolerance) return compareByOperator(value, full.comparator, *full.limit);
    // At the ends of the tolerance, Equal and NotEqual are both true, as on the display.
    const double distance = std::abs(value - *full.limit);
    // With limit 5 and tolerance 0.5, Equal holds from 4.5 to 5.5, and NotEqual up to 4.5 and from
    // 5.5.
    return full.comparator == Comparator::Equal ? distance <= *full.tolerance : distance >= *full.tolerance;
}

std::optional<LostChannel> findLostChannel(const SetupItem& item, uint16_t number) {
    quor::RCPtr<SetupItem> reference = item.findReferenceItem(number);
    quor::RCPtr<SetupItem> stage = item.getReference(number);
    // Nothing is missing if there is no reference at all, or if the stages lead to a source.
    if (!reference || InputModifierChain::skipModifiers(stage)) return std::nullopt;
    constexpr int mostStages = 64; // stages may form a loop
    // Goes down the stages until a reference leads nowhere. That last reference still holds the
    // type and name of the missing channel. If a stage has no input reference, there is no name to
    // report.
    for (int count = 0; reference && stage && count < mostStages; ++count) {
        reference = stage->findReferenceItem(RID_INPUT);
        stage = stage->getReference(RID_INPUT);
    }
    if (!reference) return LostChannel();
    return LostChannel{reference->getValueOr<uint16_t>(VID_REF, 0), reference->getString(VID_NAME)};
}

quor::String lostChannelText(const std::optional<LostChannel>& lost) {
    return lost ? quor::translate("Missing channel '%0'").arg(withoutProgramEndings(lost->name)).text()
                : quor::String();
}

LogicTerms readLogicChannelTerms(const SetupItem& channel) {
    const quor::RCPtr<SetupItem> sensor = channel.getReference(RID_SENSOR);
    const quor::RCPtr<SetupGroup> conditions = sensor ? sensor->findGroup(TID_GROUP) : nullptr;
    LogicTerms terms;
    // The condition at a place belongs to the input with the same offset from RID_INPUT.
    for (uint32_t place = 0; conditions && place < std::min<uint32_t>(conditions->count(), RID_LAST_INPUT);
         ++place) {
        const quor::RCPtr<SetupItem> condition = conditions->itemAt(place);
        const auto input = uint16_t(RID_INPUT + place);
        LogicTerm& term = terms.emplace_back();
        term.channel = channel.getReference(input);
        term.lostChannel = findLostChannel(channel, input);
        // An empty LostChannel marks the term as filled in. Without it, evaluatedTerms would skip
        // the term like an unused row instead of counting it as false.
        if (!term.channel && !term.lostChannel) term.lostChannel = LostChannel();
        term.comparator = condition->getValueOr<Comparator>(VID_COMPARATOR, Comparator::Less);
        term.limit = condition->getValueOr<double>(VID_DOUBLE, 0);
        term.tolerance = condition->getValueTP<double>(VID_TOLERANCE);
        term.logic = condition->getValueOr<LogicOperator>(VID_LOGIC, LogicOperator::None);
    }
    return terms;
}

std::optional<LogicTerms> evaluatedTerms(const LogicTerms& terms) {
    LogicTerms evaluated;
    bool isFilledIn = false;
    LogicOperator joint = LogicOperator::Or; // as if the previous term were false
    for (const LogicTerm& term : terms) {
        if (!term.channel && !term.lostChannel) continue;
        // The exchange has to come first, as it also records that a row was filled in. From the
        // second such row on, a missing operator ends the condition, and later rows are ignored.
        if (std::exchange(isFilledIn, true) && joint == LogicOperator::None) break;
        if (term.lostChannel) {
            // x And false is false, which an empty list stands for. x Nor false is not x. Or and
            // Xor with false leave x as it is.
            if (joint == LogicOperator::And) evaluated.clear();
            if (joint == LogicOperator::Nor) negate(evaluated);
        } else if (evaluated.empty()) {
            // Here the result so far is false. And keeps it false, Or and Xor yield the term
            // itself, and Nor its opposite. For "lost And B Or C", B is dropped and only C
            // remains.
            if (joint != LogicOperator::And) evaluated.push_back(completed(term));
            if (joint == LogicOperator::Nor) negate(evaluated);
        } else {
            evaluated.back().logic = joint;
            evaluated.push_back(completed(term));
        }
        joint = term.logic;
    }
    if (isFilledIn && evaluated.empty()) return std::nullopt;
    // The last term may still carry its own operator, or the Xor of a negation, with nothing after
    // it.
    if (!evaluated.empty()) evaluated.back().logic = LogicOperator::None;
    return evaluated;
}
