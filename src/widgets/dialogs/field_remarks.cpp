#include "widgets/dialogs/field_remarks.h"

#include "framework/serial/xml/xml_codec.h"
#include "widgets/dialogs/notification.h"
#include "widgets/windows/app.h"
#include "widgets/windows/unread_text.h"

namespace qwx {

namespace {

class FieldRemarks final : public quor::GuardedObject {
  public:
    FieldRemarks() {
        fieldRemarked().connect(this, [this](const quor::String& text) {
            remark = text;
            // Who hears of the text may have more to say. A dialog that takes its fields' values tells it
            // itself.
            if (!std::exchange(isPosted, true)) App::postToMainThread(this, [this] { show(); });
        });
    }

  private:
    void show() {
        isPosted = false;
        closeNotification(std::exchange(notice, {}));
        if (remark.empty()) return;
        constexpr int shownTime = 15'000; // milliseconds
        const auto posted = std::make_shared<Notification>();
        posted->severity = Notification::Warning;
        posted->html = quor::XmlCodec::escaped(std::exchange(remark, {}));
        posted->letsClicksThrough = true; // it may lie over the field
        NotificationController::instance().add(posted);
        posted->setAutoHide(shownTime);
        notice = posted;
    }

    quor::String remark;
    bool isPosted = false;
    std::weak_ptr<Notification> notice;
};

} // namespace

void showFieldRemarks() {
    static auto& remarks = *new FieldRemarks; // its notice must not outlive the toolkit
    static_cast<void>(remarks);
}

} // namespace qwx
