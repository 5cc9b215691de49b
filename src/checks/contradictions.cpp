/*
 * Looks for a channel whose terms exclude each other by trying values instead of solving
 * inequalities. `findContradiction` collects the terms of each channel, and `valuesToTry` gives
 * numbers at, between and beyond their limits. If none of these meets all terms, the channel is
 * returned.
 */
#include "checks/contradictions.h"

#include <algorithm>
#include <iterator>

namespace {

/// Returns values that cover all possible results of the terms.
std::vector<double> valuesToTry(const LogicTerms& terms) {
    std::vector<double> ends;
    for (const LogicTerm& term : terms) {
        const double limit = term.limit.value_or(0), tolerance = term.tolerance.value_or(0);
        ends.insert(ends.end(), {limit - tolerance, limit, limit + tolerance});
    }
    std::ranges::sort(ends);
    // Needs at least one term. For "below 1000 and above 5000" without tolerances, it tries 999,
    // 1000, 3000, 5000 and 5001; only 999 meets the first term and only 5001 the second.
    std::vector<double> values{ends.front() - 1};
    for (size_t index = 0; index < ends.size(); ++index) {
        values.push_back(ends[index]);
        values.push_back(index + 1 < ends.size() ? (ends[index] + ends[index + 1]) / 2 : ends[index] + 1);
    }
    return values;
}

} // namespace

quor::RCPtr<SetupItem> findContradiction(const LogicTerms& terms) {
    const auto evaluated = evaluatedTerms(terms);
    // The operator of the last term isn't checked, as no term follows that it could join.
    if (!evaluated || evaluated->size() < 2 ||
        !std::all_of(evaluated->begin(), evaluated->end() - 1,
                     [](const LogicTerm& term) { return term.logic == LogicOperator::And; }))
        return nullptr;
    for (const LogicTerm& first : *evaluated) {
        LogicTerms ofChannel;
        std::ranges::copy_if(*evaluated, std::back_inserter(ofChannel),
                             [&](const LogicTerm& term) { return term.channel == first.channel; });
        const auto meetsAll = [&](double value) {
            return std::ranges::all_of(ofChannel, [&](const LogicTerm& term) { return term.isMet(value); });
        };
        if (ofChannel.size() > 1 && std::ranges::none_of(valuesToTry(ofChannel), meetsAll))
            return first.channel;
    }
    return nullptr;
}
