#pragma once

#include <cfloat>
#include <cstdint>
#include <memory>

#include "framework/models/variant.h"
#include "widgets/inputs/buddyable.h"
#include "widgets/inputs/validator.h"
#include "widgets/windows/panel.h"

namespace qwx {

class TextEdit;

/// A pair of small arrow buttons. The control that they step keeps the focus.
class SpinButton : public Panel {
  public:
    explicit SpinButton(wxWindow* parent);

    /// +1 for the upper arrow, -1 for the lower one.
    const quor::Signal<int> stepped;
};

/// What spin boxes of all values have in common: a text box whose value the arrows beside it, and the keys Up
/// and Down, move by one step. A text that is no value gives way to the present one.
class AbstractSpinBox : public Panel {
  public:
    /// Takes the typed text as the value before the user has finished.
    void commitText();
    void selectAll();
    /// For a selection of values that differ: "?" until the user enters one.
    void setMultiple();

  protected:
    /// The style is that of the text box.
    AbstractSpinBox(wxWindow* parent, const quor::String& text, long style,
                    quor::RCPtr<Validator> validator = nullptr);

    /// Ends "?".
    void showText(const quor::String& text);
    bool showsMultiple() const { return multiple; }

    /// The user has typed a text, which is another one than that of the value.
    virtual bool takeText(const quor::String& text) = 0;
    virtual void step(int direction) = 0;
    virtual void emitEntered() = 0;

    void DoSetToolTip(wxToolTip* tip) override;

  private:
    void onCommitted();
    void onStep(int direction);
    void onEnter();
    void onChar(wxKeyEvent& event);

    TextEdit* const edit;
    quor::String shownText;
    bool multiple = false;
    bool isTyped = false; ///< also when that gave the same text
};

/// A number in a range. With a minimum above the maximum there is no range.
template <class Number>
class NumberSpinBox : public AbstractSpinBox, public Buddyable {
  public:
    /// The value is another one, whoever has changed it.
    const quor::Signal<Number> valueChanged;
    /// The user has pressed Enter. Comes after `valueChanged`.
    const quor::Signal<Number> entered;
    /// The user has moved the value: by +1 or -1 steps, also where the range has held it.
    const quor::Signal<int> stepped;

    Number value() const { return number; }
    /// Takes the nearest value of the range.
    void setValue(Number value);
    /// Shows the value as it is, also beyond the range, and emits no signal.
    void showValue(Number value);
    /// Leaves the value alone.
    void setRange(Number newMinimum, Number newMaximum) {
        minimum = newMinimum;
        maximum = newMaximum;
    }

    double buddyValue() const override { return static_cast<double>(number); }
    void setBuddyValue(double value) override { takeBuddyValue(*this, value, valueChanged); }

  protected:
    NumberSpinBox(wxWindow* parent, Number minimum, Number maximum, Number value, long style,
                  quor::RCPtr<Validator> validator);

    virtual Number next(int direction) const = 0;

    bool takeText(const quor::String& text) override;
    void step(int direction) override;
    void emitEntered() override { entered.emit(number); }
    BuddyTraits ownBuddyTraits() const override;

    Number minimum;
    Number maximum;

  private:
    /// Tells whether the value is another one, or the first after "?".
    bool assign(Number value);

    Number number;
};

extern template class NumberSpinBox<int64_t>;
extern template class NumberSpinBox<double>;

/// A whole number.
class SpinBox final : public NumberSpinBox<int64_t> {
  public:
    SpinBox(wxWindow* parent, int64_t minimum, int64_t maximum, int64_t value, long style = 0);

  protected:
    int64_t next(int direction) const override;
};

/// A number with a fraction.
class SpinBoxDouble final : public NumberSpinBox<double> {
  public:
    SpinBoxDouble(wxWindow* parent, double minimum, double maximum, double value, double step);

    /// Whether a step goes to the next power of ten. From 0 and below it goes to 1.
    bool logarithmicSteps = false;

  protected:
    double next(int direction) const override;

  private:
    const double stepSize;
};

/// The value of a spin box that is no plain number. What changes it tells whether it did.
class SpinBoxDelegate {
  public:
    virtual ~SpinBoxDelegate() = default;

    virtual quor::String text() const = 0;
    /// False when the text is no value.
    virtual bool parse(const quor::String& text) = 0;
    virtual bool step(int direction) = 0;
    virtual quor::Variant value() const = 0;
    virtual bool setValue(const quor::Variant& value) = 0;
};

/// A value of any kind, which its delegate keeps.
class SpinBoxGeneric final : public AbstractSpinBox {
  public:
    SpinBoxGeneric(wxWindow* parent, std::unique_ptr<SpinBoxDelegate> delegate, long style = 0);

    /// As those of the other spin boxes.
    const quor::Signal<const quor::Variant&> valueChanged;
    const quor::Signal<const quor::Variant&> entered;

    quor::Variant value() const { return delegate->value(); }
    void setValue(const quor::Variant& value);

  protected:
    bool takeText(const quor::String& text) override;
    void step(int direction) override;
    void emitEntered() override { entered.emit(value()); }

  private:
    void announce();

    const std::unique_ptr<SpinBoxDelegate> delegate;
};

} // namespace qwx
