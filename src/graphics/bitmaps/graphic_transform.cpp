#include "graphics/bitmaps/graphic_transform.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include <agg_image_accessors.h>
#include <agg_pixfmt_rgba.h>
#include <agg_rendering_buffer.h>
#include <agg_span_image_filter_rgba.h>
#include <agg_span_interpolator_linear.h>

#include "setup/store/ids.h"
#include "setup/store/value_interface.h"
#include "widgets/graphics/image_spans.h"
#include "widgets/graphics/resize_image.h"

using quor::ColourRgba;

namespace {

/// Gives the sampler the pixels of a picture. Pixels outside the picture are transparent.
class ClippedPixels : public agg::image_accessor_clip<agg::pixfmt_rgba32_pre> {
  public:
    explicit ClippedPixels(pixfmt_type& pixels) : image_accessor_clip(pixels, {0, 0, 0, 0}) {}

    /// Provides twice the length, as the sampler may read more pixels than it asks for.
    const agg::int8u* span(int x, int y, unsigned length) {
        return image_accessor_clip::span(x, y, 2 * length);
    }
};

/// The pixels of the result, along one axis, that the picture influences.
struct CoveredStretch {
    int begin = 0;
    int end = 0;

    CoveredStretch(int sourceLength, double scale, double offset, int targetLength) {
        // With smaller scales, the sampler's coordinates would overflow.
        constexpr double smallestScale = 1e-5;
        if (!(scale >= smallestScale) || !std::isfinite(scale * sourceLength + offset)) return;
        const double reach = 2 * std::max(scale, 1.0) + 1; // how far the filter reaches
        begin = static_cast<int>(std::clamp<double>(offset - reach, 0, targetLength));
        end = static_cast<int>(std::clamp<double>(offset + scale * sourceLength + reach, 0, targetLength));
    }
    bool isEmpty() const { return end <= begin; }
};

/// Returns the pixels with colours multiplied by their opacity, so that transparent pixels don't tint their
/// neighbours.
std::vector<agg::int8u> premultipliedPixels(const wxImage& image) {
    const size_t count = size_t(image.GetWidth()) * image.GetHeight();
    const unsigned char *const colours = image.GetData(), *const alphas = image.GetAlpha();
    std::vector<agg::int8u> pixels(4 * count);
    for (size_t index = 0; index < count; ++index) {
        const agg::int8u alpha = alphas ? alphas[index] : 255;
        for (size_t channel = 0; channel < 3; ++channel)
            pixels[4 * index + channel] = agg::rgba8::multiply(colours[3 * index + channel], alpha);
        pixels[4 * index + 3] = alpha;
    }
    return pixels;
}

/// Returns how many pixels along an axis are averaged into one before the actual scaling. For a photo, this
/// is many times faster and looks the same.
int firstStepFor(double scale) {
    constexpr double largest = 256;
    return static_cast<int>(std::clamp(0.5 / scale, 1.0, largest));
}

/// Returns one pixel for each block of the image: the average of its premultiplied colours.
std::vector<agg::int8u> premultipliedPixels(const wxImage& image, wxSize block) {
    if (block == wxSize(1, 1)) return premultipliedPixels(image);
    const wxSize size = image.GetSize();
    const int columns = (size.x + block.x - 1) / block.x;
    const unsigned char *colours = image.GetData(), *alphas = image.GetAlpha();
    std::vector<agg::int8u> pixels;
    std::vector<std::array<uint32_t, 4>> sums(columns);
    for (int top = 0; top < size.y; top += block.y) {
        std::ranges::fill(sums, std::array<uint32_t, 4>());
        const int height = std::min(block.y, size.y - top);
        for (int y = 0; y < height; ++y) {
            for (int left = 0; left < size.x; left += block.x) {
                std::array<uint32_t, 4> sum = sums[left / block.x];
                for (int x = std::min(block.x, size.x - left); x > 0; --x, colours += 3) {
                    const agg::int8u alpha = alphas ? *alphas++ : 255;
                    for (size_t channel = 0; channel < 3; ++channel)
                        sum[channel] +=
                            alphas ? agg::rgba8::multiply(colours[channel], alpha) : colours[channel];
                    sum[3] += alpha;
                }
                sums[left / block.x] = sum;
            }
        }
        for (int column = 0; column < columns; ++column) {
            const auto count = uint32_t(height * std::min(block.x, size.x - column * block.x));
            for (const uint32_t sum : sums[column]) pixels.push_back(agg::int8u((sum + count / 2) / count));
        }
    }
    return pixels;
}

/// Blends a premultiplied colour over a plain one. The result is a plain colour.
agg::rgba8 inFrontOf(agg::rgba8 front, ColourRgba back) {
    const int backShare = back.alpha * (255 - front.a), total = front.a * 255 + backShare;
    if (total == 0) return {back.red, back.green, back.blue, 0};
    const auto mixed = [&](int own, int behind) {
        return unsigned((own * 255 * 255 + behind * backShare + total / 2) / total);
    };
    return {mixed(front.r, back.red), mixed(front.g, back.green), mixed(front.b, back.blue),
            unsigned((total + 127) / 255)};
}

wxImage filledImage(wxSize size, ColourRgba colour) {
    if (size.x <= 0 || size.y <= 0) return {};
    wxImage image(size, false);
    if (!image.IsOk()) return {};
    image.SetRGB(wxRect(size), colour.red, colour.green, colour.blue);
    image.SetAlpha();
    std::fill_n(image.GetAlpha(), size_t(size.x) * size.y, colour.alpha);
    return image;
}

void putRow(wxImage& image, int x, int y, const std::vector<agg::rgba8>& row) {
    const size_t first = size_t(y) * image.GetWidth() + x;
    unsigned char *colours = image.GetData() + 3 * first, *alphas = image.GetAlpha() + first;
    for (const agg::rgba8 pixel : row) {
        *colours++ = pixel.r;
        *colours++ = pixel.g;
        *colours++ = pixel.b;
        *alphas++ = pixel.a;
    }
}

wxRealPoint scalesFor(const GraphicResizeParams& params, wxSize source) {
    if (!params.autoFit) return {params.scaleX, params.keepAspect ? params.scaleX : params.scaleY};
    const double x = double(params.targetWidth) / source.x, y = double(params.targetHeight) / source.y;
    return params.keepAspect ? wxRealPoint(std::min(x, y), std::min(x, y)) : wxRealPoint(x, y);
}

agg::trans_affine turnBack(double degrees, double centreX, double centreY) {
    return agg::trans_affine_translation(-centreX, -centreY) *
           agg::trans_affine_rotation(agg::deg2rad(-degrees)) *
           agg::trans_affine_translation(centreX, centreY);
}

} // namespace

