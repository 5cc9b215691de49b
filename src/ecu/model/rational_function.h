#pragma once

#include "framework/base/tagged_number.h"

class ValueInterface;

namespace quorcom {

/// The scaling (a x + b) / (c x + d). The default is the identity.
struct RationalFunction {
    quor::TaggedNumber numeratorGain = 1.0;     ///< a
    quor::TaggedNumber numeratorOffset = 0.0;   ///< b
    quor::TaggedNumber denominatorGain = 0.0;   ///< c
    quor::TaggedNumber denominatorOffset = 1.0; ///< d

    /// gain x + offset
    static RationalFunction linear(const quor::TaggedNumber& gain, const quor::TaggedNumber& offset);
    /// gain / (x + offset)
    static RationalFunction reciprocal(const quor::TaggedNumber& gain, const quor::TaggedNumber& offset);

    bool isIdentity() const;
    bool isLinear() const;
    /// True if the function is a + b / x.
    bool isReciprocal() const;
    bool isLinearOrReciprocal() const { return isReciprocal() || isLinear(); }

    /// Returns infinity if the denominator is 0.
    quor::TaggedNumber evaluate(const quor::TaggedNumber& x) const;
    quor::TaggedNumber evaluateInverse(const quor::TaggedNumber& y) const { return inverse().evaluate(y); }
    RationalFunction inverse() const;
    /// Returns the function that first applies `inner`, and then this one.
    RationalFunction compose(const RationalFunction& inner) const;

    // Items of a store contain either all four numbers, or a multiplier and an offset.

    static RationalFunction loadRational(const ValueInterface& item);
    void saveRational(ValueInterface& item) const;
    static RationalFunction loadLinear(const ValueInterface& item);
    /// Throws an Exception, and writes nothing, unless `isLinearOrReciprocal`.
    void writeVelmoraLinear(ValueInterface& item) const;
};

} // namespace quorcom
