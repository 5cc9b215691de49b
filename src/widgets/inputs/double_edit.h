#pragma once

#include <memory>

#include "widgets/inputs/buddyable.h"
#include "widgets/inputs/number_validators.h"
#include "widgets/inputs/text_edit.h"

namespace quor {
class SettingsProperty;
}

namespace qwx {

/// Edits a number with a fraction. The value keeps digits that the text doesn't show.
class DoubleEdit : public TextEdit, public Buddyable {
  public:
    explicit DoubleEdit(wxWindow* parent, double value = 0, long style = 0);

    /// Emitted when the user has entered a number: always after Enter, otherwise only if it has changed.
    const quor::Signal<double> valueCommitted;

    /// Returns NaN if the edit is empty, which `setAllowEmpty` allows.
    double value() const { return number; }
    /// Sets the value, after rounding it and limiting it to the range.
    void setValue(double value);
    void setText(const quor::String& text) override;

    void setMinimum(double minimum);
    void setMaximum(double maximum);
    /// Sets the number of decimals that are shown. With -1, which is the default, the text has six
    /// significant digits.
    void setDecimals(int decimals);
    /// Like `setDecimals`, but removes zeros at the end.
    void setMaxDecimals(int decimals);
    /// Rounds the values themselves to a number of decimals; -1 doesn't round.
    void setRoundingDigits(int decimals);
    void setAllowEmpty(bool allows);
    /// Sets a function that converts values to texts.
    void setFormat(std::function<quor::String(double value)> textOf);

    /// Returns a setting that stores the text. The edit may be destroyed before the setting.
    std::shared_ptr<quor::SettingsProperty> valueSetting(const quor::String& key);

    double buddyValue() const override { return number; }
    void setBuddyValue(double value) override;

  protected:
    BuddyTraits ownBuddyTraits() const override;

  private:
    quor::String format() const;
    double roundAndClamp(double value) const;
    bool readText(const quor::String& text);
    void refreshValue();
    void refreshText();
    void onCommitted(const quor::String& text);

    const quor::RCPtr<DoubleValidator> validator;
    std::function<quor::String(double)> textOf;
    double number;
    double minimum = -DBL_MAX;
    double maximum = DBL_MAX;
    int decimals = -1;
    int maxDecimals = -1;
    int roundingDigits = -1;
    bool allowEmpty = false;
};

} // namespace qwx
