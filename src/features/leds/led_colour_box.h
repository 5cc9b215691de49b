#pragma once

#include "features/leds/led_colour_model.h"
#include "widgets/inputs/model_combo_box.h"
#include "widgets/windows/typed_text.h"

/// The colours of LEDs, to choose one from. In a table's cell, what keys and the wheel choose in the closed
/// box counts once the user leaves the cell or confirms it, and Escape gives back what stood there.
class LEDColourBox final : public qwx::ModelComboBox, public qwx::TypedText {
  public:
    LEDColourBox(wxWindow* parent, std::shared_ptr<LEDColourModel> colours, bool isInCell, long style = 0);

    /// The user has chosen the colour with that code.
    const quor::Signal<uint16_t> chosen;

    void showCode(uint16_t code);
    void setMultiple();

    bool Validate() override;
    bool isUnfinished() const override;
    void finish() override;
    void takeBack() override;

  private:
    const std::shared_ptr<LEDColourModel> colours;
    quor::ModelIndex told;
    bool isToldMultiple = false;
};
