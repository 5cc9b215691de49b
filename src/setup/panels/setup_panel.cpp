#include "setup/panels/setup_panel.h"

#include <utility>

#include <wx/wupdlock.h>

#include "setup/model/setup.h"
#include "widgets/core/app.h"

SetupPanel::SetupPanel(wxWindow* parent) : Panel(parent) {}

SetupPanel::~SetupPanel() {
    if (node) node->removeListener(this);
}

void SetupPanel::setSetup(const std::shared_ptr<Setup>& newSetup) {
    if (node) node->removeListener(this);
    setup = newSetup;
    node = setup ? findNode(*setup) : nullptr;
    if (node) node->addListener(this);
    updateNow();
}

void SetupPanel::onNodeEvent(const SetupNodeEvent&) {
    if (std::exchange(isPending, true)) return;
    qwx::App::postToMainThread(this, [this] { refreshIfPending(); });
}

void SetupPanel::refreshIfPending() {
    if (isPending) updateNow();
}

void SetupPanel::updateNow() {
    isPending = false;
    const wxRecursionGuard guard(updating);
    const wxWindowUpdateLocker locker(this);
    update();
}
