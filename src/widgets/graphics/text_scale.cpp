#include "widgets/graphics/text_scale.h"

#include <algorithm>
#include <cmath>

namespace qwx {

namespace {

int growth = 100; // percent

}

void setTextScale(int percent) {
    constexpr int step = 25; // four pixels of a small icon
    growth = std::max(100, (percent + step / 2) / step * step);
}

int TextGrowth::width(int before) const {
    return before < lineBefore ? before : int(std::lround(before * factor));
}

int TextGrowth::height(int before) const {
    constexpr double lessThanTwoLines = 2.5; // with their margins
    const bool hasOne = before >= lineBefore && before < lessThanTwoLines * lineBefore;
    return hasOne ? before + line - lineBefore : width(before);
}

const quor::Signal<const TextGrowth&>& textsResized() {
    static const quor::Signal<const TextGrowth&> signal;
    return signal;
}

int lengthForTexts(int usual) {
    return usual * growth / 100;
}

} // namespace qwx
