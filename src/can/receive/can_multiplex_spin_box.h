#pragma once

#include "can/receive/can_setup_signal.h"
#include "widgets/inputs/spin_box.h"
#include "widgets/properties/property_policy.h"
#include "widgets/properties/typed_property.h"

/// Edits a signal's role in multiplexing: "Multiplexor", "Off", or the multiplexor's value in the frames that
/// have the signal. A button offers the usual choices.
class CanMultiplexSpinBox final : public qwx::AbstractSpinBox {
  public:
    explicit CanMultiplexSpinBox(wxWindow* parent, CanMultiplexor value = {}, long style = 0);

    /// Emitted when the user has changed the value.
    const quor::Signal<CanMultiplexor> valueChanged;
    /// Emitted when the user has pressed Enter, after `valueChanged`.
    const quor::Signal<CanMultiplexor> entered;

    CanMultiplexor value() const { return current; }
    /// Changes the value without emitting a signal.
    void setValue(CanMultiplexor value);
    /// Shows "{Multiple}" until the user enters a value. Call it for signals with different settings.
    void setMultiple();

  private:
    bool takeText(const quor::String& text) override;
    void step(int direction) override;
    void emitEntered() override { entered.emit(current); }
    void choose(CanMultiplexor value);
    void dropDown();

    CanMultiplexor current;
};

/// Returns a setting's place in the order of the spin box: -2 for the multiplexor, -1 for "Off", or else the
/// value.
int64_t multiplexRank(CanMultiplexor multiplex);

class CanMultiplexPropertyPolicy : public quor::PropertyPolicy {
  public:
    quor::String toText(CanMultiplexor value) const;
    /// Returns the setting that a text describes. An empty text stands for "Off", and a wrong text gives
    /// nothing.
    std::optional<CanMultiplexor> fromText(const quor::String& text) const;
    wxWindow* createEditor(quor::TypedProperty<CanMultiplexor>& property,
                           const quor::PropertyEditorContext& context, long style) const;
};
