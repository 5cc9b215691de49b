#pragma once

#include "widgets/windows/panel.h"

namespace qwx {

class AbstractGrid;
class Label;

/// A text over an empty grid, which says why the grid is empty or what to do. It appears and disappears by
/// itself.
class EmptyNotice final : public Panel {
  public:
    EmptyNotice(AbstractGrid& grid, const quor::String& text);

    void setText(const quor::String& text);

  private:
    void OnInternalIdle() override;
    void place();

    AbstractGrid& grid;
    Label* const label;
    quor::String text;
};

} // namespace qwx
