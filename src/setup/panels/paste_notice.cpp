/*
 * Puts up one warning that lists what pasted items lose, and takes it down when it no longer
 * applies. A single object holds the notification, the items and a watcher of their setup. `show`
 * replaces all three, and `close` clears them, whether the current setup changes or the last
 * pasted item becomes invalid.
 */
#include "setup/panels/paste_notice.h"

#include <algorithm>
#include <utility>

#include "framework/serial/xml/xml_codec.h"
#include "setup/model/setup.h"
#include "setup/panels/current_setup.h"
#include "setup/panels/setup_watcher.h"
#include "widgets/dialogs/notification.h"

namespace {

class PasteNotice final : public quor::GuardedObject {
  public:
    static PasteNotice& instance() {
        static auto& notice = *new PasteNotice; // what it is about must not outlive the toolkit
        return notice;
    }

    void show(std::vector<quor::RCPtr<SetupItem>> pasted, quor::StringList losses) {
        constexpr int shownTime = 30'000; // milliseconds
        // Comes before the check, so that a paste without losses also removes the previous notice.
        close();
        if (pasted.empty() || losses.empty()) return;
        // Must happen before joining, as the separators are markup and have to stay unescaped.
        for (quor::String& text : losses) text = quor::XmlCodec::escaped(text);
        const auto posted = qwx::NotificationController::showWarning(quor::join(losses, "<br/>"));
        posted->key = "PasteLosses";
        posted->setAutoHide(shownTime);
        notice = posted;
        items = std::move(pasted);
        watcher.watch(&items.front()->getSetup());
    }

  private:
    PasteNotice() {
        CurrentSetup::instance().changed.connect(this, [this] { close(); });
        watcher.changed.connect(this, [this] {
            // One valid item out of three is enough to keep the notice.
            if (std::ranges::none_of(items, [](const auto& item) { return item->isValid(); })) close();
        });
    }

    void close() {
        watcher.watch(nullptr);
        items.clear();
        qwx::closeNotification(std::exchange(notice, {}));
    }

    std::weak_ptr<qwx::Notification> notice;
    std::vector<quor::RCPtr<SetupItem>> items;
    SetupWatcher watcher;
};

} // namespace

void showPasteLosses(std::vector<quor::RCPtr<SetupItem>> pasted, const quor::StringList& losses) {
    PasteNotice::instance().show(std::move(pasted), losses);
}
