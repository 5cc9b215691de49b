/*
 * Checks how pictures are decoded, encoded, resized, rotated and reduced to 16-bit colour. The
 * file tests let ImageMagick write a picture, decode it with the program's own code and compare
 * the pixels with what ImageMagick reads from the same file. The other tests use plain generated
 * pictures whose results can be worked out by hand. Unreadable input is reported in two ways: the
 * decoding functions return an image that is not OK, whereas `loadImageFile` and `EncodedPicture`
 * throw.
 */
#include <set>

#include <wx/mstream.h>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "framework/services/work_progress.h"
#include "graphics/bitmaps/graphic_setup.h"
#include "graphics/bitmaps/graphic_transform.h"
#include "graphics/bitmaps/rgb565.h"
#include "graphics/image_magick.h"
#include "support/damaged_input.h"
#include "support/thrown_message.h"

using quor::ColourRgba;

namespace {

// `convert` returns the bytes it wrote and also leaves the file in the test's folder, so a later
// call can name that file as its input.
class ImageFiles : public ImageMagickTest {
  protected:
    /// Returns the greatest difference of a byte. The colours of transparent pixels are ignored.
    static int distance(const wxImage& image, const std::string& rgba, int margin = 0) {
        const int width = image.GetWidth(), height = image.GetHeight();
        // 256 is more than two bytes can differ by, so a picture of the wrong size fails at any
        // tolerance.
        if (rgba.size() != size_t(4 * width * height)) return 256;
        int greatest = 0;
        // The margin is left out on all four sides. One of half the picture or more would compare
        // nothing and return 0.
        for (int y = margin; y < height - margin; ++y) {
            for (int x = margin; x < width - margin; ++x) {
                const ColourRgba own = pixelOf(image, x, y);
                const uint8_t bytes[] = {own.red, own.green, own.blue, own.alpha};
                // A fully transparent pixel starts at index 3 and so compares its alpha only. The
                // cast to uint8_t matters because char may be signed: a byte of 200 would be read
                // as -56 and seem 256 away from an equal one.
                for (int at = own.alpha ? 0 : 3; at < 4; ++at)
                    greatest =
                        std::max(greatest, std::abs(bytes[at] - uint8_t(rgba[4 * (y * width + x) + at])));
            }
        }
        return greatest;
    }
};

// Only JPEG gets a tolerance, as its decoders may round differently. Each picture is also sent
// through `encodePng` and back, which must not add to the difference.
TEST_F(ImageFiles, HaveThePixelsThatImageMagickReads) {
    const struct {
        const char *options, *file;
        int tolerance;
    } cases[] = {{"", "a.png", 0},
                 {"-alpha set -channel A -fx i/w", "alpha.png", 0},
                 {"-colors 16 -interlace PNG", "palette.png", 0},
                 {"-colorspace Gray", "grey.png", 0},
                 {"-type TrueColor", "a.bmp", 0},
                 {"-colors 16 -compress none", "palette.bmp", 0},
                 {"", "a.gif", 0},
                 {"-interlace GIF", "interlaced.gif", 0},
                 {"-fuzz 30% -transparent white", "mask.gif", 0},
                 {"", "a.tif", 0},
                 {"", "a.jpg", 2}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.file);
        const wxImage image =
            decodeImage(convert(std::string("rose: ") + each.options + " -depth 8", each.file));
        ASSERT_TRUE(image.IsOk());
        const std::string expected = convert(std::string(each.file) + " -depth 8", "rgba:pixels");
        EXPECT_LE(distance(image, expected), each.tolerance);
        EXPECT_LE(distance(decodeImage(encodePng(image)), expected), each.tolerance);
    }
}

