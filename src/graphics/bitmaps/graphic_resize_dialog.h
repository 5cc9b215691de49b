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

/// Asks how a graphic is fitted into another size, and shows the result meanwhile. It changes nothing.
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

    // Previews of photos take a while. Pictures are held by one thread at a time.
    using Previews = qwx::LatestRequest<GraphicResizeParams, std::shared_ptr<const wxImage>>;

    wxSize targetSize{16, 16};
    std::unique_ptr<Previews> previews;
};

struct RescaledPicture {
    GraphicResizeParams params;
    EncodedPicture picture;
};

/// Asks by such a dialog, and then makes the picture on a worker. Nothing when the user ends either. The
/// graphic and the window may be gone afterwards.
std::optional<RescaledPicture> askRescaledPicture(wxWindow* window, const quor::String& title,
                                                  const Graphic& graphic, wxSize size);
