#pragma once

#include "framework/base/can_id.h"
#include "widgets/windows/panel.h"

namespace qwx {

class Button;
class TextEdit;

/// Returns how CAN identifiers are shown: with hexadecimal digits, unless the setting "app/hex_can_ids" is
/// off.
quor::CanIdFormat canIdDisplayFormat();
/// Changes the setting "app/hex_can_ids", and notifies all windows.
void setHexCanIds(bool isHex);

/// Edits a CAN identifier. A button switches between standard and extended identifiers. Remote request and
/// error flags are kept.
class CanIdEdit : public Panel {
  public:
    /// `style` is that of the text box.
    explicit CanIdEdit(wxWindow* parent, quor::CanId value = {},
                       quor::CanIdFormat format = canIdDisplayFormat(), long style = 0);

    /// Emitted when the user has changed the identifier, or `setValueAndNotify` has.
    const quor::Signal<quor::CanId> valueChanged;
    /// Emitted after `valueChanged` when the user has pressed Enter.
    const quor::Signal<quor::CanId> entered;

    quor::CanId value() const { return id; }
    /// Sets the identifier. Returns true if the shown value has changed.
    bool setValue(quor::CanId value);
    void setValueAndNotify(quor::CanId value);
    void setFormat(quor::CanIdFormat format);

    /// Lets the user clear the edit, which then has no identifier.
    void allowNone();
    void disallowExtended();

    void selectAll();
    /// Shows "{Multiple}" in grey until the user enters an identifier. Call it if the selected objects have
    /// different values.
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
    quor::CanId lastExtended; // restored when the user switches back to an extended identifier
    quor::CanIdFormat format;
    TextEdit* const edit;
    Button* const kindButton;
    Button* const clearButton;
    bool extendedAllowed = true;
    bool noneAllowed = false;
    bool multiple = false;
};

} // namespace qwx
