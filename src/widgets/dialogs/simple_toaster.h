#pragma once

#include "widgets/dialogs/fading_popup.h"
#include "widgets/graphics/icon.h"

namespace qwx {

class Hyperlink;
class ImageWidget;
class Label;

/// A notice with an icon, a title, a text and a link, for as long as no main window shows notifications. It
/// stays in its corner of the owner when that moves; without an owner, in that of the main display.
class SimpleToaster final : public FadingPopup {
  public:
    explicit SimpleToaster(wxWindow* owner);

    const quor::Signal<> linkClicked;

    void setText(const quor::String& title, const quor::String& message);
    void setIcon(const Icon& icon);
    void setLink(const quor::String& text);
    /// As `placeIn` takes them. At first the toaster stands in the lower right corner.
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
