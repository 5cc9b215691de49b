#pragma once

#include "framework/base/rc_object.h"
#include "widgets/inputs/buddyable.h"
#include "widgets/inputs/validator.h"
#include "widgets/windows/panel.h"

namespace qwx {

class Knob;
class TextEdit;

/// The value that a knob edit shows and changes. Converts it to a text, and to the knob's position. New
/// values may be rounded, limited to a range, or refused.
class EditValue : public quor::RCObject {
  public:
    virtual void setText(const quor::String& text) = 0;
    /// Sets the knob's position, from 0 to 1.
    virtual void setPosition(double position) = 0;
    virtual void setValue(double value) = 0;
    virtual quor::String text() const = 0;
    virtual double position() const = 0;
    virtual double value() const = 0;
    /// Changes the value by a number of clicks of a spin button.
    virtual void step(int count) = 0;
    virtual BuddyTraits buddyTraits() const = 0;
};

/// A text box and a knob for the same number. Without an `EditValue`, the number is the knob's value. This
/// panel gets the keys before the text box.
class KnobEdit : public Panel, public Buddyable {
  public:
    /// The border style is for the text box.
    explicit KnobEdit(wxWindow* parent, long style = wxBORDER_NONE);

    TextEdit* const edit;
    Knob* const knob;

    /// Emitted when the user or a buddy has changed the value.
    const quor::Signal<double> valueChanged;

    void setEditValue(quor::RCPtr<EditValue> value);
    /// Shows the present state of the `EditValue`.
    void refresh();
    void setValidator(quor::RCPtr<Validator> validator);

    double value() const;
    void setValue(double value);
    void setText(const quor::String& text);
    /// Shows "{Multiple}" in grey until the user enters a value. Call it if the selected objects have
    /// different values.
    void setMultiple();

    double buddyValue() const override { return value(); }
    void setBuddyValue(double value) override { takeBuddyValue(*this, value, valueChanged); }

    void SetFocus() override;
    bool SetFont(const wxFont& font) override;
    bool SetBackgroundColour(const wxColour& colour) override;

  protected:
    BuddyTraits ownBuddyTraits() const override;

    quor::RCPtr<EditValue> editValue;

  private:
    void onKnobTurned();
    void onTextCommitted(const quor::String& text);
    void onKey(wxKeyEvent& event);
    void onSize(wxSizeEvent& event);

    bool multiple = false;
};

/// A knob edit with arrow buttons, which change the value by one step.
class SpinKnobEdit final : public KnobEdit {
  public:
    explicit SpinKnobEdit(wxWindow* parent, long style = 0);

  private:
    void step(int count);
};

} // namespace qwx
