#pragma once

#include "gauges/gauge_selection.h"
#include "gauges/layout_lock.h"
#include "setup/panels/app_panel.h"

/// The base of panels in which the menus' commands act on the selected gauges of a page.
class GaugeSelectionPanel : public AppPanel {
  public:
    /// An empty one while no page is shown.
    virtual GaugeSelection& selection() = 0;

    void selectAll() override { selection().selectAll(); }
    void cut() override { selection().cutSelected(); }
    void copy() override { selection().copySelected(); }
    void paste() override { selection().paste(); }
    bool deleteSelection() override { return selection().deleteSelected(); }
    void group() override { selection().groupSelected(); }
    void ungroup() override { selection().ungroupSelected(); }
    void raise() override { selection().raiseSelection(); }
    void lower() override { selection().lowerSelection(); }
    void raiseToTop() override { selection().raiseSelectionToTop(); }
    void lowerToBottom() override { selection().lowerSelectionToBottom(); }

    bool canSelectAll() override { return true; }
    bool canSelectNone() override { return true; }
    bool canCut() override { return canDelete(); }
    bool canCopy() override { return !selection().isEmpty(); }
    bool canPaste() override { return !isLayoutLocked() && GaugeSelection::canPaste(); }
    bool canDelete() override { return !isLayoutLocked() && !selection().isEmpty(); }
    bool canGroup() override { return !isLayoutLocked() && selection().isMultiple(); }
    bool canUngroup() override { return !isLayoutLocked() && selection().hasGroup(); }
    bool canRaise() override { return !isLayoutLocked() && selection().canRaise(); }
    bool canLower() override { return !isLayoutLocked() && selection().canLower(); }
    bool canRaiseToTop() override { return canRaise(); }
    bool canLowerToBottom() override { return canLower(); }

  protected:
    using AppPanel::AppPanel;
};
