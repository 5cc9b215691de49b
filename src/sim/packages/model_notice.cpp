/*
 * Shows one notification at a time and ties its button to it. Each `post` and `reset` raises
 * `generation`, and a button acts only if its own number is still the current one and its
 * notification is still shown.
 */
#include "sim/packages/model_notice.h"

#include <utility>

#include "framework/serial/xml/xml_entities.h"
#include "widgets/dialogs/notification.h"

void ModelNotice::post(const quor::String& text, const quor::String& buttonLabel, std::function<void()> act) {
    reset();
    const auto notification = std::make_shared<qwx::Notification>();
    notification->key = key;
    notification->html = quor::escapeEntities(text, L"'");
    const auto actIfNewest = [self = quor::GuardedPtr<ModelNotice>(this), posting = generation,
                              act = std::move(act)] {
        auto& shown = qwx::NotificationController::instance();
        // The test for `expired` matters for the next line: if the lookup gives null, it would
        // equal an expired `posted`.
        if (!self || self->generation != posting || self->posted.expired()) return;
        if (shown.find(self->key) != self->posted.lock()) return;
        // This is a copy, as the call may destroy the notification.
        const std::function<void()> copy = act;
        copy();
    };
    notification->actions.emplace_back(buttonLabel, actIfNewest).dismisses = false;
    qwx::NotificationController::instance().add(notification);
    notification->setAutoHide(0);
    posted = notification;
}

void ModelNotice::reset() {
    ++generation;
    // `posted` is emptied before the notification closes, so code that runs during the closing
    // finds no old one.
    qwx::closeNotification(std::exchange(posted, {}));
}
