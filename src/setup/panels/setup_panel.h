#pragma once

#include <memory>

#include <wx/recguard.h>

#include "framework/base/rc_object.h"
#include "setup/model/setup_node_event.h"
#include "setup/panels/setup_watcher.h"
#include "widgets/windows/panel.h"

class Setup;

/// The base class of panels that edit one feature of the open setup. Other panels contain them. After a group
/// of changes, the panel reads the feature's item once.
///
/// Commands that a panel doesn't override do nothing, and are disabled.
class SetupPanel : public qwx::Panel, protected SetupNodeListener {
  public:
    explicit SetupPanel(wxWindow* parent);
    ~SetupPanel() override;

    /// Sets the setup, or null if none is open. The panel that contains this one calls it.
    virtual void setSetup(const std::shared_ptr<Setup>& newSetup);
    /// Reads the item at once if it has changed.
    void refreshIfPending();
    /// True if the panel edits this item.
    virtual bool showsNode(const quor::RCPtr<SetupNode>&) { return false; }

    virtual void selectAll() {}
    virtual void selectNone() {}
    virtual void cut() {}
    virtual void copy() {}
    virtual void paste() {}
    /// False if there was nothing to delete.
    virtual bool deleteSelection() { return false; }
    virtual bool canSelectAll() { return false; }
    virtual bool canSelectNone() { return false; }
    virtual bool canCut() { return false; }
    virtual bool canCopy() { return false; }
    virtual bool canPaste() { return false; }
    virtual bool canDelete() { return false; }

  protected:
    const std::shared_ptr<Setup>& getSetup() const { return setup; }
    /// Returns the item or group that the panel shows, or null if the setup has none. The panel is updated
    /// after changes of this node or below it. The function is called after every change of the setup, so it
    /// must be fast and must not write.
    virtual quor::RCPtr<SetupNode> findNode(Setup&) { return nullptr; }
    /// Return the last result of `findNode`, or null if it is of the other kind.
    quor::RCPtr<SetupItem> followedItem() const;
    quor::RCPtr<SetupGroup> followedGroup() const;
    /// Shows the item's values in the controls. Also called when there is no setup or no item.
    virtual void update() {}
    /// Calls `update` at once. Needed if a control may show a value that the setup hasn't accepted.
    void updateNow();
    /// True if controls may write to the setup. False while `update` fills them, without a setup, and in a
    /// locked setup.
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
