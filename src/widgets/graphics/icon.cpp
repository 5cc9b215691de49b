/*
 * Builds icons as light handles to shared picture sources, which supply a bitmap for a requested
 * percentage. Recolouring wraps the old source in a new one and leaves the old one unchanged, so
 * other icons that share it keep their look. Windows of the program get bitmaps through
 * `getBitmap`, while the toolkit gets them through `IconBundle`, which asks the source anew at
 * each request.
 */
#include "widgets/graphics/icon.h"

#include <wx/log.h>
#include <wx/mstream.h>

#include "framework/services/files.h"
#include "widgets/graphics/colour_groups.h"
#include "widgets/graphics/display_scale.h"
#include "widgets/graphics/icon_sources.h"
#include "widgets/graphics/picture_limit.h"
#include "widgets/graphics/text_scale.h"

namespace qwx {

Icon::Icon(IconSourcePtr source, quor::String name) : picture(std::move(source)), label(std::move(name)) {}

Icon::Icon(const wxBitmap& bitmap) {
    if (bitmap.IsOk()) picture = std::make_shared<IconSourceScaled>(bitmap);
}

Icon Icon::fromFixedBitmap(const wxBitmap& bitmap) {
    return Icon(std::make_shared<IconSourceFixed>(bitmap));
}

bool Icon::loadFile(const quor::String& path) {
    *this = Icon();
    // The ICO handler stands for the whole set: if it is registered, the others are taken to be so
    // too.
    if (!wxImage::FindHandler(wxBITMAP_TYPE_ICO)) wxInitAllImageHandlers();
    const wxLogNull quiet; // otherwise the decoder would open a message box
    std::string file;
    try {
        file = quor::readFileBytes(path);
    } catch (const quor::Exception&) {
        return false;
    }
    // This check must come before decoding, which allocates memory for all pixels of the picture.
    if (asksForTooManyPixels(file)) return false;
    // The stream reads from the memory of `file` without copying it, so `file` must outlive it.
    wxMemoryInputStream stream(file.data(), file.size());
    const wxImage image(stream);
    if (!image.IsOk()) return false;
    *this = Icon(std::make_shared<IconSourceScaled>(wxBitmap(image)), path);
    return true;
}

wxBitmap Icon::getBitmap(const wxWindow* window) const {
    return picture ? iconBitmapForWindow(*picture, window) : wxBitmap();
}

wxBitmap Icon::bitmapAtPercent(int percent) const {
    return picture ? picture->bitmap(percent) : wxBitmap();
}

wxSize Icon::bitmapSize(const wxWindow* window) const {
    const wxBitmap bitmap = getBitmap(window);
    // The logical size is the pixel size divided by the bitmap's scale factor: 32 pixels at a
    // factor of 2 count as 16.
    return bitmap.IsOk() ? bitmap.GetLogicalSize() : wxSize(0, 0);
}

namespace {

/// Draws an icon for the toolkit only when it is shown, so that it follows the theme and the size of texts.
class IconBundle final : public wxBitmapBundleImpl {
  public:
    IconBundle(IconSourcePtr source, wxSize size) : source(std::move(source)), size(size) {}

    wxSize GetDefaultSize() const override { return {lengthForTexts(size.x), lengthForTexts(size.y)}; }
    wxSize GetPreferredBitmapSizeAtScale(double scale) const override {
        // `lengthForTexts(100)` serves as the size of texts in percent. If it is 125 and the
        // display's scale is 2, the source is asked for 250 percent.
        return source->bitmap(wxRound(lengthForTexts(100) * scale)).GetSize();
    }
    wxBitmap GetBitmap(const wxSize& wanted) override {
        // Reverses the enlargement for texts to find the display's scale. If a 16-pixel icon has a
        // default width of 20, a wanted width of 40 gives a scale of 2.
        const double scale = double(wanted.x) / GetDefaultSize().x;
        wxBitmap bitmap = source->bitmap(wxRound(lengthForTexts(100) * scale));
        // Without the scale factor, the toolkit would take the pixels for units and show the icon
        // too large on dense displays.
        if (bitmap.IsOk()) bitmap.SetScaleFactor(scale);
        return bitmap;
    }

  private:
    const IconSourcePtr source;
    const wxSize size; // at 100 percent
};

} // namespace

wxBitmapBundle Icon::toBitmapBundle() const {
    const wxBitmap bitmap = bitmapAtPercent(100);
    // Only valid bitmaps get a bundle, as `GetBitmap` divides by the default width.
    if (!bitmap.IsOk()) return {};
    // The bundle takes ownership of the raw pointer and shares the source with this icon.
    return wxBitmapBundle::FromImpl(new IconBundle(picture, bitmap.GetSize()));
}

Icon Icon::colourized(const SmartColour& colour) const {
    if (!picture) return {};
    return Icon(std::make_shared<IconSourceColourized>(picture, ColourizeRule{colour}));
}

/// Returns a paler icon. The colour of disabled texts alone would be as bright as other icons in the dark
/// theme.
Icon Icon::disabled() const {
    constexpr double paleness = 0.4;
    const ColourGroupSystem& desktop = ColourGroupSystem::instance();
    return colourized(
        tintColour(desktop.at(wxSYS_COLOUR_GRAYTEXT), desktop.at(wxSYS_COLOUR_BTNFACE), paleness));
}

Icon svgIcon(const std::string& pathData, const wxColour& colour) {
    const auto rgba = toColourRgba(colour);
    // The colour's text holds only red, green and blue, so alpha is passed as an opacity from 0 to
    // 1; 51 becomes 0.2.
    const quor::String text = quor::String(R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 16 16">)"
                                           R"(<path d="%0" fill="%1" fill-opacity="%2"/></svg>)")
                                  .arg(pathData)
                                  .arg(quor::colourToString({rgba.red, rgba.green, rgba.blue}))
                                  .arg(rgba.alpha / 255.0);
    SvgDocument document;
    document.parse(text.toUtf8());
    return Icon(std::make_shared<IconSourceSvg>(std::move(document)));
}

Icon svgIcon(const std::string& pathData) {
    // Black is only a placeholder. The colour of the system is applied on top, so that the icon
    // can follow its changes.
    return svgIcon(pathData, *wxBLACK).colourized(SmartColour(wxSYS_COLOUR_BTNTEXT));
}

Icon desktopIcon(const quor::String& name) {
    return Icon(std::make_shared<IconSourceDesktop>(name), name);
}

// The colour is applied to the unchanged original, so repeated changes don't build up layers.
// `original` must stay declared before `coloured`, which is initialised from it.
ColouredIcon::ColouredIcon(Icon icon, const wxColour& colour)
    : original(std::move(icon)), colour(colour), coloured(original.colourized(colour)) {}

void ColouredIcon::setColour(const wxColour& wanted) {
    // For a new colour, `original` may be moved from, because the assignment then replaces all
    // members.
    if (wanted == colour) return;
    *this = ColouredIcon(std::move(original), wanted);
}

} // namespace qwx
