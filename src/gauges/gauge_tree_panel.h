#pragma once

#include "gauges/gauge_selection.h"
#include "setup/panels/app_panel.h"

namespace qwx {
class ModelGridDragDrop;
class TreeGridAuto;
} // namespace qwx

/// Shows the gauges of a page as a tree, in which the user selects them and drags them to other places. What
/// is selected here is selected on the page, and the other way round.
class GaugeTreePanel : public AppPanel {
  public:
    explicit GaugeTreePanel(wxWindow* parent);
    ~GaugeTreePanel() override;

    /// That of the page; null shows nothing. It may go before the panel.
    void setModel(GaugeModel* newModel);
    /// Lets go of a model of another setup.
    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    /// An empty one without a model.
    GaugeSelection& selection();
    qwx::TreeGridAuto& grid() const { return *tree; }

    void selectAll() override { selection().selectAll(); }
    void selectNone() override;
    void cut() override { runFrozen(&GaugeSelection::cutSelected); }
    void copy() override { selection().copySelected(); }
    void paste() override { runFrozen(&GaugeSelection::paste); }
    bool deleteSelection() override { return runFrozen(&GaugeSelection::deleteSelected); }
    void group() override { runFrozen(&GaugeSelection::groupSelected); }
    void ungroup() override { runFrozen(&GaugeSelection::ungroupSelected); }
    void raise() override { selection().raiseSelection(); }
    void lower() override { selection().lowerSelection(); }
    void raiseToTop() override { selection().raiseSelectionToTop(); }
    void lowerToBottom() override { selection().lowerSelectionToBottom(); }
    void screenClear() override;

    bool canSelectAll() override { return true; }
    bool canSelectNone() override { return true; }
    bool canCut() override { return !selection().isEmpty(); }
    bool canCopy() override { return !selection().isEmpty(); }
    bool canPaste() override { return GaugeSelection::canPaste(); }
    bool canDelete() override { return !selection().isEmpty(); }
    bool canGroup() override { return selection().isMultiple(); }
    bool canUngroup() override { return selection().hasGroup(); }
    bool canRaise() override { return selection().canRaise(); }
    bool canLower() override { return selection().canLower(); }
    bool canRaiseToTop() override { return canRaise(); }
    bool canLowerToBottom() override { return canLower(); }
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
