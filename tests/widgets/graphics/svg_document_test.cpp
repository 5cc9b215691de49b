/*
 * Checks how SVG text becomes pixels, bounds or an error message. Where a fragment is enough, a
 * test wraps it with `svg` and hands it to `draw`, which parses it into a new document, renders it
 * onto a white image and lets one pixel be compared as hex. View box and image are both 20 by 20,
 * so a coordinate in the markup is also a pixel position. `errorOf` follows the other way out of
 * the parser and returns the text of its exception. A picture must be parsed, and an image
 * attached to a surface, before anything can be rendered.
 */
#include "widgets/graphics/svg_document.h"

#include <gtest/gtest.h>
#include <wx/base64.h>
#include <wx/image.h>
#include <wx/mstream.h>

#include "framework/base/exception.h"
#include "support/window_test.h"
#include "widgets/graphics/agg_surface.h"

using quor::ColourRgba;
using qwx::SvgDocument;

namespace {

// Adds the root element, so that a case needs to hold only its own shapes. The xlink namespace is
// there for gradients, images and `use` elements that refer to others by `xlink:href`.
std::string svg(const std::string& content) {
    return "<svg xmlns='http://www.w3.org/2000/svg' xmlns:xlink='http://www.w3.org/1999/xlink' "
           "viewBox='0 0 20 20'>" +
           content + "</svg>";
}

/// Draws the picture on white, with one pixel for each unit.
wxImage draw(const std::string& text, double opacity = 1) {
    SvgDocument document;
    // Bad text throws here, so a case that is meant to be drawn fails its test through the
    // exception.
    document.parse(text);
    wxImage image(20, 20);
    qwx::AggSurface surface;
    // ASSERT_TRUE can't be used in a function that returns a value, so a failure is noted and the
    // function goes on.
    EXPECT_TRUE(surface.attach(image));
    // A new wxImage is black. Without this step, shapes in the default black couldn't be told from
    // the ground. The surface draws into the attached image, which is why that image can be
    // returned as it is.
    surface.clear({255, 255, 255, 255});
    document.render(surface, {0, 0, 20, 20}, opacity);
    return image;
}

// Gives red, green and blue as six lower-case hex digits: 255, 136, 0 becomes "ff8800". Expected
// colours must be written in the same way, as they are compared as text.
std::string pixel(const wxImage& image, int x, int y) {
    return wxString::Format(wxS("%02x%02x%02x"), image.GetRed(x, y), image.GetGreen(x, y),
                            image.GetBlue(x, y))
        .utf8_string();
}

// An empty result means that the text was parsed without an error. Exceptions of other types
// aren't caught and fail the test that called.
std::string errorOf(const std::string& text) {
    try {
        SvgDocument().parse(text);
    } catch (const quor::Exception& error) {
        return error.message().toUtf8();
    }
    return {};
}

} // namespace

// `currentColor` on the root is accepted and leaves the shape black, though TellsWhatIsWrong
// expects an error for the same word on a rect. `inherit` keeps what the parent gave: the rect in
// the blue group is blue. The round-capped stroke of width 1e14 would cover the whole picture, but
// is left out, so the pixel stays white.
TEST(SvgDocument, WhatOtherProgramsWriteIsDrawnAndWhatIsBoundlessIsNot) {
    const std::string square = "<rect width='20' height='20' ";
    const std::pair<std::string, const char*> cases[] = {
        {"<svg viewBox='0 0 20 20' fill='currentColor'>" + square + "/></svg>", "000000"},
        {svg(square + "fill='red' opacity='inherit'/>"), "ff0000"},
        {svg("<g fill='blue'>" + square + "fill='inherit'/></g>"), "0000ff"},
        {svg("<path d='M1 1L9 9' stroke='red' stroke-linecap='round' stroke-width='1e14'/>"), "ffffff"},
    };
    for (const auto& [text, colour] : cases) EXPECT_EQ(pixel(draw(text), 15, 5), colour) << text;
}

