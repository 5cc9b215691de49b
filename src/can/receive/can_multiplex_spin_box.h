#pragma once

#include "can/receive/can_setup_signal.h"
#include "widgets/inputs/spin_box.h"
#include "widgets/properties/property_policy.h"
#include "widgets/properties/typed_property.h"

/// Edits a signal's part in multiplexing: "Multiplexor", "Off", then the values from 0. A button offers the
/// usual ones.
class CanMultiplexSpinBox final : public qwx::AbstractSpinBox {
  public:
    explicit CanMultiplexSpinBox(wxWindow* parent, CanMultiplexor value = {}, long style = 0);

    /// The user has changed the value.
    const quor::Signal<CanMultiplexor> valueChanged;
    /// The user has pressed Enter. Comes after `valueChanged`.
    const quor::Signal<CanMultiplexor> entered;

    CanMultiplexor value() const { return current; }
    /// Tells nobody.
    void setValue(CanMultiplexor value);
    /// For signals whose settings differ: "{Multiple}" until the user enters one.
    void setMultiple();

  private:
    bool takeText(const quor::String& text) override;
    void step(int direction) override;
    void emitEntered() override { entered.emit(current); }
    void choose(CanMultiplexor value);
    void dropDown();

    CanMultiplexor current;
};

/// Where a setting stands in the order of the spin box: -2 for the multiplexor, -1 for none, else its value.
int64_t multiplexRank(CanMultiplexor multiplex);

class CanMultiplexPropertyPolicy : public quor::PropertyPolicy {
  public:
    quor::String toText(CanMultiplexor value) const;
    /// In any case. An empty text is "Off", and a number beyond the range its nearest end.
    std::optional<CanMultiplexor> fromText(const quor::String& text) const;
    wxWindow* createEditor(quor::TypedProperty<CanMultiplexor>& property,
                           const quor::PropertyEditorContext& context, long style) const;
};