wxImage GraphicResizeParams::apply(const wxImage& source) const {
    ColourRgba background = colour;
    if (transparent) background.alpha = 0;
    wxImage result = filledImage({targetWidth, targetHeight}, background);
    if (!result.IsOk() || !source.IsOk()) return result;

    const wxSize size = source.GetSize();
    const wxRealPoint scale = scalesFor(*this, size);
    const CoveredStretch columns(size.x, scale.x, offsetX, targetWidth);
    const CoveredStretch rows(size.y, scale.y, offsetY, targetHeight);
    if (columns.isEmpty() || rows.isEmpty()) return result;

    const wxSize block(firstStepFor(scale.x), firstStepFor(scale.y));
    std::vector<agg::int8u> bytes = premultipliedPixels(source, block);
    const int width = (size.x + block.x - 1) / block.x;
    agg::rendering_buffer buffer(bytes.data(), width, (size.y + block.y - 1) / block.y, 4 * width);
    agg::pixfmt_rgba32_pre pixels(buffer);
    ClippedPixels clipped(pixels);
    const double scaleX = scale.x * block.x, scaleY = scale.y * block.y;
    agg::trans_affine toSource(1 / scaleX, 0, 0, 1 / scaleY, -offsetX / scaleX, -offsetY / scaleY);
    agg::span_interpolator_linear<> interpolator(toSource);
    agg::image_filter_lut filter(agg::image_filter_mitchell(1.0 / 3, 1.0 / 3), true);
    agg::span_image_resample_rgba_affine<ClippedPixels> sampler(clipped, interpolator, filter);
    sampler.prepare();

    std::vector<agg::rgba8> row(columns.end - columns.begin);
    for (int y = rows.begin; y < rows.end; ++y) {
        sampler.generate(row.data(), columns.begin, y, static_cast<unsigned>(row.size()));
        for (agg::rgba8& pixel : row) pixel = inFrontOf(pixel, background);
        putRow(result, columns.begin, y, row);
    }
    return result;
}

