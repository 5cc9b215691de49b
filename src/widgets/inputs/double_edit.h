#pragma once

#include <memory>

#include "widgets/inputs/buddyable.h"
#include "widgets/inputs/number_validators.h"
#include "widgets/inputs/text_edit.h"

namespace quor {
class SettingsProperty;
}

namespace qwx {

/// Edits a number with a fraction. It may have more digits than the text shows, which stay until the user
/// enters another text.
class DoubleEdit : public TextEdit, public Buddyable {
  public:
    explicit DoubleEdit(wxWindow* parent, double value = 0, long style = 0);

    /// The user has entered a number: always on Enter, otherwise only after a change.
    const quor::Signal<double> valueCommitted;

    /// NaN while the edit is empty and may be.
    double value() const { return number; }
    /// Rounds and clamps the value.
    void setValue(double value);
    void setText(const quor::String& text) override;

    void setMinimum(double minimum);
    void setMaximum(double maximum);
    /// So many decimals are shown. Without them, or with -1, the text has six significant digits.
    void setDecimals(int decimals);
    /// The same, but zeros at the end are left out.
    void setMaxDecimals(int decimals);
    /// Values themselves are rounded to so many decimals; -1 leaves them alone.
    void setRoundingDigits(int decimals);
    void setAllowEmpty(bool allows);
    /// From now on the function makes the texts of values.
    void setFormat(std::function<quor::String(double value)> textOf);

    /// Remembers the text under a key. The edit may die first.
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
