#include "widgets/graphics/icon_scale.h"

#include <algorithm>

namespace qwx {

namespace {

int percentOfUsual = 100;

}

void fitIconsToTexts(int textPercent) {
    constexpr int step = 25; // four pixels of a small icon
    percentOfUsual = std::max(100, (textPercent + step / 2) / step * step);
}

int iconLength(int usual) {
    return usual * percentOfUsual / 100;
}

} // namespace qwx
