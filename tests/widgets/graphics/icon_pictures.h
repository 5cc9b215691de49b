/*
 * Builds test bitmaps from a function or a single colour and reads single pixels back, alpha
 * included.
 */
#pragma once

#include <functional>

#include <wx/bitmap.h>
#include <wx/image.h>

/// Returns a bitmap with alpha whose pixels a function computes.
inline wxBitmap drawn(wxSize size, const std::function<wxColour(int x, int y)>& colourAt) {
    wxImage image(size);
    // The alpha channel must exist before SetAlpha can write to it.
    image.InitAlpha();
    for (int y = 0; y < size.y; ++y) {
        for (int x = 0; x < size.x; ++x) {
            const wxColour colour = colourAt(x, y);
            image.SetRGB(x, y, colour.Red(), colour.Green(), colour.Blue());
            image.SetAlpha(x, y, colour.Alpha());
        }
    }
    return wxBitmap(image, 32);
}

inline wxBitmap filled(wxSize size, const wxColour& colour) {
    return drawn(size, [&](int, int) { return colour; });
}

// Converts the whole bitmap on each call, so it suits a few pixels and not loops over a picture.
// Without an alpha channel a pixel counts as opaque, which lets it compare equal to a wxColour
// made from three values.
inline wxColour pixelAt(const wxBitmap& bitmap, int x, int y) {
    const wxImage image = bitmap.ConvertToImage();
    return wxColour(image.GetRed(x, y), image.GetGreen(x, y), image.GetBlue(x, y),
                    image.HasAlpha() ? image.GetAlpha(x, y) : 255);
}
