/*
 * Measures and paints a button made of an icon and up to three texts below one another.
 * paragraphs() supplies texts, fonts and colours to both DoGetBestClientSize and paint, so the two
 * must keep the same spacing or texts get cut off. paint has paintFrame clear the background
 * first, then draws the icon and the texts over it.
 */
#include "widgets/core/task_button.h"

#include <algorithm>
#include <memory>

#include <wx/dc.h>
#include <wx/graphics.h>

#include "widgets/core/heading_style.h"
#include "widgets/graphics/display_scale.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/graphics/theme.h"

namespace qwx {

// Holds its text by reference, so it is valid only as long as the button whose text it shows.
struct TaskButton::Paragraph {
    const quor::String& text;
    wxFont font;
    wxColour colour;
    // Widens the best size only; paint doesn't use it.
    int rightMargin;
};

namespace {

/// The frame of a button that is hovered or has the focus, in the light theme.
struct Frame {
    wxColour top, bottom;           // of its face
    wxColour innerTop, innerBottom; // of the line inside the border
    wxColour border;
};

Frame lightFrame(bool hovered, bool focused) {
    if (hovered && focused)
        return {{221, 236, 253}, {194, 220, 253}, {235, 244, 253}, {219, 234, 253}, {125, 162, 206}};
    if (hovered) return {{253, 254, 255}, {243, 248, 255}, {253, 254, 255}, {243, 248, 255}, {185, 215, 252}};
    // Focus without hovering, as paintFrame draws no frame when neither holds.
    return {{249, 249, 249}, {241, 241, 241}, {251, 251, 252}, {241, 241, 241}, {218, 218, 218}};
}

void drawFrame(wxDC& dc, wxSize size, const Frame& frame) {
    const std::unique_ptr<wxGraphicsContext> context(wxGraphicsContext::CreateFromUnknownDC(dc));
    context->SetPen(*wxTRANSPARENT_PEN);
    // At a height of 40, the face reaches from 2 to 38, and the gradient ends at 38, too.
    context->SetBrush(context->CreateLinearGradientBrush(0, 0, 0, size.y - 2, frame.top, frame.bottom));
    context->DrawRectangle(2, 2, size.x - 4, size.y - 4);
    context->SetBrush(*wxTRANSPARENT_BRUSH);
    const auto inner =
        wxGraphicsPenInfo().LinearGradient(0, 0, 0, size.y - 2, frame.innerTop, frame.innerBottom);
    context->SetPen(context->CreatePen(inner));
    // Half pixels centre a line of width 1 on a row of pixels, which keeps it sharp. The border at
    // 0.5 takes the outermost row, this line the next one.
    context->DrawRoundedRectangle(1.5, 1.5, size.x - 3, size.y - 3, 1);
    context->SetPen(context->CreatePen(wxGraphicsPenInfo(frame.border)));
    context->DrawRoundedRectangle(0.5, 0.5, size.x - 1, size.y - 1, 2);
}

} // namespace

// The base is built before the members, so it reads the title before the texts are moved. Escaping
// keeps an ampersand in the title visible.
TaskButton::TaskButton(wxWindow* parent, wxWindowID id, const Icon& icon, Texts texts)
    : ButtonBase(parent, EscapeMnemonics(texts.title), 0, id), icon(icon), texts(std::move(texts)) {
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
    // An empty text is dropped here, so it takes neither height nor a gap.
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
    const int iconWidth = iconSize.x > 0 ? iconSize.x + border : 0;
    // With a border of 5, an icon of 32 by 32 and content of 200 by 60, the width is 10 + 37 + 200
    // = 247, and the height 5 + 60 plus half a character.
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
        // Centres the icon on the first line of the title: a line of 30 moves an icon of 20 down
        // by 5. A taller icon starts at the border.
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
        dc.SetPen(systemColour(focused ? wxSYS_COLOUR_HIGHLIGHT : wxSYS_COLOUR_BTNSHADOW));
        dc.SetBrush(systemColour(hovered ? wxSYS_COLOUR_BTNSHADOW : wxSYS_COLOUR_BTNFACE));
        dc.DrawRectangle(GetClientSize());
    } else {
        drawFrame(dc, GetClientSize(), lightFrame(hovered, focused));
    }
}

} // namespace qwx
