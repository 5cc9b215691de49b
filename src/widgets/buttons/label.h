#pragma once

#include <wx/stattext.h>

#include "widgets/windows/panel.h"

namespace qwx {

/// A text that the user reads.
class Label : public wxStaticText, public quor::GuardedObject {
  public:
    explicit Label(wxWindow* parent, const quor::String& text = {}, long style = 0);

    /// The text is wrapped to the width that the label's sizer gives it, and the label's height follows.
    void setWrapToWidth(bool wraps);
    /// Whenever the label's size changes, its top window lays itself out again.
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

/// The heading of a part of a window: a text and a line that fills the rest of the row. Without a text it is
/// the line alone.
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
