#pragma once

#include "framework/models/settings_properties.h"
#include "setup/panels/app_panel.h"

class SetupCheckView;

/// The panel with the messages of the setup's checks. The user can open the place that a message is about.
class SetupCheckFrame final : public AppPanel {
  public:
    explicit SetupCheckFrame(wxWindow* parent);
    ~SetupCheckFrame() override;

    void setSetup(const std::shared_ptr<Setup>& newSetup) override;

    SetupCheckView* const view;

  private:
    wxSize DoGetBestSize() const override { return FromDIP(wxSize(480, 480)); }

    quor::SettingsProperties settings;
};
