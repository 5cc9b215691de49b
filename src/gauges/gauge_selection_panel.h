/*
 * Turns the menus' commands, and the queries whether they are possible, into calls of the
 * selection that `selection()` returns at that moment. A derived class has to supply that
 * selection, and can override single commands to wrap them. As nothing is cached here, a change of
 * page needs no update of this class.
 */
#pragma once

#include "gauges/gauge_selection.h"
#include "setup/panels/app_panel.h"

/// The base of panels in which the menus' commands act on the selected gauges of a page.
class GaugeSelectionPanel : public AppPanel {
  public:
    /// Returns an empty selection while no page is shown.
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
    // Cutting needs what deleting needs. The call is virtual, so an override of `canDelete`
    // decides about both.
    bool canCut() override { return canDelete(); }
    bool canCopy() override { return !selection().isEmpty(); }
    bool canPaste() override { return GaugeSelection::canPaste(); }
    bool canDelete() override { return !selection().isEmpty(); }
    bool canGroup() override { return selection().isMultiple(); }
    bool canUngroup() override { return selection().hasGroup(); }
    bool canRaise() override { return selection().canRaise(); }
    bool canLower() override { return selection().canLower(); }
    // A gauge can go to the top exactly when a sibling is in front of it, which is also the
    // condition for a single step.
    bool canRaiseToTop() override { return canRaise(); }
    bool canLowerToBottom() override { return canLower(); }

  protected:
    using AppPanel::AppPanel;
};
