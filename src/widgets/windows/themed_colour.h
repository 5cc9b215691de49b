#pragma once

#include <functional>

#include "widgets/graphics/smart_colour.h"

namespace qwx {

/// One colour of a window: follows its source, and tells the window each new value.
class ThemedColour final : private IColourObserver {
  public:
    using Apply = std::function<void(const wxColour& colour)>;

    /// Applies the colour at once.
    ThemedColour(const SmartColour& colour, Apply apply);
    ~ThemedColour();
    ThemedColour(const ThemedColour&) = delete;
    /// Follows what the other colour follows.
    ThemedColour& operator=(const SmartColour& other);

  private:
    void colourChanged(IColourSource*) override { apply(followed.toWx()); }
    void sourceReplaced(IColourSource*, IColourSource*) override {}

    SmartColour followed;
    const Apply apply;
};

} // namespace qwx
