#pragma once

#include <functional>
#include <memory>

#include "graphics/fonts/gauge_font.h"
#include "widgets/grid/auto_complete_handler.h"
#include "widgets/windows/panel.h"

class Setup;
namespace qwx {
class BitmapToggleButton;
class Button;
class SpinBox;
class TextEdit;
} // namespace qwx

/// Edits a font's face, style and size, with buttons for the font dialog and for the fonts that the setup
/// uses already.
class GaugeFontSelector final : public qwx::Panel {
  public:
    /// `title` is the title of the font dialog. With the style wxBORDER_NONE, all controls are in one row.
    GaugeFontSelector(wxWindow* parent, quor::String title, const GaugeFont& font, long style = 0);

    using Edit = std::function<void(GaugeFont&)>;

    /// Emitted when the user has changed the font. The argument is a function that makes the same change in
    /// any font.
    const quor::Signal<const Edit&> edited;

    const GaugeFont& font() const { return current; }
    /// Shows a font. Returns false if the font isn't valid.
    bool setFont(const GaugeFont& font);
    /// Sets the setup whose fonts are offered.
    void setSetup(const std::shared_ptr<Setup>& newSetup) { setup = newSetup; }
    /// Shows "{Multiple}" in grey, for a selection with different fonts. Call `setFont` with the first font
    /// before.
    void setMultiple();

  private:
    void layOut(bool isCell);
    void connectFaceBox();
    void choose(const Edit& edit);
    void chooseFace(const quor::String& name);
    void showDialog();
    void onDropDownButton();

    const quor::String title;
    std::weak_ptr<Setup> setup;
    GaugeFont current;
    bool isFilling = false;
    bool isMultiple = false;

    qwx::TextEdit* const face;
    qwx::BitmapToggleButton* const bold;
    qwx::BitmapToggleButton* const italic;
    qwx::Button* const picker;
    qwx::Button* const dropDown;
    qwx::SpinBox* const size;
    qwx::AutoCompleteHandler suggestions;
};
