#pragma once

#include <optional>

#include "framework/base/string.h"
#include "widgets/graphics/gradient.h"

namespace qwx {

/// Gradients that settings and windows know by name. Their colours follow the theme by themselves.
class GradientGroup {
  public:
    explicit GradientGroup(quor::String name) : text(std::move(name)) {}

    const quor::String& name() const { return text; }
    /// It takes the place of one of the same name.
    void add(quor::String name, Gradient gradient);

    int count() const { return int(gradients.size()); }
    const quor::String& nameAt(int index) const { return gradients[index].first; }
    const Gradient& at(int index) const { return gradients[index].second; }
    /// Names match in any case.
    const Gradient* find(const quor::String& name) const;
    std::optional<int> indexOf(const Gradient& gradient) const;

  private:
    const quor::String text;
    std::vector<std::pair<quor::String, Gradient>> gradients;
};

/// Made when it is missing.
GradientGroup& gradientGroup(const quor::String& name);
/// The gradient of a reference such as "Preferences/FrameCaption"; a black one when there is none.
const Gradient& findGradient(const quor::String& reference);

} // namespace qwx
