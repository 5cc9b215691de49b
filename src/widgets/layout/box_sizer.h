#pragma once

#include <wx/sizer.h>

namespace qwx {

/// A row or a column that keeps a gap between its items by itself: whoever fills it adds only these. A hidden
/// item takes the gap after it along.
///
/// The gaps are items of the sizer too, so that every second child is one after a layout.
class BoxSizer : public wxBoxSizer {
  public:
    BoxSizer(int orientation, int gap) : wxBoxSizer(orientation), gap(gap) {}

    wxSize CalcMin() override;
    void RepositionChildren(const wxSize& minimum) override;

  private:
    void updateGaps();
    bool isInOrder() const;
    void removeGaps();
    void insertGaps();
    void showGaps();

    const int gap;
};

} // namespace qwx
