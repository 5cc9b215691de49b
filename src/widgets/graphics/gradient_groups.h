#pragma once

#include <deque>
#include <optional>

#include "framework/base/string.h"
#include "widgets/graphics/smart_gradient.h"

namespace qwx {

/// Gradients that settings and windows know by name. Their colours follow the theme by themselves.
class GradientGroup {
  public:
    explicit GradientGroup(quor::String name) : text(std::move(name)) {}

    const quor::String& name() const { return text; }
    /// One of the same name is answered again, so that those who follow it go on doing so.
    SmartGradient& add(const quor::String& name);

    int count() const { return int(gradients.size()); }
    const SmartGradient& at(int index) const { return gradients[index]; }
    /// Names match in any case.
    std::optional<int> indexOfName(const quor::String& name) const;

  private:
    const quor::String text;
    std::deque<SmartGradient> gradients;
};

/// Made when it is missing.
GradientGroup& gradientGroup(const quor::String& name);
/// Has the target follow the gradient of a reference such as "Preferences/FrameCaption". False leaves it
/// unset.
bool resolveGradientReference(const quor::String& reference, SmartGradient& target);

} // namespace qwx