// Writes each of the eight Exif orientations into the same JPEG file by hand, with even numbers in
// big-endian and odd ones in little-endian order, so both byte orders are covered.
TEST_F(ImageFiles, ShowPhotosUpright) {
    // Without `-strip`, metadata from ImageMagick could stand beside the tag inserted below.
    const std::string plain = convert("rose: -strip -quality 95", "plain.jpg");
    const quor::String path = (folder.path / "photo.jpg").string();
    for (int orientation = 1; orientation <= 8; ++orientation) {
        SCOPED_TRACE(orientation);
        const bool isBigEndian = orientation % 2 == 0;
        // Puts the value into the lowest byte, so it works for values below 256 only. 42 in two
        // bytes becomes 2A 00 in little-endian and 00 2A in big-endian order.
        const auto number = [&](int value, size_t size) {
            std::string bytes(size, '\0');
            bytes[isBigEndian ? size - 1 : 0] = char(value);
            return bytes;
        };
        const std::string tag = isBigEndian ? "\x01\x12" : "\x12\x01";
        // A TIFF header with the offset 8 of the first directory, then one entry: the orientation
        // tag, type 3 (a 16-bit number), count 1 and the value, padded to four bytes. The last
        // zero says that no directory follows. The length 6 is needed because a plain literal
        // would end at the first zero byte.
        const std::string exif = std::string("Exif\0\0", 6) + (isBigEndian ? "MM" : "II") + number(42, 2) +
                                 number(8, 4) + number(1, 2) + tag + number(3, 2) + number(1, 4) +
                                 number(orientation, 2) + number(0, 2) + number(0, 4);
        std::string photo = plain;
        // The segment goes right behind the two bytes that start a JPEG file. Its length counts
        // its own two bytes: 32 bytes of Exif data give 34, which fits into the low byte.
        photo.insert(2, "\xFF\xE1" + std::string(1, '\0') + char(exif.size() + 2) + exif);
        quor::writeFileBytes(path, photo);
        const std::string expected = convert("photo.jpg -auto-orient -depth 8", "rgba:pixels");
        EXPECT_LE(distance(readImageFile(path), expected), 2);
    }
}

// Bytes behind the end of the picture are accepted, but a picture that lacks its end is not, even
// if the decoder could fill the gap.
TEST_F(ImageFiles, AreRefusedWhenCutOff) {
    for (const char* const options : {"", "-interlace JPEG"}) {
        const std::string whole = convert(std::string("rose: ") + options, "whole.jpg");
        const quor::String path = (folder.path / "photo.jpg").string();
        quor::writeFileBytes(path, whole + "a camera's notes");
        EXPECT_TRUE(readImageFile(path).IsOk());
        const size_t lastPass = whole.rfind("\xFF\xDA"); // in a progressive file, it only refines the picture
        // Cuts in the middle, before the last scan, within the last bytes of the scan data, and
        // right after the start marker. The end marker takes two bytes, so dropping six also loses
        // four bytes of data.
        for (const size_t length : {whole.size() / 2, lastPass, whole.size() - 6, size_t(2)}) {
            quor::writeFileBytes(path, whole.substr(0, length));
            EXPECT_FALSE(readImageFile(path).IsOk()) << length;
        }
    }
}

// The first call runs to its end and shows that progress is reported. Cancelling before the second
// call, not during it, makes the result independent of timing.
TEST_F(ImageFiles, CanBeGivenUpWhileTheyAreEncoded) {
    quor::WorkProgress progress;
    const wxImage picture(30, 1000);
    encodePng(picture, &progress);
    EXPECT_GT(progress.fraction(), 0.9);
    progress.cancel();
    EXPECT_THROW(encodePng(picture, &progress), quor::OperationAbortedException);
}

// Bytes that are already in the program's own PNG form are kept as they are, and the same pixels
// from a BMP file are encoded to exactly those bytes. This relies on `encodePng` giving equal
// output for equal pixels.
TEST_F(ImageFiles, KeepTheBytesOfTheirOwnFormAlone) {
    wxImage image(5, 4);
    image.SetRGB({1, 1, 2, 2}, 200, 100, 50);
    const std::string own = encodePng(image);
    EXPECT_EQ(EncodedPicture(own).png, own);
    EXPECT_EQ(encodePng(EncodedPicture(own).image), own);
    wxMemoryOutputStream others;
    ASSERT_TRUE(wxBMPHandler().SaveFile(&image, others));
    const void* const start = others.GetOutputStreamBuffer()->GetBufferStart();
    // The bytes contain zeros, so the string is built from pointer and length.
    EXPECT_EQ(EncodedPicture(std::string(static_cast<const char*>(start), others.GetSize())).png, own);
    // The PNG signature and header chunk take 33 bytes, so 40 bytes end within the next chunk.
    EXPECT_THROW(EncodedPicture(own.substr(0, 40)), quor::Exception);
}

