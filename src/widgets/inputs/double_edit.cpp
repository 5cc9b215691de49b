/*
 * Keeps a number and its text in step. Text from the program or from a commit goes through
 * `readText`, which parses, rounds and clamps it into `number`. A new number, range or format goes
 * the other way, through `format` and `setText`. The number may have more digits than the text, so
 * a text equal to `format()` never overwrites it.
 */
#include "widgets/inputs/double_edit.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "framework/base/numbers.h"
#include "framework/models/settings_properties.h"

namespace qwx {

DoubleEdit::DoubleEdit(wxWindow* parent, double value, long style)
    : TextEdit(parent, quor::toString(value), style), validator(new DoubleValidator), number(value) {
    setValidator(validator);
    committed.connect(this, &DoubleEdit::onCommitted);
}

void DoubleEdit::setValue(double value) {
    // The number must be set before the text: `readText` then finds the text equal to `format()`
    // and keeps the hidden digits. With two decimals, 1.23456 shows 1.23 and stays 1.23456.
    number = roundAndClamp(value);
    setText(format());
}

void DoubleEdit::setText(const quor::String& text) {
    const quor::Guard self(this);
    TextEdit::setText(text);
    if (self.isAlive()) readText(takenText());
}

void DoubleEdit::setMinimum(double newMinimum) {
    minimum = newMinimum;
    refreshValue();
}

void DoubleEdit::setMaximum(double newMaximum) {
    maximum = newMaximum;
    refreshValue();
}

void DoubleEdit::setDecimals(int newDecimals) {
    if (std::exchange(decimals, newDecimals) != newDecimals) refreshText();
}

void DoubleEdit::setMaxDecimals(int newDecimals) {
    if (std::exchange(maxDecimals, newDecimals) != newDecimals) refreshText();
}

void DoubleEdit::setRoundingDigits(int newDecimals) {
    if (std::exchange(roundingDigits, newDecimals) != newDecimals) refreshValue();
}

void DoubleEdit::setAllowEmpty(bool allows) {
    allowEmpty = allows;
    validator->setAllowEmpty(allows);
}

void DoubleEdit::setFormat(std::function<quor::String(double)> newFormat) {
    textOf = std::move(newFormat);
    refreshText();
}

std::shared_ptr<quor::SettingsProperty> DoubleEdit::valueSetting(const quor::String& key) {
    const quor::GuardedPtr<DoubleEdit> self(this);
    return std::make_shared<quor::SettingsPropertyLambda>(
        key, [self] { return self ? quor::Variant(self->text()) : quor::Variant::null(); },
        [self](const quor::Variant& value) {
            if (self && !value.isEmpty()) self->setText(value.toString());
        });
}

void DoubleEdit::setBuddyValue(double value) {
    if (value != number) takeBuddyValue(*this, value, valueCommitted);
}

BuddyTraits DoubleEdit::ownBuddyTraits() const {
    // The finer setting gives the step: 2 digits make 0.01. Without digits, or with 0, it is 0.1.
    const int digits = std::max(decimals, roundingDigits);
    return {minimum, maximum, digits > 0 ? std::pow(10.0, -digits) : 0.1};
}

quor::String DoubleEdit::format() const {
    // The first rule that applies wins, so a custom format also receives NaN. With 3 digits, 2.5
    // becomes 2.500 by `decimals`, but 2.5 by `maxDecimals`.
    if (textOf) return textOf(number);
    if (allowEmpty && std::isnan(number)) return {};
    if (decimals >= 0) return quor::formatDouble(number, 'f', decimals);
    if (maxDecimals >= 0) return quor::trimTrailingZeros(quor::formatDouble(number, 'f', maxDecimals));
    return quor::toString(number);
}

double DoubleEdit::roundAndClamp(double value) const {
    if (std::isnan(value)) return value;
    if (roundingDigits >= 0) value = quor::roundToDecimals(value, roundingDigits);
    // Clamps after rounding, so that rounding can't leave the range: with one digit and a maximum
    // of 1.25, 1.27 becomes 1.3 and then 1.25.
    return std::min(std::max(value, minimum), maximum);
}

// Reads a text. If the text is unchanged, the value keeps the digits that aren't shown.
bool DoubleEdit::readText(const quor::String& text) {
    if (text == format()) return true;
    const auto entered = allowEmpty && text.empty() ? std::optional(std::numeric_limits<double>::quiet_NaN())
                                                    : quor::stringToDouble(text);
    if (entered) number = roundAndClamp(*entered);
    return entered.has_value();
}

void DoubleEdit::refreshValue() {
    const double value = roundAndClamp(number);
    // NaN equals nothing, not even itself, so an empty edit needs its own test.
    if (value == number || std::isnan(value)) return;
    number = value;
    refreshText();
}

void DoubleEdit::refreshText() {
    if (format() != text()) setText(format());
}

void DoubleEdit::onCommitted(const quor::String& text) {
    const quor::Guard self(this);
    // Unreadable text emits nothing, and `refreshText` puts the old number back. With a maximum of
    // 10, entering 12 emits 10 and then shows it.
    if (readText(text)) valueCommitted.emit(number);
    if (self.isAlive()) refreshText();
}

} // namespace qwx
