#include "maths/math_operator_list.h"

#include "maths/operator_list_parser.h"

namespace qtr {

quor::String MathOperatorList::scriptText() const {
    return parseOperatorList(*this).toScript(channelNames);
}

} // namespace qtr
