#pragma once

#include "widgets/windows/panel.h"

namespace qwx {

class AbstractGrid;
class Label;

/// What a grid says while it has no rows: why, or what to do. It stands over the cells, and comes and goes by
/// itself, unless it has no text.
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