// A usable view box wins over the size of the root, and the bounds of the paths come last. The
// path runs through (2,3), (12,3) and (12,8), which makes {2, 3, 10, 5}, and its group moves that
// by (1,1). A view box with commas or without width, and sizes in percent, fall back to these
// bounds. An empty document has a width and height of -1, so its right edge lies left of its left
// one.
TEST(SvgDocument, ViewBoxIsToldOrHoldsAllPaths) {
    const std::string path = "<path d='M2 3H12V8z'/>";
    const struct {
        std::string text;
        wxRect2DDouble expected;
    } cases[] = {
        {"", {1, 1, -1, -1}},
        {"<svg viewBox='0 0 24 24'>" + path + "</svg>", {0, 0, 24, 24}},
        {"<svg viewBox='-1.5 2e1 24 24'/>", {-1.5, 20, 24, 24}},
        {"<svg>" + path + "</svg>", {2, 3, 10, 5}},
        {"<svg viewBox='0,0,24,24'>" + path + "</svg>", {2, 3, 10, 5}},
        {"<svg viewBox='0 0 0 24'>" + path + "</svg>", {2, 3, 10, 5}},
        {"<svg width='16' height='16px'>" + path + "</svg>", {0, 0, 16, 16}},
        {"<svg width='100%' height='100%'>" + path + "</svg>", {2, 3, 10, 5}},
        {"<svg><g transform='translate(1 1)'>" + path + "</g></svg>", {3, 4, 10, 5}},
    };
    for (const auto& each : cases) {
        SvgDocument document;
        document.parse(each.text);
        const wxRect2DDouble box = document.viewBox();
        EXPECT_EQ(box, each.expected) << each.text << ": " << box.m_x << " " << box.m_y << " " << box.m_width;
    }
}

// The second text has a complete path before the incomplete one, so parsing fails after something
// was already read. Neither the source nor the box may show any of it: the old box is still 20 by
// 20, though the new text has no view box at all.
TEST(SvgDocument, FailureLeavesThePictureAsItWas) {
    SvgDocument document;
    const std::string good = svg("<rect width='5' height='5'/>");
    document.parse(good);
    EXPECT_THROW(document.parse("<svg><path d='M0 0H9'/><path d='M1'/></svg>"), quor::Exception);
    EXPECT_EQ(document.source(), good);
    EXPECT_EQ(document.viewBox(), wxRect2DDouble(0, 0, 20, 20));

    // The source text goes along when a document is moved. The old object isn't used after this.
    SvgDocument moved = std::move(document);
    EXPECT_EQ(moved.source(), good);
    moved.clear();
    EXPECT_EQ(moved.source(), "");
}

// The scale is the smaller of 20/100 and 20/50, so the box of 100 by 50 becomes 20 by 10 pixels.
// The 10 rows left over are shared evenly above and below, and black fills rows 5 to 14. The
// origin (10,10) of the box must be taken off too, or the rect would be shifted.
TEST(SvgDocument, FitsItsAreaInTheMiddle) {
    SvgDocument document;
    document.parse("<svg viewBox='10 10 100 50'><rect x='10' y='10' width='100' height='50'/></svg>");
    wxImage image(20, 20);
    // The image itself is made white here, without clearing the surface. Rows 4 and 15 thus also
    // show that rendering leaves the pixels around the picture alone.
    image.SetRGB(wxRect(0, 0, 20, 20), 255, 255, 255);
    qwx::AggSurface surface;
    ASSERT_TRUE(surface.attach(image));
    document.render(surface, {0, 0, 20, 20});
    EXPECT_EQ(pixel(image, 0, 4), "ffffff");
    EXPECT_EQ(pixel(image, 0, 5), "000000");
    EXPECT_EQ(pixel(image, 19, 14), "000000");
    EXPECT_EQ(pixel(image, 19, 15), "ffffff");
}

