#pragma once

#include "widgets/buttons/label.h"
#include "widgets/graphics/icon.h"

namespace qwx {

/// Shows an icon in the middle of its area.
class ImageWidget : public Panel {
  public:
    explicit ImageWidget(wxWindow* parent, const Icon& icon = {});

    const Icon& icon() const { return picture; }
    void setIcon(const Icon& icon);

  protected:
    wxSize DoGetBestClientSize() const override { return picture.bitmapSize(this); }

  private:
    void onPaint();

    Icon picture;
};

/// An icon followed by a text. Both can be clicked.
class IconLabel : public Panel {
  public:
    explicit IconLabel(wxWindow* parent, const Icon& icon = {}, const quor::String& text = {});

    const quor::Signal<> clicked;

    void setIcon(const Icon& icon);
    void SetLabel(const wxString& text) override;
    wxString GetLabel() const override { return label->GetLabel(); }

    bool SetBackgroundColour(const wxColour& colour) override;
    bool SetForegroundColour(const wxColour& colour) override;
    bool SetFont(const wxFont& font) override;

  private:
    ImageWidget* const image;
    Label* const label;
};

} // namespace qwx
