#pragma once

#include <deque>
#include <optional>

#include "framework/base/string.h"
#include "widgets/graphics/smart_gradient.h"

namespace qwx {

/// A group of gradients to which windows refer by name. Their colours follow the theme.
class GradientGroup {
  public:
    explicit GradientGroup(quor::String name) : text(std::move(name)) {}

    const quor::String& name() const { return text; }
    /// Adds a gradient, or returns the gradient that has this name already.
    SmartGradient& add(const quor::String& name);

    int count() const { return int(gradients.size()); }
    const SmartGradient& at(int index) const { return gradients[index]; }
    /// Returns the index of a name. Upper and lower case are the same.
    std::optional<int> indexOfName(const quor::String& name) const;

  private:
    const quor::String text;
    std::deque<SmartGradient> gradients;
};

/// Returns the group with this name, which is created if need be.
GradientGroup& gradientGroup(const quor::String& name);
/// Makes the target follow the gradient of a reference such as "Preferences/FrameCaption". Returns false if
/// there is none; the target is unset then.
bool resolveGradientReference(const quor::String& reference, SmartGradient& target);

} // namespace qwx
