#pragma once

#include "features/channels/channel_list_tab.h"

class LogicEditor;

/// The base of the pages that list channels beside a LogicEditor.
class LogicEditorTab : public ChannelListTab {
  public:
    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    bool copySensor() override;
    bool pasteSensor() override;

    LogicEditor* const editor;

  protected:
    LogicEditorTab(wxWindow* parent, const Description& description);

  private:
    void showSelection() override;
};