// Damaged bytes may fail to decode but must do no more than that. A width of 65536 can be encoded
// yet is refused on reading, and a folder given as a file raises an exception.
TEST_F(ImageFiles, SurviveDamage) {
    for (const char* file : {"a.png", "a.gif", "a.jpg", "a.bmp", "BMP3:b.bmp", "a.tif"})
        EXPECT_TRUE(survivesDamage(convert("rose: -resize 12x8", file), decodeImage, 200)) << file;
    EXPECT_FALSE(decodeImage("P6 raw pixels that begin like a portable map").IsOk());
    EXPECT_FALSE(decodeImage(encodePng(wxImage(65536, 1))).IsOk());
    EXPECT_THROW(loadImageFile(folder.path.string()), quor::Exception);
}

TEST_F(ImageFiles, TellWhyTheyCannotBeRead) {
    const quor::String path = quor::fromSystemPath(folder.path / "logo.png");
    // The contents decide and not the extension, as every case is stored as logo.png. Fifty bytes
    // still hold the PNG signature, so the file is recognised but called damaged. The foreign
    // format has to stay last: its bytes and its message are used again below.
    const std::pair<std::string, const char*> cases[] = {
        {"", "The file is empty."},
        {encodePng(wxImage(9, 9)).substr(0, 50), "The picture is damaged, incomplete or too large."},
        {"<svg/>", "It is no PNG, JPEG, GIF, BMP or TIFF file."}};
    for (const auto& [bytes, reason] : cases) {
        quor::writeFileBytes(path, bytes);
        EXPECT_EQ(messageThrownBy([&] { loadImageFile(path); }),
                  "Failed to load image from file: " + path.toUtf8() + "\n\n" + reason);
    }
    constexpr uintmax_t moreThanMemory = uintmax_t(1) << 40;
    // Extends the file to 2^40 bytes, and it still begins with "<svg/>" from the last case. The
    // format therefore has to be judged from the beginning, before the whole file is read into
    // memory.
    std::filesystem::resize_file(folder.path / "logo.png", moreThanMemory);
    EXPECT_TRUE(messageThrownBy([&] { loadImageFile(path); }).ends_with(cases[2].second)) << "a long video";
}

// The rose measures 70 by 46 pixels, so the sizes halve it, distort it and enlarge it 2.5 times.
// The "!" makes ImageMagick ignore the aspect ratio, which matches `keepAspect = false`.
TEST_F(ImageFiles, AreResizedMuchAsImageMagickDoes) {
    const wxImage rose = decodeImage(convert("rose:", "rose.png"));
    for (const wxSize size : {wxSize(35, 23), wxSize(50, 20), wxSize(175, 115)}) {
        const std::string geometry = std::to_string(size.x) + 'x' + std::to_string(size.y) + "!";
        const std::string expected =
            convert("rose.png -filter Mitchell -resize " + geometry + " -depth 8", "rgba:p");
        const GraphicResizeParams params{.keepAspect = false, .targetWidth = size.x, .targetHeight = size.y};
        EXPECT_LE(distance(params.apply(rose), expected, 5), 4) << geometry; // `apply` fades edges
    }
}