TEST(SvgDocument, DrawsWhatTheTextTells) {
    // One fragment, the pixel to look at, and the colour expected there. `content` goes through
    // `svg`, so it must not have a root of its own.
    struct Case {
        std::string content;
        int x, y;
        std::string colour;
    };
    // Closes the element, so all other attributes must stand before it. The square covers pixels 0
    // to 9 in both directions: (5,5) lies inside and (12,5) outside.
    const std::string square = " width='10' height='10'/>";
    // Runs from red to blue. Over x from 0 to 20, the centre of pixel 0 lies at 0.5/20, or 2.5 %
    // of the way, where red has fallen to about 249, hence "f90005". Pixels past the end keep the
    // last step, "0100fd", which isn't quite the pure blue of the stop.
    const std::string stops = "<stop offset='0' stop-color='red'/><stop offset='1' stop-color='blue'/>";
    // Opacities multiply: a group of .5 with a fill of .4 gives .2, and red at .2 over white
    // leaves 255 * 0.8 = 204 of green and blue, "ffcccc". Colour parts are clamped, so
    // rgb(300,-20,0) is pure red. `translate(10) scale(0.5)` puts the square on x from 10 to 15,
    // so pixel 14 is black and 16 white. In the sharp corner of 4 units' width, a full mitre would
    // reach about 2 / sin(11.3°) = 10 units up and cover (10,5); the expected white shows that it
    // is cut off.
    const Case cases[] = {
        {"<rect" + square, 5, 5, "000000"},
        {"<rect" + square, 12, 5, "ffffff"},
        {"<rect fill='#f80'" + square, 5, 5, "ff8800"},
        {"<rect fill='rgb(300,-20,0)'" + square, 5, 5, "ff0000"},
        {"<rect fill='rgb(100%, 0%, 20%)'" + square, 5, 5, "ff0033"},
        {"<rect style=' fill : lime ; ; opacity:1'" + square, 5, 5, "00ff00"},
        {"<rect fill='none' stroke='red'" + square, 5, 5, "ffffff"},
        {"<rect fill='none' stroke='red' stroke-width='2'" + square, 0, 5, "ff0000"},
        // the order of attributes doesn't matter
        {"<rect fill-opacity='0.2' fill='red'" + square, 5, 5, "ffcccc"},
        {"<rect fill='red' opacity='0.2'" + square, 5, 5, "ffcccc"},
        {"<g opacity='.5'><rect fill='black' fill-opacity='.4'/><rect fill='red' fill-opacity='.4'" + square +
             "</g>",
         5, 5, "ffcccc"},
        {"<g fill='red'><rect/></g><rect" + square, 5, 5, "000000"},
        {"<g fill='red'><rect" + square + "</g>", 5, 5, "ff0000"},
        {"<defs><rect" + square + "</defs>", 5, 5, "ffffff"},
        {"<g display='none'><rect" + square + "</g>", 5, 5, "ffffff"},
        {"<symbol><rect" + square + "</symbol>", 5, 5, "000000"},
        {"<g transform='translate(10) scale(0.5)'><rect" + square + "</g>", 14, 4, "000000"},
        {"<g transform='translate(10) scale(0.5)'><rect" + square + "</g>", 16, 4, "ffffff"},
        {"<g transform='rotate(90 10 10)'><rect" + square + "</g>", 15, 5, "000000"},
        // a shape without size must not be drawn, nor affect the next one
        {"<rect fill='red' width='0' height='-5'/><rect fill='none'" + square, 5, 5, "ffffff"},
        {"<path fill-rule='evenodd' d='M0 0H20V20H0zM5 5H15V15H5z'/>", 10, 10, "ffffff"},
        {"<path d='M0 0H20V20H0zM5 5H15V15H5z'/>", 10, 10, "000000"},
        {"<path d='M0 0h10v10z m10 10 h10v10z'/>", 17, 12, "000000"},
        {"<path d='M5 10a5 5 0 0110 0a5 5 0 01-10 0'/>", 10, 6, "000000"},
        {"<path d='M0 5c4 0 4 4 4 4v-4s0-1 9 0v9H0'/>", 5, 2, "ffffff"},
        {"<polygon points='0,0 20,0 20,20'/>", 15, 5, "000000"},
        {"<circle cx='10' cy='10' r='8'/>", 10, 3, "000000"},
        {"<ellipse cx='10' cy='10' rx='9' ry='3'/>", 10, 5, "ffffff"},
        {"<line x1='0' y1='10' x2='20' y2='10' stroke='red' stroke-width='4'/>", 10, 9, "ff0000"},
        {"<rect width='20' height='20' rx='99'/>", 1, 1, "ffffff"},
        {"<rect width='20' height='20' rx='99'/>", 10, 1, "000000"},
        {"<path fill='none' stroke='red' stroke-width='4' d='M8 20L10 10L12 20'/>", 10, 5, "ffffff"},
        // gradients
        {"<linearGradient id='a' x1='0' x2='20' y1='0' y2='0'>" + stops +
             "</linearGradient><rect fill='url(#a)' width='20' height='20'/>",
         0, 5, "f90005"},
        {"<linearGradient id='a' x1='0' x2='20' y1='0' y2='0'>" + stops +
             "</linearGradient><g fill='none' stroke='none'><path stroke='url(#a)' stroke-width='8' "
             "d='M0 10H20'/></g>",
         19, 10, "0700f7"},
        {"<linearGradient id='b'>" + stops +
             "</linearGradient><linearGradient id='a' xlink:href='#b' x1='0' x2='1' y1='0' y2='0'/>"
             "<rect fill='url(#a)' width='20' height='20'/>",
         9, 9, "0100fd"},
        {"<radialGradient id='a' cx='10' cy='10' r='0.001'>" + stops +
             "</radialGradient><rect fill='url(#a)' width='20' height='20'/>",
         0, 19, "0100fd"},
        {"<linearGradient id='a'><stop stop-color='lime'/></linearGradient><rect fill='url(#a)'" + square, 5,
         5, "00ff00"},
        {"<linearGradient id='a'>" + stops + "</linearGradient><g fill='url(#a)'><rect fill='lime'" + square +
             "</g>",
         5, 5, "00ff00"},
        {"<rect fill='url(#missing)'" + square, 5, 5, "ffffff"},
        // shapes too far away for any display are left out
        {"<path d='M0 0C1e30 0 1e30 1e30 0 1e30S5 5 1e30 0'/><rect fill='red'" + square, 5, 5, "ff0000"},
        // bad markup ends the picture
        {"<rect" + square + "< rect/><rect fill='red'" + square, 5, 5, "000000"},
    };
    for (const Case& each : cases) {
        // Each case is parsed by a document of its own, so the gradients can all use the id `a`.
        const wxImage image = draw(svg(each.content));
        EXPECT_EQ(pixel(image, each.x, each.y), each.colour) << each.content;
    }
}

