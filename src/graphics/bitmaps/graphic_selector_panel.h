#pragma once

#include "framework/models/settings_properties.h"
#include "setup/panels/app_panel.h"

class ChannelListPanel;
class GraphicSelectorEditor;

/// The page "Image Selectors": the setup's graphic selectors, and the editor of the selected one.
class GraphicSelectorPanel final : public AppPanel {
  public:
    explicit GraphicSelectorPanel(wxWindow* parent);
    ~GraphicSelectorPanel() override;

    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    bool showNode(const quor::RCPtr<SetupNode>& node) override;

  private:
    void showSelection();

    ChannelListPanel* channelList;
    GraphicSelectorEditor* editor;
    quor::SettingsProperties settings;
};
