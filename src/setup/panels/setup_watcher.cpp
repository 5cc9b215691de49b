/*
 * Turns bursts of node events below a setup's root into single, delayed signals.
 */
#include "setup/panels/setup_watcher.h"

#include <utility>

#include "setup/model/setup.h"
#include "widgets/windows/app.h"

void SetupWatcher::watch(const Setup* setup) {
    const quor::RCPtr<SetupNode> newRoot = setup ? setup->getRoot() : nullptr;
    if (newRoot == root) return;
    if (root) root->removeListener(this);
    root = newRoot;
    if (root) root->addListener(this);
}

void SetupWatcher::onNodeEvent(const SetupNodeEvent&) {
    // Ten events before the main loop runs post one call.
    if (std::exchange(isPosted, true)) return;
    qwx::App::postToMainThread(this, [this] {
        // Reset before emitting, so that changes made by receivers are posted again.
        isPosted = false;
        changed.emit();
    });
}
