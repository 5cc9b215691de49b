#pragma once

#include "gauges/gauge_selection_panel.h"

namespace qwx {
class ModelGridDragDrop;
class TreeGridAuto;
} // namespace qwx

/// Shows the gauges of a page as a tree, in which the user can select and drag them. The same gauges are
/// selected here and on the page.
class GaugeTreePanel : public GaugeSelectionPanel {
  public:
    explicit GaugeTreePanel(wxWindow* parent);
    ~GaugeTreePanel() override;

    /// Sets the model of the page. With null, the panel shows nothing. The model may be destroyed before the
    /// panel.
    void setModel(GaugeModel* newModel);
    /// Releases the model if it belongs to another setup.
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
    // True while the panel itself changes a selection.
    bool isShowing = false;
    bool isRebuilding = false;
};
