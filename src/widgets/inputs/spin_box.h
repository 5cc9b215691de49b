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

/// A pair of small arrow buttons. They never take the focus from the control whose value they change.
class SpinButton : public Panel {
  public:
    explicit SpinButton(wxWindow* parent);

    /// Emitted with 1 for the upper arrow, and with -1 for the lower one.
    const quor::Signal<int> stepped;
};

/// The base of all spin boxes: a text box whose value is changed by arrow buttons, and by the keys Up and
/// Down. A text that is no valid value is replaced by the present value.
class AbstractSpinBox : public Panel {
  public:
    /// Takes the typed text as the value, even if the user hasn't finished.
    void commitText();
    void selectAll();
    /// Shows "?" until the user enters a value. Call it if the selected objects have different values.
    void setMultiple();

  protected:
    /// `style` is that of the text box.
    AbstractSpinBox(wxWindow* parent, const quor::String& text, long style,
                    quor::RCPtr<Validator> validator = nullptr);

    /// Shows a text, also in place of "?".
    void showText(const quor::String& text);
    bool showsMultiple() const { return multiple; }

    /// Called when the user has changed the text. Returns false if it is no valid value.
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
    bool isTyped = false;
};

/// A spin box for a number in a range. If the minimum is above the maximum, the value isn't limited.
template <class Number>
class NumberSpinBox : public AbstractSpinBox, public Buddyable {
  public:
    /// Emitted when the value has changed, by the user or the program.
    const quor::Signal<Number> valueChanged;
    /// Emitted after `valueChanged` when the user has pressed Enter.
    const quor::Signal<Number> entered;
    /// Emitted with 1 or -1 when the user has stepped the value, even if the value stays the same.
    const quor::Signal<int> stepped;

    Number value() const { return number; }
    /// Sets the nearest value in the range.
    void setValue(Number value);
    /// Shows a value that may be outside of the range, without emitting signals.
    void showValue(Number value);
    /// Sets the range. Doesn't change the value.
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
    /// Sets the nearest value in the range. Returns true if the shown value has changed.
    bool assign(Number value);

    Number number;
};

extern template class NumberSpinBox<int64_t>;
extern template class NumberSpinBox<double>;

/// A spin box for a whole number.
class SpinBox final : public NumberSpinBox<int64_t> {
  public:
    SpinBox(wxWindow* parent, int64_t minimum, int64_t maximum, int64_t value, long style = 0);

  protected:
    int64_t next(int direction) const override;
};

/// A spin box for a number with a fraction.
class SpinBoxDouble final : public NumberSpinBox<double> {
  public:
    SpinBoxDouble(wxWindow* parent, double minimum, double maximum, double value, double step);

    /// True if steps go from one power of ten to the next.
    bool logarithmicSteps = false;

  protected:
    double next(int direction) const override;

  private:
    const double stepSize;
};

/// Provides the value of a spin box if it isn't a plain number. `step` and `setValue` return true if they
/// have changed the value.
class SpinBoxDelegate {
  public:
    virtual ~SpinBoxDelegate() = default;

    virtual quor::String text() const = 0;
    /// Returns false if the text is no valid value.
    virtual bool parse(const quor::String& text) = 0;
    virtual bool step(int direction) = 0;
    virtual quor::Variant value() const = 0;
    virtual bool setValue(const quor::Variant& value) = 0;
};

/// A spin box for a value of any kind. Its delegate has the value.
class SpinBoxGeneric final : public AbstractSpinBox {
  public:
    SpinBoxGeneric(wxWindow* parent, std::unique_ptr<SpinBoxDelegate> delegate, long style = 0);

    /// The same signals as in the other spin boxes.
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
