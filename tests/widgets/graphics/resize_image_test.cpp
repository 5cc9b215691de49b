/*
 * Compares resizeImage with the high quality scaling of wxImage, byte by byte, on noisy pictures.
 */
#include "widgets/graphics/resize_image.h"

#include <cstdlib>

#include <gtest/gtest.h>

namespace {

wxImage pattern(wxSize size) {
    wxImage image(size);
    unsigned char* byte = image.GetData();
    unsigned state = 1;
    // The numbers look random but start from the same state, so each run gets the same picture.
    // The unsigned product may wrap, and the assignment keeps the low eight bits.
    for (int count = size.x * size.y * 3; count > 0; --count) *byte++ = (state = state * 75 + 74) >> 4;
    return image;
}

TEST(ResizedImages, LookAsTheToolkitMakesThem) {
    const struct {
        // A strong reduction, a reduction by one pixel, a single remaining pixel and a doubling.
        wxSize from, to;
    } cases[] = {{{800, 480}, {233, 140}}, {{31, 17}, {30, 16}}, {{500, 3}, {1, 1}}, {{7, 5}, {14, 10}}};
    for (const auto& [from, to] : cases) {
        const wxImage image = pattern(from);
        const wxImage made = qwx::resizeImage(image, to),
                      wanted = image.Scale(to.x, to.y, wxIMAGE_QUALITY_HIGH);
        // The loop reads both buffers up to this size, so the test stops here if it is wrong.
        ASSERT_EQ(made.GetSize(), to);
        int difference = 0;
        for (int place = 0; place < to.x * to.y * 3; ++place)
            difference = std::max(difference, std::abs(made.GetData()[place] - wanted.GetData()[place]));
        EXPECT_LE(difference, 1) << from.x;
    }
}

} // namespace
