#pragma once

#include <array>

#include <wx/sizer.h>

#include "features/panels/pdu_model.h"
#include "setup/panels/app_panel.h"
#include "widgets/graphics/icon.h"

class PduTabPage;
namespace qwx {
class TabBar;
}

/// The page "Power Distribution": a tab for each unit. Its icon is grey if the unit isn't used.
class PduTab final : public AppPanel {
  public:
    explicit PduTab(wxWindow* parent);

    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    /// Shows the unit of a control channel.
    bool showNode(const quor::RCPtr<SetupNode>& node) override;
    void SetFocus() override;

  private:
    void updateTabIcons();

    const qwx::Icon usedIcon;
    const qwx::Icon unusedIcon;
    /// The tab bar needs a distinct object for each tab.
    std::array<std::unique_ptr<wxSizer>, PduModel::unitCount> tabTokens;
    qwx::TabBar* const tabs;
    PduTabPage* const page;
};
