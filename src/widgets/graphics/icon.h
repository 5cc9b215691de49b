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
/// Functions with a `window` use the scale of the window's display. Without a window, they use that of the
/// program's top window.
class Icon {
  public:
    Icon() = default;
    Icon(std::shared_ptr<const IconSource> source, quor::String name = {});
    /// Makes an icon that scales the bitmap as needed. It is empty for an invalid bitmap.
    Icon(const wxBitmap& bitmap);
    /// Makes an icon that never scales the bitmap.
    static Icon fromFixedBitmap(const wxBitmap& bitmap);
    /// Loads a picture file of any type. The path becomes the icon's name. If the file can't be loaded,
    /// returns false and leaves the icon empty.
    bool loadFile(const quor::String& path);

    bool isEmpty() const { return !picture; }
    const std::shared_ptr<const IconSource>& source() const { return picture; }
    const quor::String& name() const { return label; }

    wxBitmap getBitmap(const wxWindow* window = nullptr) const;
    wxBitmap bitmapAtPercent(int percent) const;
    /// The size in units of length, for layouts.
    wxSize bitmapSize(const wxWindow* window = nullptr) const;
    /// Returns the icon for the toolkit's own menus and tool bars.
    wxBitmapBundle toBitmapBundle() const;

    /// Returns the same shape in one colour. The icon follows later changes of that colour.
    Icon colourized(const SmartColour& colour) const;
    /// Returns the same shape in a colour for disabled icons.
    Icon disabled() const;

  private:
    std::shared_ptr<const IconSource> picture;
    quor::String label;
};

/// Returns a small icon: an SVG path on 16 x 16 units, filled with one colour. Without a colour, the icon
/// follows the colour of buttons' texts.
Icon svgIcon(const std::string& pathData, const wxColour& colour);
Icon svgIcon(const std::string& pathData);

/// Returns a picture of the desktop's icon theme, such as "folder".
Icon desktopIcon(const quor::String& name);

/// An icon whose colour can be changed.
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
