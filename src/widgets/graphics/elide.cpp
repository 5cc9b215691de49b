/*
 * Shortens texts to a width in pixels by a binary search for the number of characters to keep.
 * Candidates are measured as they would be shown, ellipsis included, in the dc's current font, so
 * that font must be set before the call. Paths get their own steps, as the root and the file's
 * name are set aside before the search.
 */
#include "widgets/graphics/elide.h"

#include <algorithm>

#include <wx/dc.h>

namespace qwx {

namespace {

const wchar_t* const ellipsis = L"\u2026";

/// Returns the largest number of characters, from `least` to `most`, with which the text fits.
template <class Fits>
std::size_t mostThatFits(std::size_t least, std::size_t most, Fits fits) {
    // Rounding `middle` up makes each pass shrink the range: between 3 and 4 it tests 4, while
    // testing 3 again would never end. The initial `least` is returned untested if no larger count
    // fits.
    while (least < most) {
        const std::size_t middle = (least + most + 1) / 2;
        if (fits(middle)) {
            least = middle;
        } else {
            most = middle - 1;
        }
    }
    return least;
}

/// Returns the text, or what `shortened` makes of as many of its characters as fit.
template <class Shortened>
quor::String ellipsize(const quor::String& text, int width, const wxDC& dc, Shortened shortened) {
    if (width <= 0) return {};
    const auto fits = [&](const quor::String& shown) { return dc.GetTextExtent(shown).x <= width; };
    // Each character is at least one pixel wide, so longer texts needn't be measured.
    const std::size_t limit = std::min<std::size_t>(text.length(), width);
    // A text cut by `limit` is too wide by the rule above, so only a whole text is measured here.
    if (limit <= 1 || (limit == text.length() && fits(text))) return text.Left(limit);
    // The ellipsis takes at least one pixel itself, which leaves `limit - 1` for characters.
    return shortened(mostThatFits(1, limit - 1, [&](std::size_t count) { return fits(shortened(count)); }));
}

} // namespace

quor::String ellipsizeEnd(const quor::String& text, int width, const wxDC& dc) {
    return ellipsize(text, width, dc, [&](std::size_t count) { return text.Left(count) + ellipsis; });
}

quor::String ellipsizeMiddle(const quor::String& text, int width, const wxDC& dc) {
    return ellipsize(text, width, dc, [&](std::size_t count) {
        // An odd count favours the beginning: of 5 characters, 3 come from the start and 2 from
        // the end.
        return text.Left(count - count / 2) + ellipsis + text.Right(count / 2);
    });
}

quor::String shortenPath(const quor::String& path, int width, const wxDC& dc) {
    if (width < 0) return {};
    const auto fits = [&](const quor::String& shown) { return dc.GetTextExtent(shown).x <= width; };
    if (fits(path)) return path;

    quor::String start;
    quor::String middle = path;
    quor::String end;
    const quor::String separators("\\/");
    const std::size_t last = middle.find_last_of(separators);
    // The name is set aside with its separator, and only if it fits. Otherwise `end` stays empty
    // and the search keeps as much of the path's tail as it can.
    if (last != quor::String::npos && fits(ellipsis + middle.substr(last))) {
        end = middle.substr(last);
        middle.erase(last);
    }
    const std::size_t first = middle.find_first_of(separators);
    // From "C:\a\b\file.txt", `start` takes "C:\" and `middle` keeps "a\b", so a result may be
    // "C:\…\b\file.txt".
    if (first != quor::String::npos && fits(middle.Left(first + 1) + ellipsis + end)) {
        start = middle.Left(first + 1);
        middle.erase(0, first + 1);
    }
    const auto shortened = [&](std::size_t count) { return start + ellipsis + middle.Right(count) + end; };
    const std::size_t most = std::min<std::size_t>(middle.length(), width);
    return shortened(mostThatFits(0, most, [&](std::size_t count) { return fits(shortened(count)); }));
}

} // namespace qwx
