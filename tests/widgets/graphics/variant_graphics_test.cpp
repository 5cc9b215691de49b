/*
 * Stores fonts and bitmaps in variants and reads them back, also as the wrong type, which must
 * give an empty object and not an error.
 */
#include "widgets/graphics/variant_graphics.h"

#include "support/window_test.h"

using quor::Variant;

class VariantGraphics : public WindowTest {};

TEST_F(VariantGraphics, KeepFontsAndPicturesApart) {
    const wxFont plain(wxFontInfo(10).Family(wxFONTFAMILY_SWISS));
    const Variant font = qwx::toVariant(plain), picture = qwx::toVariant(wxBitmap(4, 3));
    EXPECT_TRUE(font == qwx::toVariant(plain));
    EXPECT_FALSE(font == qwx::toVariant(plain.Bold()));
    // Pictures don't count as equal, not even to themselves, whereas fonts are compared by value.
    EXPECT_FALSE(picture == picture);
    EXPECT_FALSE(font == picture);

    EXPECT_EQ(qwx::toFont(font), plain);
    EXPECT_FALSE(qwx::toFont(picture).IsOk());
    EXPECT_EQ(qwx::toBitmap(picture).GetSize(), wxSize(4, 3));
    EXPECT_FALSE(qwx::toBitmap(font).IsOk());
    EXPECT_FALSE(qwx::toIcon(picture).isEmpty());
    EXPECT_TRUE(qwx::toIcon(font).isEmpty());
}
