#pragma once

#include <span>

#include "widgets/properties/properties.h"

/// The properties that a window shows for its selection. They edit the properties of other sets, which must
/// exist as long as the window shows them.
class MultiProperties : public Properties {
  public:
    using Properties::Properties;

    /// Emitted when an included set has changed its values or properties. The owner then has to fill this set
    /// again.
    const quor::Signal<> changed;

    void clear() override;
    /// Adds the properties of another set, except those that this set already has.
    void include(Properties& set);

    /// Shows the properties of a group, followed by those of its members.
    void showGroup(Properties& group, std::span<Properties* const> members);
    /// Shows the common properties of several selected objects, or all properties of a single one. Without
    /// objects, shows the background's properties.
    void showSelection(Properties& background, std::span<Properties* const> objects);

  private:
    void announceRebuilt();
    void onSourceChanged();

    std::vector<quor::SignalConnection> connections;
};
