#pragma once

#include <cstdint>

#include "features/channels/page_controls.h"
#include "framework/base/signal.h"

class ChannelPicker;
class PduModel;
namespace qwx {
class CheckBox;
class ComboBox;
class SpinBoxDouble;
} // namespace qwx

/// The row of controls for one output of whichever unit a page shows. They are the page's children.
class PduTabChannel final : public quor::GuardedObject {
  public:
    static constexpr int columnCount = 5;

    /// Appends the row to a table.
    PduTabChannel(wxWindow* parent, uint8_t output, qwx::SizerChain& table);

    /// A control has another value, whoever has given it.
    const quor::Signal<const wxWindow*> changed;

    ChannelPicker* inputPicker() const { return input; }

    void update(const PduModel& pdu);
    /// Writes what one of the controls holds, in one undo step. Throws a quor::Exception when that is
    /// refused.
    void apply(const PduModel& pdu, const wxWindow* control) const;
    /// Takes a limit that the user is still typing.
    void commitText();
    void setWidgetsEnabled(bool isOn);

  private:
    const uint8_t index;
    const PageControls controls;
    qwx::Label* const label;
    qwx::ComboBox* const state;
    ChannelPicker* const input;
    qwx::SpinBoxDouble* const limit;
    qwx::Label* const units;
    qwx::CheckBox* const retry;
};
