#pragma once

#include <vector>

#include <wx/sizer.h>

namespace qwx {

/// Lays out the lines of a form: right-aligned labels in a column, with their controls beside them. Other
/// windows fill a whole line.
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
