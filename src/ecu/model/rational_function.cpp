#include "ecu/model/rational_function.h"

#include <limits>

#include "framework/base/exception.h"
#include "setup/store/ids.h"
#include "setup/store/value_interface.h"

namespace quorcom {

using quor::TaggedNumber;

RationalFunction RationalFunction::linear(const TaggedNumber& gain, const TaggedNumber& offset) {
    return {gain, offset, 0.0, 1.0};
}

RationalFunction RationalFunction::reciprocal(const TaggedNumber& gain, const TaggedNumber& offset) {
    return {0.0, gain, 1.0, offset};
}

bool RationalFunction::isIdentity() const {
    return isLinear() && numeratorGain == 1 && numeratorOffset == 0;
}

bool RationalFunction::isLinear() const {
    return denominatorGain == 0 && denominatorOffset == 1;
}

bool RationalFunction::isReciprocal() const {
    return denominatorGain == 1 && denominatorOffset == 0;
}

TaggedNumber RationalFunction::evaluate(const TaggedNumber& x) const {
    const TaggedNumber denominator = denominatorGain * x + denominatorOffset;
    if (denominator == 0) return std::numeric_limits<double>::infinity();
    const TaggedNumber numerator = numeratorGain * x + numeratorOffset;
    return denominator == 1 ? numerator : numerator / denominator;
}

RationalFunction RationalFunction::inverse() const {
    if (isIdentity()) return *this;
    return {denominatorOffset, -numeratorOffset, -denominatorGain, numeratorGain};
}

RationalFunction RationalFunction::compose(const RationalFunction& inner) const {
    if (isIdentity()) return inner;
    if (inner.isIdentity()) return *this;
    return {numeratorGain * inner.numeratorGain + numeratorOffset * inner.denominatorGain,
            numeratorGain * inner.numeratorOffset + numeratorOffset * inner.denominatorOffset,
            denominatorGain * inner.numeratorGain + denominatorOffset * inner.denominatorGain,
            denominatorGain * inner.numeratorOffset + denominatorOffset * inner.denominatorOffset};
}

RationalFunction RationalFunction::loadRational(const ValueInterface& item) {
    return {item.getValueOr<double>(VID_RATIONAL_N1, 1), item.getValueOr<double>(VID_RATIONAL_N0, 0),
            item.getValueOr<double>(VID_RATIONAL_D1, 0), item.getValueOr<double>(VID_RATIONAL_D0, 1)};
}

void RationalFunction::saveRational(ValueInterface& item) const {
    item.changeValueT<double>(VID_RATIONAL_N1, numeratorGain.toDouble());
    item.changeValueT<double>(VID_RATIONAL_N0, numeratorOffset.toDouble());
    item.changeValueT<double>(VID_RATIONAL_D1, denominatorGain.toDouble());
    item.changeValueT<double>(VID_RATIONAL_D0, denominatorOffset.toDouble());
}

RationalFunction RationalFunction::loadLinear(const ValueInterface& item) {
    const double multiplier = item.getValueOr<double>(VID_MULTIPLIER, 1);
    const double offset = item.getValueOr<double>(VID_OFFSET, 0);
    if (item.getBool(VID_RECIPROCAL, false)) return {offset, multiplier, 1.0, 0.0};
    return linear(multiplier, offset);
}

void RationalFunction::writeVelmoraLinear(ValueInterface& item) const {
    if (!isLinearOrReciprocal())
        throw quor::Exception("RationalFunction::writeVelmoraLinear can't extract offset");
    const bool divides = isReciprocal();
    if (divides)
        item.changeValueT<bool>(VID_RECIPROCAL, true);
    else if (item.hasValue(VID_RECIPROCAL))
        item.deleteValue(VID_RECIPROCAL);
    item.changeValueT<double>(VID_MULTIPLIER, (divides ? numeratorOffset : numeratorGain).toDouble());
    item.changeValueT<double>(VID_OFFSET, (divides ? numeratorGain : numeratorOffset).toDouble());
}

} // namespace quorcom
