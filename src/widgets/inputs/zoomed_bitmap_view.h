#pragma once

#include <memory>

#include <wx/bitmap.h>
#include <wx/image.h>

#include "widgets/inputs/zoom_controls.h"
#include "widgets/layout/zoomed_window.h"

namespace quor {
class AsyncService;
}

namespace qwx {

/// Shows one bitmap, enlarged pixel by pixel or reduced.
class ZoomedBitmapView : public ZoomedWindow, public ZoomControlsTarget {
  public:
    explicit ZoomedBitmapView(wxWindow* parent);
    ~ZoomedBitmapView() override;

    const wxBitmap& bitmap() const { return shown; }
    /// An invalid one leaves only the background.
    void setBitmap(const wxBitmap& bitmap);
    /// The same for a picture of any size. What is reduced of a large one comes a little later.
    void setImage(const wxImage& image);
    /// A grey line around the bitmap.
    void setBorderShown(bool isShown);
    /// Squares behind the bitmap, which tell where it is transparent.
    void setCheckerboardShown(bool isShown);

    /// Becomes their target, and keeps them up to date. Either may die first.
    void setControls(ZoomControls& newControls);

    double zoom() const override { return view().zoom; }
    void setZoom(double zoom) override { ZoomedWindow::setZoom(zoom); }
    bool isFit() const override { return fitsToWindow(); }
    void setFit(bool fit) override { setFitToWindow(fit); }

  private:
    void paint(wxDC& dc);
    void reduceTo(wxSize size);
    wxRect partToDraw() const;

    wxBitmap shown;
    std::shared_ptr<const wxImage> large; ///< in place of `shown`
    wxBitmap reduced;
    wxSize reducedSize; ///< that was asked for
    std::unique_ptr<quor::AsyncService> worker;
    quor::GuardedPtr<ZoomControls> controls;
    double controlledZoom = 0; // the last one that the controls were told
    bool hasBorder = false;
    bool hasCheckerboard = false;
};

} // namespace qwx
