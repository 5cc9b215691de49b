#pragma once

#include <memory>
#include <string>

#include <wx/geometry.h>

#include "framework/base/string.h"

class wxBitmap;

namespace qwx {

class AggSurface;

/// An SVG picture that is read once, and can be drawn in any size. It may be used by any thread, but only by
/// one at a time. After it was moved from, it may only be destroyed or assigned to.
class SvgDocument {
  public:
    /// Makes an empty picture.
    SvgDocument();
    SvgDocument(SvgDocument&& other) noexcept;
    SvgDocument& operator=(SvgDocument&& other) noexcept;
    ~SvgDocument();

    void clear();
    /// Reads another picture from a UTF-8 text. If a value is wrong, throws quor::Exception and keeps the old
    /// picture. If the markup is wrong, the picture silently ends there.
    void parse(const std::string& text);

    /// The part of the drawing that is shown. It is defined in the text, or else contains all paths. Empty
    /// pictures have a negative size.
    wxRect2DDouble viewBox() const;
    const std::string& source() const;

    /// Draws the picture in the middle of an area of pixels, as large as its proportions allow.
    void render(wxBitmap& target, const wxRect2DDouble& area, double opacity = 1) const;
    void render(AggSurface& target, const wxRect2DDouble& area, double opacity = 1) const;

  private:
    struct State;
    std::unique_ptr<State> state;
};

} // namespace qwx
