#pragma once

#include <vector>

#include "setup/model/setup_item.h"
#include "setup/sensors/colour_gradient.h"

class Setup;

/// The gradients that a setup's gauges share by name. Each change is one undo step.
class ColourMapPresets {
  public:
    using Item = quor::RCPtr<SetupItem>;

    explicit ColourMapPresets(Setup& setup) : setup(setup) {}

    /// Returns the presets. The setup's first gradient isn't a preset: all colour maps without a preset refer
    /// to it.
    std::vector<Item> list() const;
    /// Returns the gradient with this name, or null.
    Item find(const quor::String& name) const;
    /// Returns the names of the items that use a preset.
    static std::vector<quor::String> userNames(const SetupItem& preset);

    /// Adds a preset. The caller has to make sure that the name is free, here and in `rename`.
    Item create(const quor::String& name, const ColourGradient& gradient) const;
    void modify(SetupItem& preset, const ColourGradient& gradient) const;
    /// Renames a preset, also for the gauges that use it.
    void rename(SetupItem& preset, const quor::String& name) const;
    /// Deletes a preset. The gauges that used it get a custom gradient and look the same.
    void remove(SetupItem& preset) const;

  private:
    Setup& setup;
};

/// Converts a gradient that uses a preset to a custom one that looks the same.
ColourGradient withoutPreset(ColourGradient gradient, SetupItem& preset);
