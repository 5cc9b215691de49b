#pragma once

#include "widgets/windows/panel.h"

namespace qwx {

class Slider;
class TextEdit;
class ToggleButton;

/// The interface to the view that zoom controls enlarge and reduce.
class ZoomControlsTarget {
  public:
    virtual ~ZoomControlsTarget() = default;
    /// Returns the zoom; 1 stands for 100 %.
    virtual double zoom() const = 0;
    virtual void setZoom(double zoom) = 0;
    /// True if the zoom follows the window's size.
    virtual bool isFit() const = 0;
    virtual void setFit(bool fit) = 0;
};

/// A row of controls for the zoom of a view.
class ZoomControls final : public Panel {
  public:
    /// `helpGroup` is the group of the controls' help records.
    explicit ZoomControls(wxWindow* parent, const std::string& helpGroup = "ZoomControls");

    /// Sets the view, or null for none. Remove the view before it is destroyed.
    void setTarget(ZoomControlsTarget* newTarget);
    /// Shows the view's state. Call it when something else has changed the state.
    void updateControls();

    /// Returns 100 without a view.
    int zoomPercent() const;
    /// Sets the nearest zoom between 10 and 1600 percent.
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
