#pragma once

#include <functional>

#include "widgets/graphics/smart_colour.h"

namespace qwx {

/// A colour of a window that follows another colour, such as one of the theme. Each new value is passed to
/// `Apply`.
class ThemedColour final : private IColourObserver {
  public:
    using Apply = std::function<void(const wxColour& colour)>;

    /// Applies the present colour at once.
    ThemedColour(const SmartColour& colour, Apply apply);
    ~ThemedColour();
    ThemedColour(const ThemedColour&) = delete;
    /// Follows another colour from now on.
    ThemedColour& operator=(const SmartColour& other);

  private:
    void colourChanged(IColourSource*) override { apply(followed.toWx()); }
    void sourceReplaced(IColourSource*, IColourSource*) override {}

    SmartColour followed;
    const Apply apply;
};

} // namespace qwx
