#pragma once

#include <memory>

#include <wx/recguard.h>

#include "framework/base/rc_object.h"
#include "setup/model/setup_node_event.h"
#include "setup/panels/edit_commands.h"
#include "setup/panels/setup_watcher.h"
#include "widgets/windows/panel.h"

class Setup;

/// The base of panels that edit one feature of the open setup. Other panels show them as pages. After changes
/// that are made together, `update` is called once.
class SetupPanel : public qwx::Panel, public EditCommands, protected SetupNodeListener {
  public:
    explicit SetupPanel(wxWindow* parent);
    ~SetupPanel() override;

    /// Sets the setup, or null if none is open. Called by the panel that contains this one.
    virtual void setSetup(const std::shared_ptr<Setup>& newSetup);
    /// Calls `update` at once if a change isn't shown yet.
    void refreshIfPending();
    /// Selects an item of the setup. False if the panel doesn't edit the item.
    virtual bool showNode(const quor::RCPtr<SetupNode>&) { return false; }

  protected:
    const std::shared_ptr<Setup>& getSetup() const { return setup; }
    /// Returns the item or group that the panel shows, or null if the setup has none. The panel is updated
    /// after changes of this node or below it. Called after every change of the setup, so it must be fast and
    /// must not write.
    virtual quor::RCPtr<SetupNode> findNode(Setup&) { return nullptr; }
    /// Returns the last result of `findNode` if it is an item, or else null.
    quor::RCPtr<SetupItem> followedItem() const;
    /// Returns the last result of `findNode` if it is a group, or else null.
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
