#pragma once

#include <chrono>

#include "setup/model/setup_check_item.h"
#include "widgets/windows/panel.h"

class SetupCheckModel;

namespace qwx {
class AnimTimer;
}

/// Tells in the status bar how many messages of the worst kind a setup has, and the first of them in its tool
/// tip. It flashes for a second when they change, once for any number of changes that come together.
class SetupCheckStatusPanel final : public qwx::Panel {
  public:
    explicit SetupCheckStatusPanel(wxWindow* parent);
    ~SetupCheckStatusPanel() override;

    /// By a double click.
    const quor::Signal<> listWanted;
    /// It shows the messages as they are now.
    const quor::Signal<> updated;

    /// May be null, and may die first.
    void setModel(SetupCheckModel* newModel);

    SetupCheckSeverity state() const { return severity; }
    const quor::String& text() const { return summary; }
    bool isFlashing() const { return bool(clock); }

  private:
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
