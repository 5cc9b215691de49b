/*
 * Edits the four brightness levels of the display in percent. Each update fills the fields from
 * `EventManagerItem`, and a change in one field writes all four levels as one undo step.
 * `DeviceSetupPanel` decides whether the page may write, and updates it afterwards.
 */
#include "features/panels/brightness_setup_panel.h"

#include "features/panels/event_manager_item.h"
#include "framework/base/translate.h"
#include "widgets/inputs/spin_box.h"

BrightnessSetupPanel::BrightnessSetupPanel(wxWindow* parent)
    : DeviceSetupPanel(parent, "BrightnessSetupPanel"),
      screenNormal(createLevel("editScreenNormal")),
      screenNight(createLevel("editScreenNight")),
      lightsNormal(createLevel("editLightsNormal")),
      lightsNight(createLevel("editLightsNight")) {
    auto screen = qwx::SizerChain::flex(0, 2);
    controls.addRow(screen, "labelScreenNormal", screenNormal);
    controls.addRow(screen, "labelScreenNight", screenNight);
    auto lights = qwx::SizerChain::flex(0, 2);
    controls.addRow(lights, "labelLightsNormal", lightsNormal);
    controls.addRow(lights, "labelLightsNight", lightsNight);

    auto page = qwx::SizerChain::vertical();
    page.add(controls.divider("box"), 0, wxEXPAND);
    page.add(controls.divider("screenBox"), 0, wxEXPAND).add(screen);
    page.add(controls.divider("lightsBox"), 0, wxEXPAND).add(lights);
    controls.setContent(page.add(controls.label("infoLabel"), 0, wxEXPAND));
}

// The limits of 0 and 100 keep the values within `uint8_t`, to which `apply` narrows them. The
// initialiser list can call this because `controls` belongs to the base class and already exists.
qwx::SpinBox* BrightnessSetupPanel::createLevel(const char* key) {
    auto* const percent = controls.make<qwx::SpinBox>(key, 0, 100, 0);
    percent->valueChanged.connect(this, [this] { apply(); });
    return percent;
}

void BrightnessSetupPanel::showValues(Setup& setup) {
    const EventManagerItem::Brightness levels = EventManagerItem(setup).brightness();
    screenNormal->showValue(levels.screenNormal);
    screenNight->showValue(levels.screenNight);
    lightsNormal->showValue(levels.lightsNormal);
    lightsNight->showValue(levels.lightsNight);
}

void BrightnessSetupPanel::apply() {
    write(quor::translate("Change brightness setup"), [this](Setup& setup) {
        // The levels are matched by position, so their order must be that of the fields in
        // `EventManagerItem::Brightness`: screen before lights, normal before night.
        EventManagerItem(setup).setBrightness({uint8_t(screenNormal->value()), uint8_t(screenNight->value()),
                                               uint8_t(lightsNormal->value()),
                                               uint8_t(lightsNight->value())});
    });
}
