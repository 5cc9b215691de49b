#include "widgets/graphics/text_metrics.h"

#include <algorithm>

namespace qwx {

int textLineHeight(const wxDC& dc) {
    return dc.GetTextExtent(L"Tp").y;
}

int guiFontLineHeight() {
    static const int height = textLineHeight(MeasureDc());
    return height;
}

int fieldHeight() {
    constexpr int besideLine = 10;
    return guiFontLineHeight() + besideLine;
}

int barHeight() {
    return std::max(20, 2 * smallGap() + guiFontLineHeight());
}

} // namespace qwx