// Black and white exist exactly in 16 bits, so dithering must not scatter other values into them.
// An empty image gives an empty list.
TEST(Rgb565, KeepsTheMeanColourAndPureOnesPure) {
    EXPECT_EQ(ditherToRgb565(plainImage({5, 3}, {255, 255, 255})), std::vector<uint16_t>(15, 0xffff));
    EXPECT_EQ(ditherToRgb565(plainImage({5, 3}, {0, 0, 0})), std::vector<uint16_t>(15, 0));
    EXPECT_TRUE(ditherToRgb565({}).empty());

    // Red 128 lies between the 5-bit levels 15 and 16, which stand for about 123 and 131. A flat
    // area therefore has to mix different words, and only their mean comes near the colour.
    const std::vector<uint16_t> words = ditherToRgb565(plainImage({64, 64}, {128, 77, 201}));
    EXPECT_GT(std::set(words.begin(), words.end()).size(), 1u);
    double red = 0, green = 0, blue = 0;
    // Red is in the top five bits, green in the middle six and blue in the lowest five. The
    // integer division loses less than 1 per word, which the tolerance of 1 allows for.
    for (const uint16_t word : words) {
        red += (word >> 11) * 255 / 31;
        green += (word >> 5 & 63) * 255 / 63;
        blue += (word & 31) * 255 / 31;
    }
    EXPECT_NEAR(red / words.size(), 128, 1);
    EXPECT_NEAR(green / words.size(), 77, 1);
    EXPECT_NEAR(blue / words.size(), 201, 1);
}

// The four words are the PNG signature in little-endian order, so 0x5089 is stored as 89 50. Seven
// pixels make 14 bytes and keep their colours. Eight make 16 bytes, and there the blue of the
// first pixel goes up one step, from 9 to 10, which turns 89 into 8a.
TEST(Rgb565, NeverBeginsLikeAPngFile) {
    const uint16_t signature[] = {0x5089, 0x474e, 0x0a0d, 0x0a1a};
    for (const int width : {7, 8}) {
        wxImage image(width, 1);
        for (int x = 0; x < 4; ++x)
            image.SetRGB(x, 0, (signature[x] >> 11) * 255 / 31, (signature[x] >> 5 & 63) * 255 / 63,
                         (signature[x] & 31) * 255 / 31);
        const std::string bytes = rgb565Bytes(ditherToRgb565(image));
        EXPECT_EQ(bytes.substr(0, 8), std::string(width < 8 ? "\x89" : "\x8a") + "PNG\r\n\x1a\n");
    }
}

TEST(Rgb565, IsReadOnlyFromEnoughBytes) {
    // Each word has its low byte first, so 00 f8 is 0xf800, pure red. Channels are widened by
    // shifting, which makes full red 31 * 8 = 248 and full green 63 * 4 = 252. The length 8 is
    // given because the data contains zero bytes.
    const wxImage image = imageFromRgb565({"\xff\xff\x00\xf8\xe0\x07\x1f\x00", 8}, {2, 2});
    EXPECT_EQ(pixelOf(image, 0, 0), (ColourRgba{248, 252, 248}));
    EXPECT_EQ(pixelOf(image, 1, 0), (ColourRgba{248, 0, 0}));
    EXPECT_EQ(pixelOf(image, 0, 1), (ColourRgba{0, 252, 0}));
    EXPECT_EQ(pixelOf(image, 1, 1), (ColourRgba{0, 0, 248}));
    EXPECT_FALSE(imageFromRgb565(std::string(7, 'x'), {2, 2}).IsOk());
    // With 32-bit numbers, the size in bytes would overflow to 4.
    EXPECT_FALSE(imageFromRgb565(std::string(64, 'x'), {54161, 39650}).IsOk());
}

