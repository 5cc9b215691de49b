/*
 * Checks how evaluatedTerms() reduces the conditions of a user to terms that a display can
 * evaluate, even if some of their channels are lost. Random terms are evaluated in two ways:
 * evaluate() takes the reduced terms as a display does, and holds() takes the original ones as the
 * user means them. Both have to agree for all sampled values. Fixed cases then cover terms without
 * any channel and the tolerance of a comparison.
 */
#include "setup/channels/logic_terms.h"

#include <array>
#include <random>

#include <gtest/gtest.h>

#include "support/new_setup.h"

namespace {

// The operator is the index into the answers, so their order has to match the enumeration. The
// first answer, for None, ignores the left side.
bool joined(bool left, LogicOperator logic, bool right) {
    const bool answers[] = {right, left && right, left || right, !(left || right), left != right};
    return answers[int(logic)];
}

class EvaluatedTerms : public testing::Test, protected NewSetup {
  protected:
    const std::array<quor::RCPtr<SetupItem>, 3> items = {add(ChannelKind::Scalar, "A").item(),
                                                         add(ChannelKind::Scalar, "B").item(),
                                                         add(ChannelKind::Scalar, "C").item()};
    using Values = std::array<double, 3>;

    // The value is found by the position of the channel among the items, so the term must have one
    // of these channels. That is why holds() asks for the channel first.
    bool isMet(const LogicTerm& term, const Values& values) const {
        return term.isMet(values[std::ranges::find(items, term.channel) - items.begin()]);
    }
    /// Evaluates the terms like a display, which takes the first one as it is.
    bool evaluate(const LogicTerms& terms, const Values& values) const {
        bool holds = false;
        // The operator of a term joins it to the next one, so each term is joined by what its
        // predecessor left here. None makes the first term count as it is.
        auto joint = LogicOperator::None;
        for (const LogicTerm& term : terms)
            holds = joined(holds, std::exchange(joint, term.logic), isMet(term, values));
        return holds;
    }
    /// Evaluates the terms as the user understands them. Without any channel, the result is false.
    bool holds(const LogicTerms& terms, const Values& values) const {
        // isOpen tells whether a channel still has a say. An And with a lost channel closes the
        // terms so far, and a later Or with a present channel opens them again. Two lost channels
        // joined by Nor stay false, although Nor alone would make them true.
        bool result = false, isOpen = false;
        auto joint = LogicOperator::Or;
        for (const LogicTerm& term : terms) {
            isOpen = joint == LogicOperator::And ? isOpen && term.channel : isOpen || term.channel;
            result = isOpen && joined(result, joint, term.channel && isMet(term, values));
            joint = term.logic;
        }
        return result;
    }
};

TEST_F(EvaluatedTerms, SayTheSameWhateverChannelsAreLost) {
    // The seed is fixed, so each run tests the same terms and a failing round can be repeated.
    std::mt19937 random{79};
    const auto below = [&](unsigned count) { return random() % count; };
    for (int round = 0; round < 3000; ++round) {
        LogicTerms terms(1 + below(5));
        for (LogicTerm& term : terms) {
            // Each term has either a channel or a lost one. An empty result, which stands for a
            // condition that always holds, thus can't come up here.
            if (below(3) == 0)
                term.lostChannel = LostChannel{TID_OUTPUT, "Gone"};
            else
                term.channel = items[below(3)];
            term.comparator = Comparator(below(7));
            // Limits from 0 to 3 and values from 0 to 4 are kept small so that they often meet
            // exactly.
            term.limit = below(4);
            if (below(3) == 0) term.tolerance = 1;
            // Starts at 1 to leave out None, which would end the terms early.
            term.logic = LogicOperator(1 + below(4));
        }
        const std::optional<LogicTerms> evaluated = evaluatedTerms(terms);
        for (int sample = 0; sample < 20; ++sample) {
            const Values values = {double(below(5)), double(below(5)), double(below(5))};
            // No result at all means that the condition never holds, so it counts as false.
            ASSERT_EQ(evaluated && evaluate(*evaluated, values), holds(terms, values)) << "round " << round;
        }
    }
}

TEST_F(EvaluatedTerms, HoldAlwaysOnlyWhereNoChannelWasEverChosen) {
    // A blank term never had a channel, whereas the next one had a channel and lost it.
    const LogicTerm blank{.limit = 5, .logic = LogicOperator::And};
    const LogicTerm lost{.logic = LogicOperator::Nor, .lostChannel = LostChannel{TID_OUTPUT, "Oil"}};
    const LogicTerm present{.channel = items[0], .comparator = Comparator::Less, .limit = 3};
    EXPECT_EQ(evaluatedTerms({}), LogicTerms());
    EXPECT_EQ(evaluatedTerms({blank, blank}), LogicTerms());
    EXPECT_EQ(evaluatedTerms({lost}), std::nullopt);
    // A single lost channel is enough to keep the terms from holding always, and the blank one
    // after it changes nothing.
    EXPECT_EQ(evaluatedTerms({lost, lost, blank}), std::nullopt);
    EXPECT_EQ(evaluatedTerms({blank, present}), LogicTerms{present});
    EXPECT_EQ(evaluatedTerms({present, present}), LogicTerms{present}) << "nothing joins the second one";
}

TEST(LogicTerms, TolerateWhatLiesWithin) {
    // The limit is 10 in all cases. With a tolerance of 0.5, the value 10.5 still equals it and
    // 9.4 doesn't. Greater takes no notice of the tolerance: 11 is met although it lies within 5
    // of the limit.
    const struct {
        Comparator comparator;
        double tolerance, value;
        bool isMet;
    } cases[] = {{Comparator::Equal, 0.5, 10.5, true},     {Comparator::Equal, 0.5, 9.4, false},
                 {Comparator::NotEqual, 0.5, 10.4, false}, {Comparator::NotEqual, 0.5, 10.6, true},
                 {Comparator::NotEqual, 0, 10, false},     {Comparator::Greater, 5, 11, true}};
    for (const auto& each : cases) {
        const LogicTerm term{.comparator = each.comparator, .limit = 10, .tolerance = each.tolerance};
        EXPECT_EQ(term.isMet(each.value), each.isMet) << each.value;
    }
}

} // namespace
