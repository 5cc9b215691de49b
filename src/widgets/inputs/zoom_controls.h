#pragma once

#include "widgets/windows/panel.h"

namespace qwx {

class Slider;
class TextEdit;
class ToggleButton;

/// What zoom controls enlarge and reduce.
class ZoomControlsTarget {
  public:
    virtual ~ZoomControlsTarget() = default;
    /// 1 stands for 100 %.
    virtual double zoom() const = 0;
    virtual void setZoom(double zoom) = 0;
    /// Whether the zoom follows the window's size.
    virtual bool isFit() const = 0;
    virtual void setFit(bool fit) = 0;
};

/// A row of controls for the zoom of a view: fit to the window, the percentage, smaller, a slider, larger.
class ZoomControls final : public Panel {
  public:
    /// The help keys are "ZoomFit" and its kin in a group of keys.
    explicit ZoomControls(wxWindow* parent, const std::string& helpGroup = "ZoomControls");

    /// It isn't owned: take it away before it dies. Without one the controls do nothing.
    void setTarget(ZoomControlsTarget* newTarget);
    /// Shows the target's state, after something else has changed it.
    void updateControls();

    /// 100 without a target.
    int zoomPercent() const;
    /// Takes the nearest one from 10 to 1600.
    void setZoomPercent(double percent);
    void zoomIn();
    void zoomOut();

  private:
    void takeText(const quor::String& typed);
    void setFit(bool fit);

    ToggleButton* fitButton;
    TextEdit* text;
    Slider* slider;
    ZoomControlsTarget* target = nullptr;
    bool isSliding = false;
};

} // namespace qwx
