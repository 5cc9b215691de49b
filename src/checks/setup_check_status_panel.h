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

/// Tells how many messages of the worst kind the open setup has, and the first of them in its tool tip. A
/// double click shows them all. It flashes for a second when they change, once for any number of changes that
/// come together.
class SetupCheckStatusPanel final : public qwx::Panel {
  public:
    explicit SetupCheckStatusPanel(wxWindow* parent);
    ~SetupCheckStatusPanel() override;

    /// It shows the messages as they are now.
    const quor::Signal<> updated;

    SetupCheckSeverity state() const { return severity; }
    const quor::String& text() const { return summary; }
    bool isFlashing() const { return bool(clock); }

  private:
    void follow(const std::shared_ptr<Setup>& setup);
    /// Messages name identifiers as the user has them shown.
    void followSettings();
    void updateLater();
    void update();
    quor::String describeMessages() const;
    /// From 0 right after an update to 1.
    double fadedShare() const;
    void onTick();
    void onContextMenu();
    void paint();

    quor::GuardedPtr<SetupCheckModel> model;
    SetupCheckSeverity severity = SetupCheckSeverity::None;
    qwx::Icon icon;
    quor::String summary;
    std::chrono::steady_clock::time_point lastUpdate;
    quor::RefCountedGuardedPtr<qwx::AnimTimer> clock; // during a flash
    bool isUpdatePending = false;
};
