#include "can/ports/clear_capture_setting.h"

#include "widgets/windows/settings_changed_event.h"

namespace {

constexpr const char* key = "ConfirmClearCanCapture";

} // namespace

bool confirmClearCanCapture(const quor::ISettings& settings) {
    return settings.getValue(key, true).tryBool().value_or(true);
}

void setConfirmClearCanCapture(quor::ISettings& settings, bool confirm) {
    settings.setValue(key, confirm);
    qwx::SettingsChangedEvent::broadcast();
}
