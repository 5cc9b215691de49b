#pragma once

#include "framework/base/can_id.h"
#include "widgets/windows/panel.h"

namespace qwx {

class Button;
class TextEdit;

/// How the user wants to see CAN identifiers: in hexadecimal digits, unless the setting "app/hex_can_ids" is
/// off.
quor::CanIdFormat canIdDisplayFormat();
/// Changes that setting, and tells all windows.
void setHexCanIds(bool isHex);

/// Edits a CAN identifier: its number, and with a button whether it is a standard or an extended one. The
/// flags of its frame stay as they are.
class CanIdEdit : public Panel {
  public:
    /// The style is that of the text box.
    explicit CanIdEdit(wxWindow* parent, quor::CanId value = {},
                       quor::CanIdFormat format = canIdDisplayFormat(), long style = 0);

    /// The user has changed the identifier, or `setValueAndNotify` has.
    const quor::Signal<quor::CanId> valueChanged;
    /// The user has pressed Enter; comes after `valueChanged`.
    const quor::Signal<quor::CanId> entered;

    quor::CanId value() const { return id; }
    /// An identifier that isn't allowed here is made one that is. Tells whether the value changed, as it does
    /// when it ends "{Multiple}".
    bool setValue(quor::CanId value);
    void setValueAndNotify(quor::CanId value);
    void setFormat(quor::CanIdFormat format);

    /// The user may clear the edit, which then has no identifier.
    void allowNone();
    void disallowExtended();

    void selectAll();
    /// For a selection of identifiers that differ: "{Multiple}" in grey until the user enters one.
    void setMultiple();

  protected:
    void DoSetToolTip(wxToolTip* tip) override;

  private:
    quor::CanId allowed(quor::CanId value) const;
    quor::CanId withOtherKind() const;
    std::optional<quor::CanId> parse(const quor::String& text) const;
    void updateDisplay();
    void onCommitted(const quor::String& text);
    void onEnter(const quor::String& text);
    void onSettingsChanged(wxEvent& event);

    quor::CanId id;
    quor::CanId lastExtended; // what the user gets back when they switch to extended again
    quor::CanIdFormat format;
    TextEdit* const edit;
    Button* const kindButton;
    Button* const clearButton;
    bool extendedAllowed = true;
    bool noneAllowed = false;
    bool multiple = false;
};

} // namespace qwx
