#pragma once

#include "graphics/bitmaps/graphic_transform.h"
#include "widgets/frames/dialog.h"

class Graphic;

namespace qwx {
class CheckBox;
class ColourPicker;
class SizerChain;
class SpinBoxDouble;
class ZoomedBitmapView;
} // namespace qwx

/// Asks how a graphic is fitted into another size, and shows the result meanwhile. It changes nothing: after
/// `wxID_OK` the caller takes `params` to GraphicModel::addRescaledGraphic.
class GraphicResizeDialog final : public qwx::Dialog {
  public:
    GraphicResizeDialog(wxWindow* parent, const quor::String& title);

    void setSourceGraphic(const quor::GuardedPtr<Graphic>& graphic, wxSize size);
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

    quor::GuardedPtr<Graphic> source;
    wxSize targetSize{16, 16};
};
