#pragma once

#include "setup/panels/app_panel.h"

namespace quor {
class ModelSelection;
}
namespace qwx {
class ModelGridAuto;
}

/// Lists the steps in which the open setup was edited. Selecting a step undoes or redoes all steps in
/// between.
class UndoHistoryPanel final : public AppPanel {
  public:
    explicit UndoHistoryPanel(wxWindow* parent);

    void setSetup(const std::shared_ptr<Setup>& newSetup) override;

  private:
    wxSize DoGetBestSize() const override;
    void onSelected(const quor::ModelSelection& selection);

    qwx::ModelGridAuto* const grid;
};
