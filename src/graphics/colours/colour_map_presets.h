#pragma once

#include <vector>

#include "setup/model/setup_item.h"
#include "setup/sensors/colour_gradient.h"

class Setup;

/// The gradients that a setup's gauges share by name. Each change is one undo step. Letter case tells names
/// apart.
class ColourMapPresets {
  public:
    using Item = quor::RCPtr<SetupItem>;

    explicit ColourMapPresets(Setup& setup) : setup(setup) {}

    /// Without the setup's first gradient, which is the sensor of all colour maps that share none.
    std::vector<Item> list() const;
    /// Null when the name is free.
    Item find(const quor::String& name) const;
    /// A name for each reference to the preset.
    static std::vector<quor::String> userNames(const SetupItem& preset);

    /// The name must be free, here and in `rename`.
    Item create(const quor::String& name, const ColourGradient& gradient) const;
    void modify(SetupItem& preset, const ColourGradient& gradient) const;
    /// Its users follow.
    void rename(SetupItem& preset, const quor::String& name) const;
    /// Its users look as before, with a custom gradient.
    void remove(SetupItem& preset) const;

  private:
    Setup& setup;
};

/// A gradient that shares a preset as a custom one that looks the same.
ColourGradient withoutPreset(ColourGradient gradient, SetupItem& preset);
