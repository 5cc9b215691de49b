#pragma once

#include <vector>

#include <wx/sizer.h>

namespace qwx {

/// The lines of a form: labels at the right of a column that is as wide as the widest of them, and beside
/// them their controls, which take the rest. Other windows fill a line of their own. Hidden ones take no
/// room.
class FormSizer : public wxSizer {
  public:
    explicit FormSizer(int leastLabelWidth) : leastLabelWidth(leastLabelWidth) {}

    void addLine(wxWindow* window);
    /// Either may be null, not both.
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
