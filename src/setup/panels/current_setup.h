#pragma once

#include <memory>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/models/command_history.h"

class Setup;

/// The setup that is open in the main window, and the steps in which it was edited: one for everything that
/// happens while the user drags a value. Panels follow it by its signals.
class CurrentSetup final : public quor::GuardedObject {
  public:
    static CurrentSetup& instance();

    /// Null while none is open.
    const std::shared_ptr<Setup>& get() const { return setup; }
    /// Whether one is open, and isn't locked.
    bool isEditable() const;
    /// Replaces the open setup, which lives until everybody has the new one. Null closes it.
    void set(const std::shared_ptr<Setup>& newSetup);

    /// Belongs to the open setup alone: it is emptied before another one takes its place.
    quor::CommandHistory& history() { return steps; }

    /// The open setup goes after this: whoever works on it, such as a simulation, stops.
    const quor::Signal<> aboutToChange;
    const quor::Signal<const std::shared_ptr<Setup>&> changed;

  private:
    CurrentSetup();

    std::shared_ptr<Setup> setup;
    quor::CommandHistory steps;
};
