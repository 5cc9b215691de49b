#include "widgets/graphics/text_metrics.h"

#include <algorithm>

namespace qwx {

int textLineHeight(const wxDC& dc) {
    return dc.GetTextExtent(L"Tp").y;
}

namespace {

int guiLineHeight = 0;

}

int guiFontLineHeight() {
    if (guiLineHeight == 0) guiLineHeight = textLineHeight(MeasureDc());
    return guiLineHeight;
}

void forgetGuiFont() {
    guiLineHeight = 0;
}

int fieldHeight() {
    constexpr int besideLine = 10;
    return guiFontLineHeight() + besideLine;
}

int barHeight() {
    return std::max(20, 2 * smallGap() + guiFontLineHeight());
}

} // namespace qwx
