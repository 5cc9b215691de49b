#pragma once

#include "framework/base/rc_object.h"
#include "widgets/inputs/buddyable.h"
#include "widgets/inputs/validator.h"
#include "widgets/windows/panel.h"

namespace qwx {

class Knob;
class TextEdit;

/// A value that a knob edit shows and changes: it knows the value's text, and the knob's position for it.
/// What is set may be rounded, held in a range or refused.
class EditValue : public quor::RCObject {
  public:
    virtual void setText(const quor::String& text) = 0;
    /// Of the knob, from 0 to 1.
    virtual void setPosition(double position) = 0;
    virtual void setValue(double value) = 0;
    virtual quor::String text() const = 0;
    virtual double position() const = 0;
    virtual double value() const = 0;
    /// Moves the value by so many clicks of a spin button.
    virtual void step(int count) = 0;
    virtual BuddyTraits buddyTraits() const = 0;
};

/// A text box and a knob for the same number. Without an `EditValue`, the knob's offset and scale say what
/// its positions stand for. The keys of the text box come to the whole edit first.
class KnobEdit : public Panel, public Buddyable {
  public:
    /// The border is that of the text box.
    explicit KnobEdit(wxWindow* parent, long style = wxBORDER_NONE);

    TextEdit* const edit;
    Knob* const knob;

    /// The user has changed the value, or a buddy has.
    const quor::Signal<double> valueChanged;

    void setEditValue(quor::RCPtr<EditValue> value);
    /// Shows the `EditValue` as it is now.
    void refresh();
    void setValidator(quor::RCPtr<Validator> validator);

    double value() const;
    void setValue(double value);
    void setText(const quor::String& text);
    /// For a selection of values that differ: "{Multiple}" in grey until the user enters one.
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

/// The same with arrow buttons, which move the value by one step.
class SpinKnobEdit final : public KnobEdit {
  public:
    explicit SpinKnobEdit(wxWindow* parent, long style = 0);

  private:
    void step(int count);
};

} // namespace qwx
