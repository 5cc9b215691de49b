/*
 * Answers AGG's request for a run of target pixels by looking each one up in the source image.
 * Each pixel's centre goes through the matrix to the image; centres that land outside give
 * transparent black, the others a mixture of the four nearest image pixels. The object keeps raw
 * pointers into the image's data, so that data must outlive it.
 */
#include "widgets/graphics/image_spans.h"

#include <algorithm>
#include <cmath>

namespace qwx {

namespace {

agg::int8u toByte(double value) {
    // Rounds to the nearest integer for values from 0 to 255: 127.6 becomes 128.
    return static_cast<agg::int8u>(value + 0.5);
}

} // namespace

ImageSpans::ImageSpans(const wxImage& image, const agg::trans_affine& toImage, double opacity)
    : colours(image.GetData()),
      alphas(image.GetAlpha()),
      width(image.GetWidth()),
      height(image.GetHeight()),
      toImage(toImage),
      opacity(std::clamp(opacity, 0.0, 1.0)) {}

void ImageSpans::generate(agg::rgba8* span, int x, int y, unsigned length) const {
    for (unsigned i = 0; i < length; ++i) {
        // The cast keeps the sum signed; with an unsigned `i`, a negative `x` would wrap to a huge
        // number.
        double u = x + static_cast<int>(i) + 0.5;
        double v = y + 0.5;
        toImage.transform(&u, &v);
        const bool inside = u >= 0 && v >= 0 && u < width && v < height;
        // Subtracting 0.5 puts pixel centres on whole numbers. Without scaling, target pixel 3
        // gives u = 3.5 and samples at 3.0, so image pixel 3 gets the full weight.
        span[i] = inside ? colourAt(u - 0.5, v - 0.5) : agg::rgba8(0, 0, 0, 0);
    }
}

agg::rgba8 ImageSpans::colourAt(double x, double y) const {
    const double left = std::floor(x);
    const double top = std::floor(y);
    double red = 0, green = 0, blue = 0, total = 0;
    for (int row = 0; row < 2; ++row) {
        // Up to half a pixel from the border, a neighbour lies outside the image; clamping repeats
        // the border pixel instead.
        const int sourceY = std::clamp(static_cast<int>(top) + row, 0, height - 1);
        const double rowWeight = row ? y - top : 1 - (y - top);
        for (int column = 0; column < 2; ++column) {
            const int sourceX = std::clamp(static_cast<int>(left) + column, 0, width - 1);
            const size_t index = static_cast<size_t>(sourceY) * width + sourceX;
            const double weight =
                rowWeight * (column ? x - left : 1 - (x - left)) * (alphas ? alphas[index] : 255);
            red += weight * colours[3 * index];
            green += weight * colours[3 * index + 1];
            blue += weight * colours[3 * index + 2];
            total += weight;
        }
    }
    // All four pixels are transparent, so there is no colour to divide by.
    if (total <= 0) return {0, 0, 0, 0};
    // The position weights add up to 1, so `total` is the mixed alpha from 0 to 255. Dividing by
    // it undoes the weighting of the colours.
    return {toByte(red / total), toByte(green / total), toByte(blue / total), toByte(total * opacity)};
}

} // namespace qwx
