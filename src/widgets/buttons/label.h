#pragma once

#include <wx/stattext.h>

#include "widgets/windows/panel.h"

namespace qwx {

/// Shows a text that the user can't change.
class Label : public wxStaticText, public quor::GuardedObject {
  public:
    explicit Label(wxWindow* parent, const quor::String& text = {}, long style = 0);

    /// Wraps the text to the width that the sizer gives the label, and adapts the label's height.
    void setWrapToWidth(bool wraps);
    /// Lays out the top window again whenever the label's size changes.
    void setRelayoutOnResize(bool relayouts) { relayoutOnResize = relayouts; }

    void SetLabel(const wxString& text) override;
    bool SetFont(const wxFont& font) override;

  private:
    void onSize(wxSizeEvent& event);
    void showWrapped();

    quor::String text;
    int wrappedWidth = 0;
    bool wrapsToWidth = false;
    bool relayoutOnResize = false;
};

/// The heading of a part of a window: a text, and a line that fills the rest of the row. Without a text,
/// there is only the line.
class LabelDivider : public Panel {
  public:
    explicit LabelDivider(wxWindow* parent, const quor::String& text = {});

    void SetLabel(const wxString& text) override;
    wxString GetLabel() const override { return label->GetLabel(); }
    bool SetFont(const wxFont& font) override;

  private:
    Label* const label;
};

} // namespace qwx
