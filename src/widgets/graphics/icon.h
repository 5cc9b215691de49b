#pragma once

#include <memory>
#include <string>

#include <wx/bitmap.h>
#include <wx/bmpbndl.h>

#include "framework/base/string.h"
#include "widgets/graphics/smart_colour.h"

class wxWindow;

namespace qwx {

class IconSource;

/// A picture for buttons, menus, tabs and cells that is sharp at every display scale. Copies share their
/// source. An empty icon draws nothing and has no size.
///
/// Where a window can be given, it tells the scale; without one, the program's top window does.
class Icon {
  public:
    Icon() = default;
    Icon(std::shared_ptr<const IconSource> source, quor::String name = {});
    /// Scales the bitmap as needed. Empty for an invalid one.
    Icon(const wxBitmap& bitmap);
    /// Shows the bitmap as it is at every scale.
    static Icon fromFixedBitmap(const wxBitmap& bitmap);
    /// Reads a picture of any type, and takes its path as the icon's name. False leaves the icon empty.
    bool loadFile(const quor::String& path);

    bool isEmpty() const { return !picture; }
    const std::shared_ptr<const IconSource>& source() const { return picture; }
    const quor::String& name() const { return label; }

    wxBitmap getBitmap(const wxWindow* window = nullptr) const;
    wxBitmap bitmapAtPercent(int percent) const;
    /// In units of length, as the window's layout needs it.
    wxSize bitmapSize(const wxWindow* window = nullptr) const;
    /// For the toolkit's own menus and tool bars.
    wxBitmapBundle toBitmapBundle() const;

    /// The same shape in one colour, which it follows.
    Icon colourized(const SmartColour& colour) const;
    /// The same shape in the colour of disabled texts.
    Icon disabled() const;

  private:
    std::shared_ptr<const IconSource> picture;
    quor::String label;
};

/// A small glyph: the outline of an SVG path, filled with one colour, on 16 x 16 units. Without a colour it
/// follows that of a button's text.
Icon svgIcon(const std::string& pathData, const wxColour& colour);
Icon svgIcon(const std::string& pathData);

/// A picture of the desktop's icon theme, such as "folder".
Icon desktopIcon(const quor::String& name);

/// An icon whose colour its owner changes, such as that of a caption's button.
class ColouredIcon {
  public:
    ColouredIcon() = default;
    ColouredIcon(Icon icon, const wxColour& colour);

    void setColour(const wxColour& colour);
    bool isEmpty() const { return original.isEmpty(); }
    wxBitmap bitmap(const wxWindow* window = nullptr) const { return coloured.getBitmap(window); }
    wxBitmap bitmapAtPercent(int percent) const { return coloured.bitmapAtPercent(percent); }

  private:
    Icon original;
    wxColour colour;
    Icon coloured;
};

} // namespace qwx
