#pragma once

#include <span>

#include "widgets/properties/properties.h"

/// The set that a window shows for whatever is selected in it. Properties of other sets stand in it for as
/// long as those sets have them; what is edited here is edited there.
class MultiProperties : public Properties {
  public:
    using Properties::Properties;

    /// A set that was included has other values or properties now. Whoever filled this one does so again.
    const quor::Signal<> changed;

    void clear() override;
    /// Adds the properties of another set, but for those that this one has under the same heading and name.
    void include(Properties& set);

    /// Shows the properties of a group, then those of its members, merged: all but their names, and where and
    /// how large they are.
    void showGroup(Properties& group, std::span<Properties* const> members);
    /// Shows what the selected objects have in common, or all of a single one. Without any, it shows what
    /// they stand on.
    void showSelection(Properties& background, std::span<Properties* const> objects);

  private:
    void announceRebuilt();
    void onSourceChanged();

    std::vector<quor::SignalConnection> connections;
};
