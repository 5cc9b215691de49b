#include "widgets/graphics/text_metrics.h"

#include <algorithm>

namespace qwx {

int textLineHeight(const wxDC& dc) {
    return dc.GetTextExtent(L"Tp").y;
}
int textWidthPadded(const wxDC& dc, const quor::String& text) {
    return dc.GetTextExtent(text).x + 8;
}

int guiFontLineHeight() {
    static const int height = textLineHeight(MeasureDc());
    return height;
}
int guiLineHeightPadded() {
    return guiFontLineHeight() + 8;
}
int guiLineHeightPaddedSmall() {
    return guiFontLineHeight() + 6;
}

int barHeight() {
    return std::max(20, 2 * smallGap() + guiFontLineHeight());
}

} // namespace qwx
