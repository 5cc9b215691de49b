#pragma once

#include "can/pages/can_page.h"
#include "widgets/inputs/integer_edit.h"

class CanRequestModel;

namespace qwx {
class Button;
}

/// The page "CAN Request". It lists the frames by which the display asks other units on a port for data.
class CanRequestTab final : public CanPage {
  public:
    explicit CanRequestTab(wxWindow* parent);

    bool showNode(const quor::RCPtr<SetupNode>& node) override;

    ItemTable& table() const { return *requests; }
    qwx::Button& clearButton() const { return *clear; }
    qwx::UIntEdit& delayEdit() const { return *delay; }

  private:
    void createRequestTable(wxWindow* parent);
    void prepareTables() override;
    void updateControls() override;

    SetupItems addRequest();
    void clearPort();
    void setDelay(uint64_t seconds);

    CanRequestModel* model = nullptr;
    ItemTable* requests = nullptr;
    qwx::Button* clear = nullptr;
    wxWindow* delayLabel = nullptr;
    qwx::UIntEdit* delay = nullptr;
};
