#pragma once

#include <memory>
#include <optional>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "setup/model/setup_undo_scope.h"

namespace quor {
class CommandHistory;
}

/// The setup that is open in the main window. Panels use its signals to follow it.
class CurrentSetup final : public quor::GuardedObject {
  public:
    static CurrentSetup& instance();

    /// Returns null if no setup is open.
    const std::shared_ptr<Setup>& get() const { return setup; }
    /// True if a setup is open and isn't locked.
    bool isEditable() const;
    /// Replaces the open setup. Null closes the setup.
    void set(const std::shared_ptr<Setup>& newSetup);

    /// Returns the undo history of the open setup, or null if none is open.
    quor::CommandHistory* history() const;

    /// Emitted before the open setup is replaced. Everything that uses it, such as a simulation, must stop.
    const quor::Signal<> aboutToChange;
    const quor::Signal<const std::shared_ptr<Setup>&> changed;

  private:
    CurrentSetup();

    std::shared_ptr<Setup> setup;
    std::optional<SetupDragStep> drag;
};
