/*
 * Paints a large button from an icon and up to three stacked texts, and measures it by the same
 * rules. `paragraphs` supplies the non-empty texts with their fonts and colours to both
 * `DoGetBestClientSize` and `paint`, so a change to the spacing in one has to be matched in the
 * other. Clicks stay with `ButtonBase`, whose hot and focus state decides which frame `paintFrame`
 * puts behind the content.
 */
#include "widgets/buttons/task_button.h"

#include <algorithm>

#include <wx/dc.h>

#include "widgets/graphics/display_scale.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/graphics/theme.h"
#include "widgets/windows/heading_style.h"
#include "widgets/windows/soft_frame.h"

namespace qwx {

// Refers to a text inside the button's `texts`, so it mustn't outlive the button.
struct TaskButton::Paragraph {
    const quor::String& text;
    wxFont font;
    wxColour colour;
    int rightMargin;
};

namespace {

SoftFrame lightFrame(bool hovered, bool focused) {
    if (hovered && focused)
        return {{221, 236, 253}, {194, 220, 253}, {235, 244, 253}, {219, 234, 253}, {125, 162, 206}};
    if (hovered) return {{253, 254, 255}, {243, 248, 255}, {253, 254, 255}, {243, 248, 255}, {185, 215, 252}};
    return {{249, 249, 249}, {241, 241, 241}, {251, 251, 252}, {241, 241, 241}, {218, 218, 218}};
}

} // namespace

// The title is escaped so that an ampersand in it doesn't become a mnemonic. The base class is
// initialised first, so it reads the title before `texts` is moved from.
TaskButton::TaskButton(wxWindow* parent, wxWindowID id, const Icon& icon, Texts texts)
    : ButtonBase(parent, EscapeMnemonics(texts.title), 0, id), icon(icon), texts(std::move(texts)) {
    // Has to wait until `icon` and `texts` are set, since the best size is measured from them.
    SetInitialSize();
    SetMinSize(GetSize());
}

std::vector<TaskButton::Paragraph> TaskButton::paragraphs() const {
    const bool dark = isDarkTheme();
    const wxColour text = systemColour(wxSYS_COLOUR_WINDOWTEXT);
    const Paragraph all[] = {
        {texts.title, mainInstructionFont(*this), mainInstructionColour(), 42},
        {texts.description, GetFont(), dark ? text : wxColour(0, 51, 153), 24},
        {texts.note, GetFont(), dark ? text : *wxBLACK, 24},
    };
    std::vector<Paragraph> shown;
    std::ranges::copy_if(all, std::back_inserter(shown), [](const auto& part) { return !part.text.empty(); });
    return shown;
}

wxSize TaskButton::DoGetBestClientSize() const {
    constexpr int border = defaultBorder();
    MeasureDc dc;
    wxSize content;
    for (const auto& paragraph : paragraphs()) {
        dc.SetFont(paragraph.font);
        const wxSize extent = dc.GetMultiLineTextExtent(paragraph.text);
        content.x = std::max(content.x, extent.x + paragraph.rightMargin);
        content.y += extent.y + border;
    }
    const wxSize iconSize = icon.bitmapSize(this);
    // Without an icon, its gap goes too, and the texts start at the left border.
    const int iconWidth = iconSize.x > 0 ? iconSize.x + border : 0;
    return {2 * border + iconWidth + content.x,
            border + std::max(content.y, iconSize.y + border) + GetCharHeight() / 2};
}

void TaskButton::paint(wxDC& dc) {
    constexpr int border = defaultBorder();
    paintFrame(dc);
    int textLeft = border;
    const wxSize iconSize = icon.bitmapSize(this);
    if (!icon.isEmpty()) {
        dc.SetFont(mainInstructionFont(*this));
        // Centres a small icon on the title's first line: with a line height of 20 and an icon 16
        // high, it moves down by 2. A taller icon starts at the border.
        const int top = border + std::max(0, (dc.GetCharHeight() - iconSize.y) / 2);
        const Icon shown = IsEnabled() ? icon : icon.disabled();
        dc.DrawBitmap(shown.getBitmap(this), border, top, true);
        textLeft += iconSize.x + border;
    }
    int top = border;
    for (const auto& paragraph : paragraphs()) {
        dc.SetFont(paragraph.font);
        dc.SetTextForeground(IsEnabled() ? paragraph.colour : systemColour(wxSYS_COLOUR_GRAYTEXT));
        const wxSize extent = dc.GetMultiLineTextExtent(paragraph.text);
        dc.DrawLabel(paragraph.text, {{textLeft, top}, extent});
        top += extent.y + border;
    }
}

void TaskButton::paintFrame(wxDC& dc) const {
    const bool dark = isDarkTheme();
    dc.SetBackground(dark ? systemColour(wxSYS_COLOUR_APPWORKSPACE) : *wxWHITE);
    dc.Clear();
    const bool hovered = isHot() && IsEnabled();
    const bool focused = showsFocus();
    if (!hovered && !focused) return;
    if (dark) {
        // In the dark theme, focus picks the outline and hovering picks the filling, independently
        // of each other.
        dc.SetPen(systemColour(focused ? wxSYS_COLOUR_HIGHLIGHT : wxSYS_COLOUR_BTNSHADOW));
        dc.SetBrush(systemColour(hovered ? wxSYS_COLOUR_BTNSHADOW : wxSYS_COLOUR_BTNFACE));
        dc.DrawRectangle(GetClientSize());
    } else {
        lightFrame(hovered, focused).draw(dc, GetClientSize());
    }
}

} // namespace qwx