// A plain fill, a gradient and a stroke must all take the opacity given to `render`. Their columns
// are x from 0 to 5, 5 to 10 and 10 to 20, probed at 2, 7 and 15. Both stops are red, so the
// position within the gradient doesn't matter. At 0.2 over white, each gives 255 * 0.8 = 204,
// "cc", in green and blue.
TEST(SvgDocument, AFadedPictureFadesWhole) {
    const std::string stops = "<stop stop-color='red'/><stop offset='1' stop-color='red'/>";
    const std::string text = svg("<linearGradient id='a'>" + stops +
                                 "</linearGradient><rect fill='red' width='5' height='20'/>"
                                 "<rect fill='url(#a)' x='5' width='5' height='20'/>"
                                 "<path stroke='red' stroke-width='10' d='M15 0V20'/>");
    const wxImage image = draw(text, 0.2);
    for (const int x : {2, 7, 15}) EXPECT_EQ(pixel(image, x, 10), "ffcccc") << x;
}

// Messages are compared whole, with the function names, the six decimals of numbers and even a
// final line break, so rewording one in the parser means changing it here.
TEST(SvgDocument, TellsWhatIsWrong) {
    const struct {
        std::string content;
        // Empty if the text must be accepted. A rect of width 0 is passed over although its height
        // is negative, while the same height with width 10 is an error. `< path` isn't a valid tag
        // and ends the picture without a message.
        std::string message;
    } cases[] = {
        {"<path d='M10,10 L20'/>", "parse_path: Unexpected end of path"},
        {"<path d='M 10 L 20 30'/>", "parse_path: Command M: bad or missing parameters"},
        {"<path d='10 10 L 20 20'/>", "parse_path: Command l: bad or missing parameters"},
        {"<path d='M 0 0 F 1 2'/>", "parse_path: Invalid Command F"},
        {"<path d='M 0 0 # 1'/>", "path_tokenizer::next : Invalid Character #"},
        {"<path d='M 0 0 e'/>", "path_tokenizer::next : Invalid Character e"},
        {"<path d='M0 0'><path d='M0 0'/></path>", "start_element: Nested path"},
        {"<rect width='10' height='-5'/>", "parse_rect: Invalid height: -5.000000"},
        {"<rect width='-1.5' height='5'/>", "parse_rect: Invalid width: -1.500000"},
        {"<ellipse rx='-1' ry='1'/>", "parse_ellipse: Invalid x-radius: -1.000000"},
        {"<ellipse rx='1' ry='-1'/>", "parse_ellipse: Invalid y-radius: -1.000000"},
        {"<polygon points='1'/>", "parse_poly: Too few coordinates"},
        {"<polygon points='1 2 3'/>", "parse_poly: Odd number of coordinates"},
        {"<g transform='scale 2'/>", "parse_transform_args: Invalid syntax"},
        {"<g transform='scale(1 2 3)'/>", "parse_transform_args: Too many arguments"},
        {"<g transform='rotate(10 20)'/>", "parse_rotate: Invalid number of arguments"},
        {"<g transform='matrix(1 0 0 1)'/>", "parse_matrix: Invalid number of arguments"},
        {"<rect fill='currentColor'/>", "parse_color: Invalid color name 'currentColor'"},
        {"<stop offset='1'/>", "parse_gradient_stop() outside of gradient tag!\n"},
        {"<rect width='0' height='-5'/>", ""},
        {"< path d='M'/>", ""},
    };
    for (const auto& each : cases) EXPECT_EQ(errorOf(svg(each.content)), each.message) << each.content;
}

