#pragma once

#include "widgets/dialogs/fading_popup.h"
#include "widgets/graphics/icon.h"

namespace qwx {

class Hyperlink;
class ImageWidget;
class Label;

/// A notice with an icon, a title, a text and a link, for times when no main window shows notifications. It
/// stays in a corner of its owner, or of the main display if there is no owner.
class SimpleToaster final : public FadingPopup {
  public:
    explicit SimpleToaster(wxWindow* owner);

    const quor::Signal<> linkClicked;

    void setText(const quor::String& title, const quor::String& message);
    void setIcon(const Icon& icon);
    void setLink(const quor::String& text);
    /// Sets the place, with the same parameters as `placeIn`.
    void setPlacement(wxPoint offset, int alignment = wxALIGN_RIGHT | wxALIGN_BOTTOM);

  private:
    void updateLayout();
    void reposition();

    ImageWidget* const image;
    Label* const title;
    Label* const message;
    Hyperlink* const link;
    wxPoint offset;
    int alignment = wxALIGN_RIGHT | wxALIGN_BOTTOM;
};

} // namespace qwx