void GraphicResizeParams::saveTo(ValueInterface& item) const {
    item.insertValueT<bool>(VID_AUTO, autoFit);
    item.insertValueT<bool>(VID_SHAPE, keepAspect);
    item.insertValueT<double>(VID_SIZEXPCNT, scaleX);
    item.insertValueT<double>(VID_SIZEYPCNT, scaleY);
    item.insertValueT<double>(VID_POSXPCNT, offsetX);
    item.insertValueT<double>(VID_POSYPCNT, offsetY);
    item.insertValueT<uint16_t>(VID_SIZEX, static_cast<uint16_t>(targetWidth));
    item.insertValueT<uint16_t>(VID_SIZEY, static_cast<uint16_t>(targetHeight));
    item.insertValueT<uint32_t>(VID_BK_RGB, colour.abgr());
    item.insertValueT<bool>(VID_TRANSPARENT, transparent);
}

GraphicResizeParams GraphicResizeParams::readFrom(const ValueInterface& item) {
    return {.autoFit = item.getBool(VID_AUTO, true),
            .keepAspect = item.getBool(VID_SHAPE, true),
            .scaleX = item.getValueOr<double>(VID_SIZEXPCNT, 1),
            .scaleY = item.getValueOr<double>(VID_SIZEYPCNT, 1),
            .offsetX = item.getValueOr<double>(VID_POSXPCNT, 0),
            .offsetY = item.getValueOr<double>(VID_POSYPCNT, 0),
            .colour = ColourRgba::fromAbgr(item.getValueOr<uint32_t>(VID_BK_RGB, ColourRgba().abgr())),
            .transparent = item.getBool(VID_TRANSPARENT, true),
            .targetWidth = item.getValueOr<uint16_t>(VID_SIZEX, 0),
            .targetHeight = item.getValueOr<uint16_t>(VID_SIZEY, 0)};
}

int scaleLength(int length, double factor) {
    const int scaled = int(std::lround(length * factor));
    return length > 0 ? std::max(scaled, 1) : scaled;
}

wxImage scalePicture(const wxImage& source, double factor) {
    if (!source.IsOk()) return {};
    return qwx::resizeImage(
        source, {scaleLength(source.GetWidth(), factor), scaleLength(source.GetHeight(), factor)});
}

wxImage rotateBitmap(const wxImage& source, double degrees, double centreX, double centreY) {
    if (!source.IsOk()) return {};
    wxImage result = filledImage(source.GetSize(), {0, 0, 0, 0});
    if (!result.IsOk()) return {};
    const qwx::ImageSpans spans(source, turnBack(degrees, centreX, centreY), 1);
    std::vector<agg::rgba8> row(source.GetWidth());
    for (int y = 0; y < source.GetHeight(); ++y) {
        spans.generate(row.data(), 0, y, static_cast<unsigned>(row.size()));
        putRow(result, 0, y, row);
    }
    return result;
}

wxImage rotateBitmapSmoothly(const wxImage& source, double degrees) {
    if (!source.IsOk()) return {};
    constexpr ColourRgba nothing{0, 0, 0, 0};
    const wxSize size = source.GetSize();
    wxImage result = filledImage(size, nothing);
    if (!result.IsOk() || !std::isfinite(degrees)) return result;

    std::vector<agg::int8u> bytes = premultipliedPixels(source);
    agg::rendering_buffer buffer(bytes.data(), size.x, size.y, 4 * size.x);
    agg::pixfmt_rgba32_pre pixels(buffer);
    ClippedPixels clipped(pixels);
    agg::trans_affine toSource = turnBack(std::fmod(degrees, 360), size.x * 0.5, size.y * 0.5);
    agg::span_interpolator_linear<> interpolator(toSource);
    agg::image_filter_lut filter(agg::image_filter_mitchell(1.0 / 3, 1.0 / 3), true);
    agg::span_image_resample_rgba_affine<ClippedPixels> sampler(clipped, interpolator, filter);
    sampler.prepare();

    std::vector<agg::rgba8> row(size.x);
    for (int y = 0; y < size.y; ++y) {
        sampler.generate(row.data(), 0, y, static_cast<unsigned>(row.size()));
        for (agg::rgba8& pixel : row) pixel = inFrontOf(pixel, nothing);
        putRow(result, 0, y, row);
    }
    return result;
}
