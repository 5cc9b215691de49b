#pragma once

#include <span>

#include "widgets/properties/properties.h"

/// The properties that a window shows for its selection. Each one stands for properties of other sets, which
/// are edited through it. The other sets must exist as long as they are shown.
class MultiProperties : public Properties {
  public:
    using Properties::Properties;

    /// Emitted when an included set has changed its values or properties. The owner then has to fill this set
    /// again.
    const quor::Signal<> changed;

    void clear() override;
    /// Adds the properties of another set. Those that this set already has, with the same heading and name,
    /// are left out.
    void include(Properties& set);

    /// Shows the properties of a group, followed by the merged ones of its members. The members' names,
    /// positions and sizes are left out.
    void showGroup(Properties& group, std::span<Properties* const> members);
    /// Shows the common properties of several selected objects, or all properties of a single one. Without
    /// objects, shows those of the background.
    void showSelection(Properties& background, std::span<Properties* const> objects);

  private:
    void announceRebuilt();
    void onSourceChanged();

    std::vector<quor::SignalConnection> connections;
};
