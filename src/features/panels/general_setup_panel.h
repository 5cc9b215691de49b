#pragma once

#include "features/panels/device_setup_panel.h"

namespace qwx {
template <class Enum>
class EnumComboBox;
}
namespace quor {
enum class YesNoDefault;
}

/// The page "General": the smoothing of all screens, and the channel that sets how many performance figures
/// the display shows.
class GeneralSetupPanel final : public DeviceSetupPanel {
  public:
    explicit GeneralSetupPanel(wxWindow* parent);

    bool showNode(const quor::RCPtr<SetupNode>& node) override;

  private:
    using Choice = qwx::EnumComboBox<quor::YesNoDefault>;

    Choice* createChoice(const char* key, uint16_t vid, const char* stepName);
    quor::RCPtr<SetupNode> findNode(Setup& setup) override;
    void offer(const DisplayTypeInfo& display) override;
    void showValues(Setup& setup) override;

    Choice* const smoothsShapes;
    Choice* const smoothsFonts;
    ChannelPicker* const hudLevel;
    wxSizer* renderingSection = nullptr;
    wxSizer* hudSection = nullptr;
};
