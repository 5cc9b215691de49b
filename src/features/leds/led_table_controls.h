#pragma once

#include <functional>
#include <memory>

#include "features/leds/led_model.h"

class ChannelPicker;

namespace qwx {
class AbstractModelGrid;
class Button;
class DoubleEdit;
} // namespace qwx

/// What the pages for LEDs and for shift lights have in common: the table of LEDs, and the controls that fill
/// in its limits. It is a member of the page, which places the windows and gives them their texts.
class LEDTableControls final : public quor::GuardedObject {
  public:
    /// The function tells whether a control may write what it holds.
    LEDTableControls(wxWindow* parent, std::function<bool()> mayWrite);
    ~LEDTableControls() override;

    qwx::AbstractModelGrid* const grid;
    ChannelPicker* const channel;
    qwx::DoubleEdit* const start;
    qwx::DoubleEdit* const increment;
    qwx::Button* const calculateButton;

    int leastGridWidth() const;
    /// Null without a setup.
    LEDModel* model() const { return leds.get(); }
    /// Shows the setup's values, after making another model if it is another setup.
    void show(const std::shared_ptr<Setup>& setup);

  private:
    void replaceModel(const std::shared_ptr<Setup>& setup);

    const Setup* shown = nullptr; // the model keeps it
    std::unique_ptr<LEDModel> leds;
};
