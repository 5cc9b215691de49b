#pragma once

#include "widgets/windows/panel.h"

namespace qwx {

class AbstractGrid;
class Label;

/// A text over a grid without rows, which says why it is empty or what to do. It is shown and hidden
/// automatically. Without a text, it is never shown.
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
