#include "widgets/buttons/label.h"

#include <algorithm>

#include <wx/sizer.h>
#include <wx/statline.h>
#include <wx/textwrapper.h>

#include "widgets/layout/sizer_chain.h"

namespace qwx {

namespace {

wxString wrapped(wxWindow* window, const wxString& text, int width) {
    class Wrapper final : public wxTextWrapper {
      public:
        wxString lines;

      private:
        void OnOutputLine(const wxString& line) override { lines += line; }
        void OnNewLine() override { lines += '\n'; }
    } wrapper;
    wrapper.Wrap(window, text, width);
    return wrapper.lines;
}

/// Returns the size of a new label. With a fixed size, the toolkit needn't measure the text, which takes
/// long.
wxSize startSize(long style) {
    return style & wxST_NO_AUTORESIZE ? wxSize(1, 1) : wxDefaultSize;
}

} // namespace

Label::Label(wxWindow* parent, const quor::String& text, long style)
    : wxStaticText(parent, wxID_ANY, text, wxDefaultPosition, startSize(style), style), text(text) {
    if (style & wxST_NO_AUTORESIZE) SetMinSize(wxDefaultSize);
    Bind(wxEVT_SIZE, &Label::onSize, this);
}

void Label::setWrapToWidth(bool wraps) {
    if (wraps == wrapsToWidth) return;
    wrapsToWidth = wraps;
    ToggleWindowStyle(wxST_NO_AUTORESIZE); // wrapped text takes its width from the sizer
    SetLabel(text);
}

void Label::SetLabel(const wxString& label) {
    text = label;
    if (wrapsToWidth) {
        showWrapped();
    } else {
        wxStaticText::SetLabel(label);
        InvalidateBestSize(); // with `wxST_NO_AUTORESIZE`, the toolkit doesn't do that
    }
}

bool Label::SetFont(const wxFont& font) {
    const bool changed = wxStaticText::SetFont(font);
    if (wrapsToWidth) showWrapped();
    return changed;
}

void Label::showWrapped() {
    wrappedWidth = GetSize().x;
    wxStaticText::SetLabel(wrapped(this, text, wrappedWidth));
    SetMinSize({std::max(GetMinWidth(), 0), wxDefaultCoord});
    SetMinSize({GetMinWidth(), GetBestSize().y});
    InvalidateBestSize();
}

void Label::onSize(wxSizeEvent& event) {
    event.Skip();
    const bool wraps = wrapsToWidth && event.GetSize().x != wrappedWidth;
    if (wraps) showWrapped();
    if (!wraps && !relayoutOnResize) return;
    // The window is laid out later, as its sizers are still at work.
    CallAfter([this] { layoutFromTop(GetParent()); });
}

LabelDivider::LabelDivider(wxWindow* parent, const quor::String& text)
    : Panel(parent, wxBORDER_NONE, "labelDivider"), label(new Label(this)) {
    SetSizer(SizerChain::horizontal()
                 .add(label, 0, wxALIGN_CENTER_VERTICAL)
                 .add(new wxStaticLine(this), 1, wxALIGN_CENTER_VERTICAL)
                 .build());
    SetLabel(text);
    setFocusRule(FocusRule::Refuses); // or a window could open with the focus here
}

void LabelDivider::SetLabel(const wxString& text) {
    label->SetLabel(text);
    label->Show(!text.empty());
    InvalidateBestSize();
    Layout();
}

bool LabelDivider::SetFont(const wxFont& font) {
    return Panel::SetFont(font) && label->SetFont(font);
}

} // namespace qwx
