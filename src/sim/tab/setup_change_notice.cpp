#include "sim/tab/setup_change_notice.h"

#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "sim/channels/sim_channel.h"
#include "widgets/dialogs/notification.h"
#include "widgets/windows/app.h"

using quor::translate;

SetupChangeNotice::~SetupChangeNotice() {
    follow(nullptr);
}

void SetupChangeNotice::follow(const std::shared_ptr<Setup>& next) {
    if (next != followed) qwx::closeNotification(notice);
    if (followed) {
        followed->removeUpdateListener(this);
        if (followed->getRoot()) followed->getRoot()->removeListener(this);
    }
    followed = next;
    forget();
    if (!followed) return;
    followed->addUpdateListener(this);
    followed->getRoot()->addListener(this);
}

void SetupChangeNotice::onNodeEvent(const SetupNodeEvent& event) {
    if (!isWaveformEvent(event)) hasSetupChanged = true;
}

void SetupChangeNotice::onEndUpdate(bool) {
    if (hasSetupChanged)
        qwx::App::postToMainThread(this, [this] { tellOfChange(); });
    else
        forget();
}

void SetupChangeNotice::forget() {
    hasSetupChanged = false;
    if (followed) knownState = followed->getChangeCount();
}

void SetupChangeNotice::tellOfChange() {
    if (!hasSetupChanged || !followed) return;
    const uint64_t before = knownState;
    forget();
    // Copying the setup changes it for a moment, which isn't reported.
    if (knownState == before) return;
    if (const auto open = notice.lock(); open && open->isShown() && isSimulating()) return;
    qwx::closeNotification(std::exchange(notice, {}));
    if (!isSimulating()) return;
    const auto tell = [self = quor::GuardedPtr(this)](const quor::Signal<> SetupChangeNotice::* choice) {
        return [self, choice] {
            if (self) ((*self).*choice).emit();
        };
    };
    const auto posted = qwx::NotificationController::showInfo(
        translate("<h4>Setup Changed</h4><p>The simulation may not match the current setup.</p>"),
        {{translate("Restart Simulator"), tell(&SetupChangeNotice::restartChosen)},
         {translate("Stop Simulator"), tell(&SetupChangeNotice::stopChosen)}});
    posted->setAutoHide(0);
    notice = posted;
}