TEST(SvgDocument, DrawsTextsWithTheirFonts) {
    // Returns the smallest rectangle around all dark pixels. Those with a green of 128 or more
    // count as paper, so faint edges of letters are left out.
    const auto inkOf = [](const std::string& content) {
        const wxImage image = draw(svg(content));
        // Starts empty. Union with an empty wxRect gives the other rectangle, so the first dark
        // pixel doesn't stretch the result to (0,0).
        wxRect ink;
        for (int y = 0; y < 20; ++y)
            for (int x = 0; x < 20; ++x)
                if (image.GetGreen(x, y) < 128) ink.Union(wxRect(x, y, 1, 1));
        return ink;
    };
    const wxRect one = inkOf("<text x='2' y='15' font-size='10'>H</text>");
    // A capital H is about 0.7 of the font size high, so 7 pixels of 10. The font that is found
    // may differ a little, hence the tolerance of one pixel.
    EXPECT_NEAR(one.height, 7, 1);
    // `y` is the baseline: letters stand on y = 15, so row 14 is the last with ink.
    EXPECT_NEAR(one.GetBottom(), 14, 1);
    EXPECT_GE(one.x, 2);
    // The line break and the spaces before the first H must not move it, so the text still begins
    // where the single H does.
    const wxRect two = inkOf("<text x='2' y='15' font-size='10'>\n  H<tspan fill='#000'>H</tspan>\n</text>");
    EXPECT_EQ(two.x, one.x);
    EXPECT_GT(two.width, one.width * 3 / 2) << "the second run begins where the first ended";
    // 72 is the character code of H, so the reference must look just like the letter.
    EXPECT_EQ(inkOf("<text x='2' y='15' font-size='10'>&#72;</text>"), one);
    EXPECT_TRUE(inkOf("<text y='15' font-size='0'>H</text>").IsEmpty());
    // Characters outside a text element aren't drawn.
    EXPECT_TRUE(inkOf("<g>H</g>").IsEmpty());
}

TEST_F(WindowTest, SvgShowsImagesThroughClipPaths) {
    // Handlers are global to wxImage, which takes ownership of the new one. Another test may have
    // added it already.
    if (!wxImage::FindHandler(wxBITMAP_TYPE_PNG)) wxImage::AddHandler(new wxPNGHandler);
    // Twice as wide as high, so in the square of 20 by 20 it is drawn 20 by 10, on rows 5 to 14.
    // Row 10 is therefore red and row 4 white.
    wxImage red(2, 1);
    red.SetRGB(wxRect(0, 0, 2, 1), 255, 0, 0);
    wxMemoryOutputStream file;
    ASSERT_TRUE(red.SaveFile(file, wxBITMAP_TYPE_PNG));
    std::string data =
        wxBase64Encode(file.GetOutputStreamBuffer()->GetBufferStart(), file.GetSize()).utf8_string();
    data.insert(20, "&#10;"); // drawing programs break the data into lines in this way
    const std::string image =
        "<image width='20' height='20' xlink:href='data:image/png;base64," + data + "' clip-path='url(#c)'/>";

    // There is no element `c` in this picture, so the reference to a clip path has no effect and
    // the whole image is shown.
    const wxImage whole = draw(svg(image));
    EXPECT_EQ(pixel(whole, 1, 10), "ff0000");
    EXPECT_EQ(pixel(whole, 1, 4), "ffffff") << "the image keeps its proportions";

    // The clip path and the path it uses both stand after the image, so references must also be
    // found forwards. The path spans x from 0 to 5, and `use` moves it by 10, which leaves only x
    // from 10 to 15 of the image: pixel 12 is red, 5 and 17 are white.
    const wxImage clipped =
        draw(svg(image + "<clipPath id='c'><g><use xlink:href='#p' x='10'/></g></clipPath>"
                         "<defs><path id='p' d='M0 0H5V20H0z'/></defs>"));
    EXPECT_EQ(pixel(clipped, 5, 10), "ffffff");
    EXPECT_EQ(pixel(clipped, 12, 10), "ff0000");
    EXPECT_EQ(pixel(clipped, 17, 10), "ffffff");
}