TEST(GraphicTransforms, PlaceThePictureFromTheTopLeft) {
    const ColourRgba red{200, 0, 0}, blue{0, 0, 90}, veil{0, 0, 90, 100}, nothing{0, 0, 90, 0};
    // The source is 200 by 100 and the target 100 by 100. Fitting with the aspect kept gives 100
    // by 50. Without `autoFit`, a horizontal scale of 0.2 gives 40 by 20, and the vertical scale
    // of 9 is ignored as long as the aspect is kept. A scale of zero or NaN and a huge offset
    // leave the background alone. A transparent background keeps its colour with alpha 0.
    const struct {
        GraphicResizeParams params;
        wxRect covered;
        ColourRgba background;
    } cases[] = {
        {{.colour = blue}, {0, 0, 100, 50}, nothing},
        {{.keepAspect = false, .colour = blue}, {0, 0, 100, 100}, nothing},
        {{.offsetX = 10, .offsetY = -5, .colour = blue, .transparent = false}, {10, -5, 100, 50}, blue},
        {{.autoFit = false, .scaleX = 0.2, .scaleY = 9, .colour = veil, .transparent = false},
         {0, 0, 40, 20},
         veil},
        {{.autoFit = false, .keepAspect = false, .scaleX = 0.2, .scaleY = 0.7, .colour = blue},
         {0, 0, 40, 70},
         nothing},
        {{.autoFit = false, .scaleX = 0, .colour = blue}, {}, nothing},
        {{.autoFit = false, .scaleX = NAN, .colour = blue}, {}, nothing},
        {{.offsetX = 1e300, .colour = blue}, {}, nothing}};
    for (const auto& each : cases) {
        GraphicResizeParams params = each.params;
        params.targetWidth = params.targetHeight = 100;
        const wxImage result = params.apply(plainImage({200, 100}, red));
        ASSERT_EQ(result.GetSize(), wxSize(100, 100));
        for (int y = 0; y < 100; ++y) {
            for (int x = 0; x < 100; ++x) {
                // Edges fade, so a band of two pixels on either side of them is not compared. An
                // empty rectangle must not get such a band, as inflating it would exclude the
                // pixels in the top left corner from the test.
                const bool isInside = each.covered.Deflate(2, 2).Contains(x, y);
                if (!isInside && !each.covered.IsEmpty() && each.covered.Inflate(2, 2).Contains(x, y))
                    continue;
                ASSERT_EQ(pixelOf(result, x, y), isInside ? red : each.background)
                    << "case " << &each - cases << " at " << x << ", " << y;
            }
        }
    }
}

// An offset of 4.5 leaves column 4 half covered. On a transparent background this shows as an
// alpha of about 128 with the picture's pure red, and the green must not bleed in. On an opaque
// background the same pixel is an even mix of both colours.
TEST(GraphicTransforms, FadeEdgesWithoutTintingThem) {
    GraphicResizeParams params{
        .autoFit = false, .offsetX = 4.5, .colour = {0, 255, 0}, .targetWidth = 20, .targetHeight = 20};
    const wxImage source = plainImage({20, 20}, {255, 0, 0});
    const ColourRgba faded = pixelOf(params.apply(source), 4, 10);
    EXPECT_EQ((ColourRgba{faded.red, faded.green, faded.blue}), (ColourRgba{255, 0, 0}));
    EXPECT_NEAR(faded.alpha, 128, 3);
    params.transparent = false;
    const ColourRgba mixed = pixelOf(params.apply(source), 4, 10);
    EXPECT_NEAR(mixed.red, 128, 3);
    EXPECT_NEAR(mixed.green, 128, 3);
    EXPECT_EQ(mixed.alpha, 255);
}

// Shrinks 1800 columns to between 8 and 19, up to 225 source columns for each result. The
// comparison is exact, so filter weights that do not add up to one, or an edge fading too far
// inwards, would show in colour or alpha.
TEST(GraphicTransforms, ShrinkVeryMuchWithinThePicture) {
    const wxImage stripe = plainImage({1800, 3}, {9, 90, 200});
    for (int width = 8; width < 20; ++width) {
        const GraphicResizeParams params{.keepAspect = false, .targetWidth = width, .targetHeight = 3};
        EXPECT_EQ(pixelOf(params.apply(stripe), 2, 1), (ColourRgba{9, 90, 200})) << width;
    }
}

// The red pixel lies above the centre (5, 3). Its middle (5.5, 0.5) turns to (7.5, 3.5), hence
// pixel (7, 3). Pixel (0, 3) would come from row 7 of a picture with six rows, so it stays
// transparent.
TEST(GraphicTransforms, TurnClockwise) {
    wxImage dial = plainImage({10, 6}, {0, 0, 0});
    dial.SetRGB(5, 0, 255, 0, 0);
    const wxImage turned = rotateBitmap(dial, 90, 5, 3);
    EXPECT_EQ(pixelOf(turned, 7, 3), (ColourRgba{255, 0, 0}));
    EXPECT_EQ(pixelOf(turned, 0, 3).alpha, 0);
    EXPECT_FALSE(rotateBitmap({}, 90, 0, 0).IsOk());
}

} // namespace
