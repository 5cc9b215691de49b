#include "widgets/graphics/text_scale.h"

#include <algorithm>

namespace qwx {

namespace {

int growth = 100; // percent

}

void setTextScale(int percent) {
    constexpr int step = 25; // four pixels of a small icon
    growth = std::max(100, (percent + step / 2) / step * step);
}

int lengthForTexts(int usual) {
    return usual * growth / 100;
}

} // namespace qwx
