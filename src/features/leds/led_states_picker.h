#pragma once

#include <functional>

#include "features/leds/led_states_painter.h"
#include "setup/model/setup_item.h"
#include "setup/panels/setup_watcher.h"
#include "widgets/windows/panel.h"

class LEDItemDialog;

namespace qwx {
class Button;
}

/// Shows the states of a condition's LEDs, and beside them a button whose function the owner defines.
class LEDStatesPicker final : public qwx::Panel {
  public:
    LEDStatesPicker(wxWindow* parent, const quor::RCPtr<SetupItem>& condition, long style);

    qwx::Button* const button;

  private:
    void paint();

    const quor::RCPtr<SetupItem> condition;
    const LEDStatesPainter painter;
    SetupWatcher watcher;
};

/// Returns the dialog for the states of a condition, which the caller shows.
using OpenStatesCallback = std::function<LEDItemDialog*(const quor::RCPtr<SetupItem>& condition)>;

/// A property with the states of a condition. Setting the property copies the states of another condition.
class LEDStatesPropertyPolicy : public quor::PropertyPolicy {
  public:
    using Value = quor::RCPtr<SetupItem>;

    LEDStatesPropertyPolicy(Value condition, OpenStatesCallback openStates)
        : condition(std::move(condition)), openStates(std::move(openStates)) {}

    quor::PropertyAccessor<Value> accessor() const;

    quor::String toText(const Value&) const { return {}; }
    std::optional<Value> fromText(const quor::String&) const { return std::nullopt; }
    quor::Variant toVariant(const Value& shown) const;
    /// Copies the states from `image` to the condition, and returns the condition.
    std::optional<Value> fromVariant(const quor::Variant& image) const;
    void serialize(quor::TypedProperty<Value>& property, quor::Archive& archive) const;
    wxWindow* createEditor(quor::TypedProperty<Value>& property, const quor::PropertyEditorContext& context,
                           long style) const;

  private:
    Value condition;
    OpenStatesCallback openStates;
};

extern template class quor::Property2<LEDStatesPropertyPolicy::Value, LEDStatesPropertyPolicy>;
