#pragma once

#include "gauges/gauge_selection_panel.h"

namespace qwx {
class ModelGridDragDrop;
class TreeGridAuto;
} // namespace qwx

/// Shows the gauges of a page as a tree, in which the user selects them and drags them to other places. What
/// is selected here is selected on the page, and the other way round.
class GaugeTreePanel : public GaugeSelectionPanel {
  public:
    explicit GaugeTreePanel(wxWindow* parent);
    ~GaugeTreePanel() override;

    /// That of the page; null shows nothing. It may go before the panel.
    void setModel(GaugeModel* newModel);
    /// Lets go of a model of another setup.
    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    GaugeSelection& selection() override;
    qwx::TreeGridAuto& grid() const { return *tree; }

    void selectNone() override;
    void cut() override { runFrozen(&GaugeSelection::cutSelected); }
    void paste() override { runFrozen(&GaugeSelection::paste); }
    bool deleteSelection() override { return runFrozen(&GaugeSelection::deleteSelected); }
    void group() override { runFrozen(&GaugeSelection::groupSelected); }
    void ungroup() override { runFrozen(&GaugeSelection::ungroupSelected); }
    void screenClear() override;

    bool canScreenClear() override;

  protected:
    void addContextMenuItems(qwx::MenuPopup& menu) override;

  private:
    bool runFrozen(bool (GaugeSelection::*command)());
    void takeGridSelection();
    void showSelection();
    void onModelChanged();

    qwx::TreeGridAuto* const tree;
    const std::unique_ptr<qwx::ModelGridDragDrop> dragDrop;
    quor::GuardedPtr<GaugeModel> model;
    GaugeSelection noSelection;
    // At these times the grid's selection changes without the user.
    bool isShowing = false;
    bool isRebuilding = false;
};
