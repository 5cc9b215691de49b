#pragma once

#include <memory>
#include <optional>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "setup/model/setup_undo_scope.h"

namespace quor {
class CommandHistory;
}

/// The setup that is open in the main window. Panels follow it by its signals.
class CurrentSetup final : public quor::GuardedObject {
  public:
    static CurrentSetup& instance();

    /// Null while none is open.
    const std::shared_ptr<Setup>& get() const { return setup; }
    /// Whether one is open, and isn't locked.
    bool isEditable() const;
    /// Replaces the open setup, which lives until everybody has the new one. Null closes it.
    void set(const std::shared_ptr<Setup>& newSetup);

    /// The steps in which the open setup was edited: one for all that happens while the user drags a value.
    /// Null while none is open.
    quor::CommandHistory* history() const;

    /// The open setup goes after this: whoever works on it, such as a simulation, stops.
    const quor::Signal<> aboutToChange;
    const quor::Signal<const std::shared_ptr<Setup>&> changed;

  private:
    CurrentSetup();

    std::shared_ptr<Setup> setup;
    std::optional<SetupDragStep> drag;
};
