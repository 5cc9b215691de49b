/*
 * Keeps a panel's controls in step with one node of the setup. Events of the node merely set
 * `isPending`. The watcher's later signal then calls `refreshIfPending`, which looks the node up
 * again and calls `update` once for all the changes.
 */
#include "setup/panels/setup_panel.h"

#include <utility>

#include <wx/wupdlock.h>

#include "framework/base/value_scope.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "widgets/inputs/refreshing_forms.h"

SetupPanel::SetupPanel(wxWindow* parent) : Panel(parent) {
    watcher.changed.connect(this, &SetupPanel::refreshIfPending);
}

SetupPanel::~SetupPanel() {
    if (node) node->removeListener(this);
}

void SetupPanel::setSetup(const std::shared_ptr<Setup>& newSetup) {
    const std::shared_ptr<Setup> old = std::exchange(setup, newSetup); // the controls still use it
    watcher.watch(setup.get());
    followNode();
    updateNow();
}

quor::RCPtr<SetupItem> SetupPanel::followedItem() const {
    return dynamic_cast<SetupItem*>(node.get());
}

quor::RCPtr<SetupGroup> SetupPanel::followedGroup() const {
    return dynamic_cast<SetupGroup*>(node.get());
}

bool SetupPanel::mayWrite() const {
    // `updating` is nonzero while `updateNow` runs, so control events caused by filling the
    // controls write nothing back.
    return setup && !updating && setup->getSetupKind() != Setup::Kind::Locked;
}

void SetupPanel::followNode() {
    const quor::RCPtr<SetupNode> found = setup ? findNode(*setup) : nullptr;
    if (found == node) return;
    if (node) node->removeListener(this);
    node = found;
    if (node) node->addListener(this);
    // A replaced node sends no event through the new listener, so the update is requested here.
    isPending = true;
}

void SetupPanel::refreshIfPending() {
    followNode();
    if (isPending) updateNow();
}

void SetupPanel::updateNow() {
    // Cleared first, so that a change during `update` stays pending.
    isPending = false;
    const wxRecursionGuard guard(updating);
    const wxWindowUpdateLocker locker(this);
    const quor::ValueScope refreshing(qwx::isRefreshingForm, true);
    update();
}
