/*
 * Converts the values of SVG attributes to numbers, AGG colours and matrices. Numbers that can't
 * be read become 0, whereas an unknown colour name or a malformed transform throws an exception.
 * Colours are worked out as shares from 0 to 1 or as packed RGB values. Transforms are read
 * function by function from a table and combined into one matrix.
 */
#include "widgets/graphics/svg_values.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <numbers>
#include <span>
#include <string>

#include "framework/base/numbers.h"
#include "widgets/graphics/svg_path_tokenizer.h"

namespace agg::svg {

// Skips leading spaces only. Infinity and NaN also become 0, so that they can't spread into
// coordinates and matrices.
double parse_number(std::string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    const double number = quor::parseNumber<double>(text).value_or(0);
    return std::isfinite(number) ? number : 0;
}

namespace {

struct NamedColour {
    std::string_view name;
    unsigned rgb;
};

// Sorted by name.
constexpr NamedColour named_colours[] = {
    {"aliceblue", 0xf0f8ff},
    {"antiquewhite", 0xfaebd7},
    {"aqua", 0x00ffff},
    {"aquamarine", 0x7fffd4},
    {"azure", 0xf0ffff},
    {"beige", 0xf5f5dc},
    {"bisque", 0xffe4c4},
    {"black", 0x000000},
    {"blanchedalmond", 0xffebcd},
    {"blue", 0x0000ff},
    {"blueviolet", 0x8a2be2},
    {"brown", 0xa52a2a},
    {"burlywood", 0xdeb887},
    {"cadetblue", 0x5f9ea0},
    {"chartreuse", 0x7fff00},
    {"chocolate", 0xd2691e},
    {"coral", 0xff7f50},
    {"cornflowerblue", 0x6495ed},
    {"cornsilk", 0xfff8dc},
    {"crimson", 0xdc143c},
    {"cyan", 0x00ffff},
    {"darkblue", 0x00008b},
    {"darkcyan", 0x008b8b},
    {"darkgoldenrod", 0xb8860b},
    {"darkgray", 0xa9a9a9},
    {"darkgreen", 0x006400},
    {"darkgrey", 0xa9a9a9},
    {"darkkhaki", 0xbdb76b},
    {"darkmagenta", 0x8b008b},
    {"darkolivegreen", 0x556b2f},
    {"darkorange", 0xff8c00},
    {"darkorchid", 0x9932cc},
    {"darkred", 0x8b0000},
    {"darksalmon", 0xe9967a},
    {"darkseagreen", 0x8fbc8f},
    {"darkslateblue", 0x483d8b},
    {"darkslategray", 0x2f4f4f},
    {"darkslategrey", 0x2f4f4f},
    {"darkturquoise", 0x00ced1},
    {"darkviolet", 0x9400d3},
    {"deeppink", 0xff1493},
    {"deepskyblue", 0x00bfff},
    {"dimgray", 0x696969},
    {"dimgrey", 0x696969},
    {"dodgerblue", 0x1e90ff},
    {"firebrick", 0xb22222},
    {"floralwhite", 0xfffaf0},
    {"forestgreen", 0x228b22},
    {"fuchsia", 0xff00ff},
    {"gainsboro", 0xdcdcdc},
    {"ghostwhite", 0xf8f8ff},
    {"gold", 0xffd700},
    {"goldenrod", 0xdaa520},
    {"gray", 0x808080},
    {"green", 0x008000},
    {"greenyellow", 0xadff2f},
    {"grey", 0x808080},
    {"honeydew", 0xf0fff0},
    {"hotpink", 0xff69b4},
    {"indianred", 0xcd5c5c},
    {"indigo", 0x4b0082},
    {"ivory", 0xfffff0},
    {"khaki", 0xf0e68c},
    {"lavender", 0xe6e6fa},
    {"lavenderblush", 0xfff0f5},
    {"lawngreen", 0x7cfc00},
    {"lemonchiffon", 0xfffacd},
    {"lightblue", 0xadd8e6},
    {"lightcoral", 0xf08080},
    {"lightcyan", 0xe0ffff},
    {"lightgoldenrodyellow", 0xfafad2},
    {"lightgray", 0xd3d3d3},
    {"lightgreen", 0x90ee90},
    {"lightgrey", 0xd3d3d3},
    {"lightpink", 0xffb6c1},
    {"lightsalmon", 0xffa07a},
    {"lightseagreen", 0x20b2aa},
    {"lightskyblue", 0x87cefa},
    {"lightslategray", 0x778899},
    {"lightslategrey", 0x778899},
    {"lightsteelblue", 0xb0c4de},
    {"lightyellow", 0xffffe0},
    {"lime", 0x00ff00},
    {"limegreen", 0x32cd32},
    {"linen", 0xfaf0e6},
    {"magenta", 0xff00ff},
    {"maroon", 0x800000},
    {"mediumaquamarine", 0x66cdaa},
    {"mediumblue", 0x0000cd},
    {"mediumorchid", 0xba55d3},
    {"mediumpurple", 0x9370db},
    {"mediumseagreen", 0x3cb371},
    {"mediumslateblue", 0x7b68ee},
    {"mediumspringgreen", 0x00fa9a},
    {"mediumturquoise", 0x48d1cc},
    {"mediumvioletred", 0xc71585},
    {"midnightblue", 0x191970},
    {"mintcream", 0xf5fffa},
    {"mistyrose", 0xffe4e1},
    {"moccasin", 0xffe4b5},
    {"navajowhite", 0xffdead},
    {"navy", 0x000080},
    {"oldlace", 0xfdf5e6},
    {"olive", 0x808000},
    {"olivedrab", 0x6b8e23},
    {"orange", 0xffa500},
    {"orangered", 0xff4500},
    {"orchid", 0xda70d6},
    {"palegoldenrod", 0xeee8aa},
    {"palegreen", 0x98fb98},
    {"paleturquoise", 0xafeeee},
    {"palevioletred", 0xdb7093},
    {"papayawhip", 0xffefd5},
    {"peachpuff", 0xffdab9},
    {"peru", 0xcd853f},
    {"pink", 0xffc0cb},
    {"plum", 0xdda0dd},
    {"powderblue", 0xb0e0e6},
    {"purple", 0x800080},
    {"red", 0xff0000},
    {"rosybrown", 0xbc8f8f},
    {"royalblue", 0x4169e1},
    {"saddlebrown", 0x8b4513},
    {"salmon", 0xfa8072},
    {"sandybrown", 0xf4a460},
    {"seagreen", 0x2e8b57},
    {"seashell", 0xfff5ee},
    {"sienna", 0xa0522d},
    {"silver", 0xc0c0c0},
    {"skyblue", 0x87ceeb},
    {"slateblue", 0x6a5acd},
    {"slategray", 0x708090},
    {"slategrey", 0x708090},
    {"snow", 0xfffafa},
    {"springgreen", 0x00ff7f},
    {"steelblue", 0x4682b4},
    {"tan", 0xd2b48c},
    {"teal", 0x008080},
    {"thistle", 0xd8bfd8},
    {"tomato", 0xff6347},
    {"turquoise", 0x40e0d0},
    {"violet", 0xee82ee},
    {"wheat", 0xf5deb3},
    {"white", 0xffffff},
    {"whitesmoke", 0xf5f5f5},
    {"yellow", 0xffff00},
    {"yellowgreen", 0x9acd32},
};
static_assert(std::size(named_colours) == 147);
// parse_color() uses a binary search, which would miss names in an unsorted table.
static_assert(std::ranges::is_sorted(named_colours, {}, &NamedColour::name));

int8u to_byte(double share) {
    // Adding 0.5 rounds to the nearest value: 0.5 gives 127.5 + 0.5 = 128. Shares outside the
    // range are clamped first, so 1.2 gives 255.
    return static_cast<int8u>(std::clamp(share, 0.0, 1.0) * 255 + 0.5);
}

rgba8 from_rgb(unsigned rgb) {
    // Takes the bytes from the top down: 0xff7f50 gives 255, 127 and 80.
    return {rgb >> 16 & 255, rgb >> 8 & 255, rgb & 255};
}

/// Reads the digits after "#".
rgba8 parse_hexadecimal(std::string_view digits) {
    // Declared outside the branch because the view refers to it afterwards.
    std::string doubled;
    if (digits.size() == 3) {
        // The short form repeats each digit: "f80" means "ff8800".
        for (const char digit : digits) doubled.append(2, digit);
        digits = doubled;
    }
    uint64_t number = 0;
    // Stops at the first character that isn't a hexadecimal digit. If there is none at all, the
    // number stays 0 and the colour is black.
    std::from_chars(digits.data(), digits.data() + digits.size(), number, 16);
    return from_rgb(static_cast<unsigned>(number));
}

/// Reads the values between the parentheses of "rgb(" or "rgba(".
rgba8 parse_channels(std::string_view list, size_t count) {
    // The last share is the opacity, which stays 1 for "rgb(" as only three values are read.
    std::array<double, 4> shares{0, 0, 0, 1};
    for (size_t i = 0; i < count; ++i) {
        list.remove_prefix(std::min(list.find_first_not_of(", \t\n\r"), list.size()));
        const size_t length = std::min(list.find_first_not_of("0123456789+-.eE"), list.size());
        const bool percent = list.substr(length).starts_with('%');
        // Percentages are divided by 100, colour channels by 255, and a plain opacity is taken as
        // it is. "50%, 0, 255" gives the shares 0.5, 0 and 1, and so the bytes 128, 0 and 255.
        shares[i] = parse_number(list.substr(0, length)) / (percent ? 100 : i < 3 ? 255 : 1);
        // Also skips the percent sign, as true counts as 1.
        list.remove_prefix(length + percent);
    }
    return {to_byte(shares[0]), to_byte(shares[1]), to_byte(shares[2]), to_byte(shares[3])};
}

} // namespace

// Names must match exactly, in small letters and without trailing spaces. "none" gives a fully
// transparent black.
rgba8 parse_color(std::string_view value) {
    const std::string_view text = value.substr(std::min(value.find_first_not_of(' '), value.size()));
    if (text.starts_with('#')) return parse_hexadecimal(text.substr(1));
    if (text.starts_with("rgb(")) return parse_channels(text.substr(4), 3);
    if (text.starts_with("rgba(")) return parse_channels(text.substr(5), 4);
    if (text == "none") return {0, 0, 0, 0};
    const auto* named = std::ranges::lower_bound(named_colours, text, {}, &NamedColour::name);
    // The search returns the first name that isn't less than the text, which may be a different
    // one or the end of the table.
    if (named != std::end(named_colours) && named->name == text) return from_rgb(named->rgb);
    throw exception("parse_color: Invalid color name '" + std::string(value) + "'");
}

rgba8 faded(rgba8 colour, double opacity) {
    colour.a = to_byte(colour.a / 255.0 * opacity);
    return colour;
}

namespace {

using Arguments = std::span<const double>;

double radians(double degrees) {
    return degrees * std::numbers::pi / 180;
}

trans_affine matrix(Arguments a) {
    if (a.size() != 6) throw exception("parse_matrix: Invalid number of arguments");
    // SVG and AGG list the six values in the same order, with the offsets last.
    return {a[0], a[1], a[2], a[3], a[4], a[5]};
}

trans_affine translate(Arguments a) {
    // A missing y means no vertical move.
    return trans_affine_translation(a.empty() ? 0 : a[0], a.size() == 2 ? a[1] : 0);
}

trans_affine rotate(Arguments a) {
    if (a.size() != 1 && a.size() != 3) throw exception("parse_rotate: Invalid number of arguments");
    const trans_affine_rotation turn(radians(a[0]));
    if (a.size() == 1) return turn;
    // With three arguments the picture turns around a point: the point is moved to the origin, the
    // turn applied, and the point moved back.
    return trans_affine_translation(-a[1], -a[2]) * turn * trans_affine_translation(a[1], a[2]);
}

trans_affine scale(Arguments a) {
    if (a.empty()) return {};
    // With a single argument, the first is also the last, so both directions get the same factor.
    return trans_affine_scaling(a[0], a.back());
}

trans_affine skew_x(Arguments a) {
    // The third value is the share of y that is added to x: at 45 degrees, a point moves right by
    // its own y.
    return {1, 0, a.empty() ? 0 : std::tan(radians(a[0])), 1, 0, 0};
}

trans_affine skew_y(Arguments a) {
    return {1, a.empty() ? 0 : std::tan(radians(a[0])), 0, 1, 0, 0};
}

// A transform function by its SVG name. The limit on arguments is enforced by call(); the function
// itself checks whether there are too few, or uses defaults.
struct Function {
    std::string_view name;
    size_t most_arguments;
    trans_affine (*make)(Arguments);
};

constexpr Function functions[] = {
    {"matrix", 6, matrix}, {"translate", 2, translate}, {"rotate", 3, rotate},
    {"scale", 2, scale},   {"skewX", 1, skew_x},        {"skewY", 1, skew_y},
};

// Treats every character that can't be part of a number as a separator, so commas, spaces and line
// breaks all work.
trans_affine call(const Function& function, std::string_view list) {
    constexpr std::string_view characters = "0123456789+-.eE";
    std::array<double, 6> numbers;
    size_t count = 0;
    for (size_t start = list.find_first_of(characters); start != std::string_view::npos;) {
        const size_t end = std::min(list.find_first_not_of(characters, start), list.size());
        // Checked before storing. No function allows more than six arguments, so the array can't
        // overflow.
        if (count == function.most_arguments) throw exception("parse_transform_args: Too many arguments");
        numbers[count++] = parse_number(list.substr(start, end - start));
        start = list.find_first_of(characters, end);
    }
    // Passes on only the numbers that were read; the rest of the array is uninitialized.
    return function.make(Arguments(numbers.data(), count));
}

} // namespace

// An empty text gives the identity matrix.
trans_affine parse_transform(std::string_view text) {
    trans_affine result;
    while (!text.empty()) {
        const auto* function = std::ranges::find_if(
            functions, [&](const Function& each) { return text.starts_with(each.name); });
        if (function == std::end(functions)) {
            // Steps over separators, the closing parenthesis of the last function, and anything
            // else that doesn't start a known name.
            text.remove_prefix(1);
            continue;
        }
        const size_t open = text.find('(');
        const size_t close = text.find(')');
        // A missing "(" is caught too, since npos is greater than any position.
        if (close == std::string_view::npos || open > close)
            throw exception("parse_transform_args: Invalid syntax");
        // The function written last applies first, so each new matrix goes to the left.
        // "translate(10,0) scale(2)" takes x = 1 to 2 and then to 12.
        result = call(*function, text.substr(open + 1, close - open - 1)) * result;
        text.remove_prefix(close);
    }
    return result;
}

} // namespace agg::svg
