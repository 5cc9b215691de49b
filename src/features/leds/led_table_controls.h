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

/// The common controls of the pages for LEDs and for shift lights: the table of LEDs, and the controls that
/// calculate its limits. The page places the windows and sets their texts.
class LEDTableControls final : public quor::GuardedObject {
  public:
    /// `mayWrite` returns whether controls may change the setup.
    LEDTableControls(wxWindow* parent, std::function<bool()> mayWrite);
    ~LEDTableControls() override;

    qwx::AbstractModelGrid* const grid;
    ChannelPicker* const channel;
    qwx::DoubleEdit* const start;
    qwx::DoubleEdit* const increment;
    qwx::Button* const calculateButton;

    int leastGridWidth() const;
    /// Returns null if there is no setup.
    LEDModel* model() const { return leds.get(); }
    void show(const std::shared_ptr<Setup>& setup);

  private:
    void replaceModel(const std::shared_ptr<Setup>& setup);

    const Setup* shown = nullptr; // kept alive by the model
    std::unique_ptr<LEDModel> leds;
};
