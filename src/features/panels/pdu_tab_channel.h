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

/// A row of controls for one output of a power distribution unit.
class PduTabChannel final : public quor::GuardedObject {
  public:
    static constexpr int columnCount = 5;

    /// Appends the row to a table.
    PduTabChannel(wxWindow* parent, uint8_t output, qwx::SizerChain& table);

    /// Emitted when the value of a control changes.
    const quor::Signal<const wxWindow*> changed;

    ChannelPicker* inputPicker() const { return input; }

    void update(const PduModel& pdu);
    /// Writes the value of one control, in one undo step. Throws a quor::Exception if that fails.
    void apply(const PduModel& pdu, const wxWindow* control) const;
    /// Reads a limit that the user is still typing.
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
