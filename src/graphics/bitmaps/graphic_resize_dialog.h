#pragma once

#include <memory>
#include <optional>

#include <wx/image.h>

#include "graphics/bitmaps/graphic_transform.h"
#include "graphics/bitmaps/image_files.h"
#include "widgets/files/latest_request.h"
#include "widgets/frames/dialog.h"

class Graphic;

namespace qwx {
class CheckBox;
class ColourPicker;
class SizerChain;
class SpinBoxDouble;
class ZoomedBitmapView;
} // namespace qwx

/// Asks the user how to fit a graphic into another size, and shows a preview. It doesn't change the graphic.
class GraphicResizeDialog final : public qwx::Dialog {
  public:
    GraphicResizeDialog(wxWindow* parent, const quor::String& title);

    void setSourceGraphic(const Graphic& graphic, wxSize size);
    GraphicResizeParams params() const;

  private:
    qwx::SizerChain createOptions();
    void followScale(qwx::SpinBoxDouble& other, double scale);
    void update();

    qwx::CheckBox* autoFit;
    qwx::CheckBox* keepAspect;
    qwx::SpinBoxDouble* scaleX;
    qwx::SpinBoxDouble* scaleY;
    qwx::SpinBoxDouble* offsetX;
    qwx::SpinBoxDouble* offsetY;
    qwx::ColourPicker* background;
    qwx::CheckBox* transparent;
    qwx::ZoomedBitmapView* preview;

    void showPreview(const wxImage& image);

    // Previews of photos take a while, so they are made on worker threads. They are passed by pointers, as
    // only one thread at a time may use a wxImage.
    using Previews = qwx::LatestRequest<GraphicResizeParams, std::shared_ptr<const wxImage>>;

    wxSize targetSize{16, 16};
    std::unique_ptr<Previews> previews;
};

struct RescaledPicture {
    GraphicResizeParams params;
    EncodedPicture picture;
};

/// Shows a GraphicResizeDialog, and then makes the picture on a worker thread. Returns nothing if the user
/// cancels. The graphic and the window may be gone when it returns.
std::optional<RescaledPicture> askRescaledPicture(wxWindow* window, const quor::String& title,
                                                  const Graphic& graphic, wxSize size);
