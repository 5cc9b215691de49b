#pragma once

#include <vector>

#include <wx/sizer.h>

namespace qwx {

/// Lays out the lines of a form. The labels are right-aligned in a column that is as wide as the widest one.
/// Their controls are beside them, and take the remaining width. Other windows fill a whole line. Hidden
/// windows take no room.
class FormSizer : public wxSizer {
  public:
    explicit FormSizer(int leastLabelWidth) : leastLabelWidth(leastLabelWidth) {}

    void addLine(wxWindow* window);
    /// Adds a line with a label and its control. One of them may be null.
    void addLine(wxWindow* label, wxWindow* control);

    wxSize CalcMin() override;
    void RepositionChildren(const wxSize& minimum) override;

  private:
    struct Line {
        wxSizerItem* label = nullptr;
        wxSizerItem* control = nullptr;
        int height() const;
    };

    std::vector<Line> shownLines() const;

    const int leastLabelWidth;
    int labelWidth = 0;
};

} // namespace qwx
