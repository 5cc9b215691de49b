#pragma once

#include <memory>

#include <wx/recguard.h>

#include "framework/base/rc_object.h"
#include "setup/model/setup_node_event.h"
#include "setup/panels/setup_watcher.h"
#include "widgets/windows/panel.h"

class Setup;

/// The base of panels that edit one feature of the open setup, in pages that other panels hold. It reads the
/// feature's item again once after all changes that come together.
///
/// What a panel doesn't override does nothing, and counts as impossible.
class SetupPanel : public qwx::Panel, protected SetupNodeListener {
  public:
    explicit SetupPanel(wxWindow* parent);
    ~SetupPanel() override;

    /// Whoever holds the panel calls it when another setup is open. Null when there is none.
    virtual void setSetup(const std::shared_ptr<Setup>& newSetup);
    /// Reads the item now, if it has changed.
    void refreshIfPending();
    /// Whether it is the item that the panel edits.
    virtual bool showsNode(const quor::RCPtr<SetupNode>&) { return false; }

    virtual void selectAll() {}
    virtual void selectNone() {}
    virtual void cut() {}
    virtual void copy() {}
    virtual void paste() {}
    /// False when there was nothing to delete.
    virtual bool deleteSelection() { return false; }
    virtual bool canSelectAll() { return false; }
    virtual bool canSelectNone() { return false; }
    virtual bool canCut() { return false; }
    virtual bool canCopy() { return false; }
    virtual bool canPaste() { return false; }
    virtual bool canDelete() { return false; }

  protected:
    const std::shared_ptr<Setup>& getSetup() const { return setup; }
    /// The item or group at and below which changes matter to the panel; null while the setup has none. It is
    /// asked again after every change of the setup, so it is quick and writes nothing.
    virtual quor::RCPtr<SetupNode> findNode(Setup&) { return nullptr; }
    /// What `findNode` has answered last; null for a node of the other kind.
    quor::RCPtr<SetupItem> followedItem() const;
    quor::RCPtr<SetupGroup> followedGroup() const;
    /// Shows the item's values in the controls. Also called when there is no setup or no item any more.
    virtual void update() {}
    /// Calls `update` as a change would, for controls that may hold what the setup hasn't taken.
    void updateNow();
    /// Whether a control may write what it holds: not while it is being filled, nor without a setup or in a
    /// locked one.
    bool mayWrite() const;

  private:
    void onNodeEvent(const SetupNodeEvent&) override { isPending = true; }
    void followNode();

    std::shared_ptr<Setup> setup;
    quor::RCPtr<SetupNode> node;
    SetupWatcher watcher;
    bool isPending = false;
    wxRecursionGuardFlag updating = 0;
};
