#pragma once

#include <chrono>
#include <memory>

#include "setup/model/setup_check_item.h"
#include "widgets/windows/panel.h"

class Setup;
class SetupCheckModel;

namespace qwx {
class AnimTimer;
}

/// Shows how many messages of the worst severity the open setup has. The tool tip shows the first of them,
/// and a double click opens the list. After changes, the panel flashes for a second.
class SetupCheckStatusPanel final : public qwx::Panel {
  public:
    explicit SetupCheckStatusPanel(wxWindow* parent);
    ~SetupCheckStatusPanel() override;

    /// Emitted after the panel has been updated.
    const quor::Signal<> updated;

    SetupCheckSeverity state() const { return severity; }
    const quor::String& text() const { return summary; }
    bool isFlashing() const { return bool(clock); }

  private:
    void follow(const std::shared_ptr<Setup>& setup);
    /// Updates the messages about CAN, which depend on the settings.
    void followSettings();
    void updateLater();
    void update();
    quor::String describeMessages() const;
    /// Returns how far a flash has faded: 0 just after an update, 1 at the end.
    double fadedShare() const;
    void onTick();
    void onContextMenu();
    void paint();

    quor::GuardedPtr<SetupCheckModel> model;
    SetupCheckSeverity severity = SetupCheckSeverity::None;
    qwx::Icon icon;
    quor::String summary;
    std::chrono::steady_clock::time_point lastUpdate;
    quor::RefCountedGuardedPtr<qwx::AnimTimer> clock; // only set during a flash
    bool isUpdatePending = false;
};
