/*
 * Derives a pin's direction and its labels from the resource numbers that are set. Both labels
 * share labelOf(), which takes the format to use as a member pointer.
 */
#include "ecu/extension/connector.h"

#include "ecu/model/qin.h"
#include "framework/base/translate.h"

namespace quorcom::edx {

namespace {

struct LabelPart {
    std::optional<int> Pin::* number;
    const char *longFormat, *shortFormat;
};
// The order here is the order within a label.
constexpr LabelPart labelParts[] = {
    {&Pin::a2d, "A2D A%0", "A%0"},    {&Pin::pwm, "PWM P%0", "P%0"},     {&Pin::outPin, "Out Pin O%0", "O%0"},
    {&Pin::swt, "Switch S%0", "S%0"}, {&Pin::swt2, "Switch S%0", "S%0"}, {&Pin::timer, "Timer T%0", "T%0"},
};

String labelOf(const Pin& pin, const char* LabelPart::* format) {
    quor::StringList parts;
    for (const LabelPart& part : labelParts)
        if (const std::optional<int> number = pin.*part.number)
            parts.push_back(
                quor::translate(part.*format)
                    .arg(part.number == &Pin::a2d ? analogInputDigits(*number) : quor::toString(*number)));
    return quor::join(parts, ", ");
}

} // namespace

void Pin::inferDirection() {
    if (dir != PinDirection::NotGiven) return;
    // Outputs are tested first, so a pin with PWM 3 and A2D 5 is an output. An unset number
    // compares less than any value and fails these tests. A2D counts from 0, the others from 1.
    if (pwm >= 1 || outPin >= 1)
        dir = PinDirection::Output;
    else if (a2d >= 0 || swt >= 1 || swt2 >= 1)
        dir = PinDirection::Input;
}

String Pin::longLabel() const {
    return labelOf(*this, &LabelPart::longFormat);
}

String Pin::shortLabel() const {
    return labelOf(*this, &LabelPart::shortFormat);
}

} // namespace quorcom::edx
