/*
 * Draws a centred icon and combines it with a text into one clickable row. The image child paints
 * itself, the label shows the text, and a horizontal sizer places both. `IconLabel` hands a new
 * icon, text, colour or font down to the children concerned, and a left press on the row, the
 * image or the label ends in the same `clicked` signal.
 */
#include "widgets/buttons/icon_label.h"

#include <wx/dcclient.h>

#include "widgets/layout/sizer_chain.h"

namespace qwx {

ImageWidget::ImageWidget(wxWindow* parent, const Icon& icon)
    : Panel(parent, wxBORDER_NONE, "image"), picture(icon) {
    setFocusRule(FocusRule::Refuses);
    Bind(wxEVT_PAINT, [this](wxPaintEvent&) { onPaint(); });
    Bind(wxEVT_SIZE, [this](wxSizeEvent& event) {
        event.Skip();
        Refresh();
    });
    SetInitialSize();
}

void ImageWidget::setIcon(const Icon& icon) {
    picture = icon;
    // The toolkit caches the best size, so without this the next line would keep that of the old
    // icon.
    InvalidateBestSize();
    SetInitialSize();
    Refresh();
}

void ImageWidget::onPaint() {
    // A paint handler has to create this even with nothing to draw, or Windows keeps asking for a
    // repaint.
    wxPaintDC dc(this);
    if (picture.isEmpty()) return;
    const auto place = wxRect(picture.bitmapSize(this)).CentreIn(GetClientSize());
    dc.DrawBitmap(picture.getBitmap(this), place.GetPosition(), true);
}

IconLabel::IconLabel(wxWindow* parent, const Icon& icon, const quor::String& text)
    : Panel(parent, wxBORDER_NONE, "quorpanel"),
      image(new ImageWidget(this, icon)),
      label(new Label(this, text)) {
    SetSizer(SizerChain::horizontal()
                 .add(image, 0, wxALIGN_CENTER_VERTICAL)
                 .add(label, 1, wxALIGN_CENTER_VERTICAL)
                 .build());
    image->Show(!icon.isEmpty());
    // Mouse events don't propagate to the parent, so the children need handlers too.
    for (auto* window :
         {static_cast<wxWindow*>(this), static_cast<wxWindow*>(image), static_cast<wxWindow*>(label)}) {
        window->Bind(wxEVT_LEFT_DOWN, [this](wxMouseEvent& event) {
            event.Skip();
            clicked.emit();
        });
    }
}

void IconLabel::setIcon(const Icon& icon) {
    image->setIcon(icon);
    image->Show(!icon.isEmpty());
    Layout();
}

void IconLabel::SetLabel(const wxString& text) {
    label->SetLabel(text);
    Layout();
}

bool IconLabel::SetBackgroundColour(const wxColour& colour) {
    Panel::SetBackgroundColour(colour);
    label->SetBackgroundColour(colour);
    image->SetBackgroundColour(colour);
    return true;
}

bool IconLabel::SetForegroundColour(const wxColour& colour) {
    Panel::SetForegroundColour(colour);
    label->SetForegroundColour(colour);
    image->SetForegroundColour(colour);
    return true;
}

bool IconLabel::SetFont(const wxFont& font) {
    return Panel::SetFont(font) && label->SetFont(font);
}

} // namespace qwx
