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

/// Edits a font in one row: its face, style and size, with buttons for the font dialog and for the fonts that
/// the setup uses already.
class GaugeFontSelector final : public qwx::Panel {
  public:
    /// The title is that of the font dialog, the style that of the face's box.
    GaugeFontSelector(wxWindow* parent, quor::String title, const GaugeFont& font, long style = 0);

    using Edit = std::function<void(GaugeFont&)>;

    /// Does to any font what the user has done to the one shown: of several fonts, the rest of each stays.
    const quor::Signal<const Edit&> edited;

    const GaugeFont& font() const { return current; }
    /// For a font that isn't valid it answers false, and only disables size and style.
    bool setFont(const GaugeFont& font);
    /// It isn't kept alive.
    void setSetup(const std::shared_ptr<Setup>& newSetup) { setup = newSetup; }
    /// For a selection whose fonts differ, the first of which is set: "{Multiple}" in grey.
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
