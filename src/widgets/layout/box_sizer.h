#pragma once

#include <wx/sizer.h>

namespace qwx {

/// A row or a column that adds gaps between its items by itself. The gap after a hidden item is hidden, too.
///
/// After a layout, every second child of the sizer is a gap.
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
