#include "widgets/properties/form_sizer.h"

#include <algorithm>

#include <wx/checkbox.h>

#include "widgets/graphics/display_scale.h"

namespace qwx {

namespace {

constexpr int gap = defaultBorder();

// The place of an item, which is stored as its proportion.
enum Place { WholeLine, AsLabel, BesideLabel };

/// Returns the distance above a label that aligns it with the control's first line of text.
int aboveLabel(const wxSizerItem& label, const wxSizerItem* control) {
    const int height = label.GetMinSizeWithBorder().y;
    const int firstLine = control ? std::min(control->GetMinSizeWithBorder().y, height * 2) : height;
    return std::max(firstLine - height, 0) / 2;
}

} // namespace

void FormSizer::addLine(wxWindow* window) {
    Add(window, WholeLine);
}

void FormSizer::addLine(wxWindow* label, wxWindow* control) {
    if (label) Add(label, AsLabel);
    if (control) Add(control, label ? BesideLabel : WholeLine);
}

/// Returns the visible lines. They are computed each time, as destroyed windows leave the sizer by
/// themselves.
std::vector<FormSizer::Line> FormSizer::shownLines() const {
    std::vector<Line> lines;
    for (wxSizerItem* const item : GetChildren()) {
        if (!item->IsShown()) continue;
        const bool continuesLine = item->GetProportion() == BesideLabel && !lines.empty() &&
                                   lines.back().label && !lines.back().control;
        if (!continuesLine) lines.emplace_back();
        (item->GetProportion() == AsLabel ? lines.back().label : lines.back().control) = item;
    }
    return lines;
}

int FormSizer::Line::height() const {
    const int labelHeight = label ? label->GetMinSizeWithBorder().y : 0;
    return std::max(labelHeight, control ? control->GetMinSizeWithBorder().y : 0);
}

wxSize FormSizer::CalcMin() {
    labelWidth = leastLabelWidth;
    int controlWidth = 0;
    int lineWidth = 0;
    int height = gap;
    for (const Line& line : shownLines()) {
        if (line.label) labelWidth = std::max(labelWidth, line.label->CalcMin().x);
        if (line.control) {
            int& width = line.label ? controlWidth : lineWidth;
            width = std::max(width, line.control->CalcMin().x);
        }
        height += line.height() + gap;
    }
    return {std::max(labelWidth + gap + controlWidth, lineWidth) + 2 * gap, height};
}

void FormSizer::RepositionChildren(const wxSize&) {
    const int right = m_position.x + m_size.x - gap;
    int y = m_position.y + gap;
    for (const Line& line : shownLines()) {
        int x = m_position.x + gap;
        const int height = line.height();
        if (line.label) {
            const wxSize size = line.label->GetMinSizeWithBorder();
            line.label->SetDimension({x + labelWidth - size.x, y + aboveLabel(*line.label, line.control)},
                                     size);
            x += labelWidth + gap;
        }
        // A check box with a long label extends into the empty label column.
        if (const auto* const box =
                line.control ? dynamic_cast<wxCheckBox*>(line.control->GetWindow()) : nullptr)
            x = std::max(m_position.x + gap, std::min(x, right - box->GetBestSize().x));
        // A control keeps its least width even if the form cuts it off: a narrower field would show nothing.
        if (line.control)
            line.control->SetDimension({x, y},
                                       {std::max(right - x, line.control->GetMinSizeWithBorder().x), height});
        y += height + gap;
    }
}

} // namespace qwx
