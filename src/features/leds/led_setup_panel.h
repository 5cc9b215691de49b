#pragma once

#include "features/leds/led_table_controls.h"
#include "framework/models/settings_properties.h"
#include "setup/panels/setup_panel.h"
#include "widgets/inputs/integer_edit.h"

class ItemForm;
class KeptUnitsLabel;
class LEDRulesSetup;

namespace qwx {
class CheckBox;
class Label;
class PageContainerSizer;
class SpinBox;
} // namespace qwx

/// The page "LEDs": the brightness, and either the rules or the settings of each LED. It only shows what the
/// display supports.
class LEDSetupPanel final : public SetupPanel {
  public:
    explicit LEDSetupPanel(wxWindow* parent);
    ~LEDSetupPanel() override;

    void setSetup(const std::shared_ptr<Setup>& newSetup) override;

    /// True if the page shows the node. Selects it if it is a rule.
    bool showNode(const quor::RCPtr<SetupNode>& node) override;

    /// Returns the panel of the rules while it has the keyboard's focus, else null.
    EditCommands* editTarget() override;

    ChannelPicker* const brightnessChannel;
    KeptUnitsLabel* const brightnessUnits;
    qwx::SpinBox* const minBrightness;
    qwx::SpinBox* const maxBrightness;
    qwx::Label* const canMessages; ///< some displays receive the states of their LEDs in these messages
    qwx::CheckBox* const useRules;
    qwx::Panel* const tablePage;
    LEDTableControls table;
    ItemForm* const form;
    qwx::UIntEdit* const flashRate;
    LEDRulesSetup* const rulesPage;

  private:
    /// The parts of the page that some displays don't need.
    struct Sections {
        wxWindow* brightnessHeading;
        wxWindow* brightnessChannelLabel;
        wxSizer* brightnessChannel;
        wxSizer* brightnessLevels;
        wxSizer* flash;
        wxSizer* shiftLights;
    };

    void layOut();
    void layOutTablePage();
    void connectControls();
    void write(const std::function<void(LEDModel&)>& change);
    void chooseType(bool isRuleBased);
    void showSelection();
    void showSections();
    quor::RCPtr<SetupNode> findNode(Setup& setup) override;
    void update() override;

    Sections sections{};
    qwx::PageContainerSizer* pages = nullptr;
    quor::SettingsProperties settings;
    bool isNewSetup = false;
};
