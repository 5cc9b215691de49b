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

/// Shows a bitmap, enlarged or reduced.
class ZoomedBitmapView : public ZoomedWindow, public ZoomControlsTarget {
  public:
    explicit ZoomedBitmapView(wxWindow* parent);
    ~ZoomedBitmapView() override;

    const wxBitmap& bitmap() const { return shown; }
    /// Sets the bitmap. With an invalid one, only the background is shown.
    void setBitmap(const wxBitmap& bitmap);
    /// Shows an image of any size. A large image may appear a little later.
    void setImage(const wxImage& image);
    /// Decides whether a grey line is drawn around the bitmap.
    void setBorderShown(bool isShown);
    /// Decides whether a checkerboard is drawn behind the bitmap.
    void setCheckerboardShown(bool isShown);

    /// Connects zoom controls with this view, and keeps them up to date. Either may be destroyed first.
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
    std::shared_ptr<const wxImage> large; ///< a large image, which is used in place of `shown`
    wxBitmap reduced;
    wxSize reducedSize; ///< the last requested size of `reduced`
    std::unique_ptr<quor::AsyncService> worker;
    quor::GuardedPtr<ZoomControls> controls;
    double controlledZoom = 0; // the last zoom that the controls have shown
    bool hasBorder = false;
    bool hasCheckerboard = false;
};

} // namespace qwx
