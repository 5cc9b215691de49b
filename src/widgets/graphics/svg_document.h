#pragma once

#include <memory>
#include <string>

#include <wx/geometry.h>

#include "framework/base/string.h"

class wxBitmap;

namespace qwx {

class AggSurface;

/// An SVG picture that was read once and can be drawn at any size. It belongs to one thread at a time,
/// whichever that is. One that was moved from may only be destroyed or assigned to.
class SvgDocument {
  public:
    /// An empty picture.
    SvgDocument();
    SvgDocument(SvgDocument&& other) noexcept;
    SvgDocument& operator=(SvgDocument&& other) noexcept;
    ~SvgDocument();

    void clear();
    /// Replaces the picture. Throws quor::Exception, and leaves it as it was, when a value in the text
    /// (UTF-8) is wrong; where the markup itself is wrong, the picture ends quietly.
    void parse(const std::string& text);

    /// The part of the drawing that counts as the picture: what the text tells, else what holds all paths.
    /// An empty picture has (1, 1, -1, -1).
    wxRect2DDouble viewBox() const;
    const std::string& source() const;

    /// Draws the picture as large as it fits into an area of pixels, in its middle and with its proportions.
    void render(wxBitmap& target, const wxRect2DDouble& area, double opacity = 1) const;
    void render(AggSurface& target, const wxRect2DDouble& area, double opacity = 1) const;

  private:
    struct State;
    std::unique_ptr<State> state;
};

} // namespace qwx
